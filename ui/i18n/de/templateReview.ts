/*
 * Puts into German the review of a template's build plan, from preview through approval to
 * queuing. Its keys begin with "buildProposal.", a prefix that the buildReview family uses too;
 * both end up in one flat dictionary, so a key may belong to only one of them.
 */
import type { templateReview as english } from '../en/templateReview.ts';

/**
 * „Vorlage einreihen“ is quoted in gateNotice and state.approved and must match queueTemplate.
 * queueResultAlready starts with a space on purpose: it fits {{already}}, which follows {{count}}
 * directly, so 4 tasks read "Eingereihte Aufgaben: 4 (schon eingereiht, nichts wurde verdoppelt)."
 * Approving and queuing are separate steps, and queuing only saves the tasks, so the texts must
 * not promise that building has begun.
 */
export const templateReview: Record<keyof typeof english, string> = {
  'buildProposal.title': 'Plan der Vorlage prüfen',
  'buildProposal.templateLabel': 'Vorlage',
  'buildProposal.preview': 'Vorschau',
  'buildProposal.approve': 'Freigeben',
  'buildProposal.queueTemplate': 'Vorlage einreihen',
  'buildProposal.gateNotice':
    '„Vorlage einreihen“ speichert nur die Aufgaben. Der Bot baut sie nur, solange BUILD eingeschaltet ist.',
  'buildProposal.state.idle': 'Noch kein Plan geprüft.',
  'buildProposal.state.previewing': 'Der ganze Plan wird berechnet…',
  'buildProposal.state.ready': 'Der Plan liegt zur Prüfung bereit. Gib ihn frei, um fortzufahren.',
  'buildProposal.state.blocked': 'Der Plan ist blockiert: Räume vor der Freigabe die Hindernisse aus.',
  'buildProposal.state.changed':
    'Der Plan hat sich seit deiner Prüfung geändert. Sieh ihn dir neu an und gib ihn wieder frei.',
  'buildProposal.state.approving': 'Freigabe wird vermerkt…',
  'buildProposal.state.approved': 'Freigegeben. Klicke auf „Vorlage einreihen“, um die Aufgaben zu speichern.',
  'buildProposal.state.queuing': 'Die freigegebenen Aufgaben werden gespeichert…',
  'buildProposal.state.queued':
    'Eingereiht. Die Aufgaben sind gespeichert: siehe Warteschlange. Die Ausführung ist standardmäßig noch aus.',
  'buildProposal.state.error': 'Fehler: {{code}}',
  'buildProposal.noVillageSelected': 'Wähle zuerst ein Dorf auf der Seite „Dörfer“.',
  'buildProposal.noTemplateSelected': 'Wähle eine Vorlage für die Vorschau.',
  'buildProposal.snapshotMissing':
    'Die Gebäude dieses Dorfs sind noch nicht eingelesen. Klicke auf „Dorf neu einlesen“ (nur lesend; BUILD bleibt aus).',
  'buildProposal.queueResultSuccess': 'Eingereihte Aufgaben: {{count}}{{already}}.',
  'buildProposal.queueResultAlready': ' (schon eingereiht, nichts wurde verdoppelt)',
  'buildProposal.queueResultFailed': 'Einreihen der Vorlage fehlgeschlagen: {{code}}',
};
