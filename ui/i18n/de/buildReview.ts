/*
 * Gives the German texts for looking over a proposed building plan before it is queued. They label
 * a table that tells the owner's own steps from those added as a prerequisite or for storage, with
 * totals for both kinds and for the sum. Further texts explain what blocks or shortens a plan,
 * above all storage that is too small, and report how a new reading of the village went.
 */
import type { buildReview as english } from '../en/buildReview.ts';

/**
 * The requirement texts end without a full stop because they are put into the capacity texts as
 * {{requirement}}. A barracks wanted at level 10 could read "Kaserne 3 → 7 (gewünscht 10: Stufe 8
 * braucht ein Rohstofflager für 9000, es fasst aber höchstens 8000)": 7 is the last level that
 * fits, and 8 the first that doesn't. 'buildProposal.snapshotPartsNotReadYet' quotes the button
 * label of 'buildProposal.refreshSnapshot', so both must change together.
 */
export const buildReview: Record<keyof typeof english, string> = {
  'buildProposal.columnOrigin': 'Herkunft',
  'buildProposal.columnBuilding': 'Gebäude',
  'buildProposal.columnSlot': 'Bauplatz',
  'buildProposal.columnLevel': 'Zielstufe',
  'buildProposal.columnCost': 'Kosten',
  'buildProposal.columnReason': 'Grund',
  'buildProposal.originOriginal': 'Vorlagenschritt',
  'buildProposal.originRequest': 'Deine Anforderung',
  'buildProposal.originGenerated': 'Ergänzt ({{kind}}, für Schritt {{owner}})',
  'buildProposal.kind.prerequisite': 'Voraussetzung',
  'buildProposal.kind.storage': 'Lager',
  'buildProposal.rowsEmpty': 'Noch keine Schritte – klicke auf „Vorschau“.',
  'buildProposal.totalsTitle': 'Summen',
  'buildProposal.totalsOriginal': 'Nur die eigenen Schritte',
  'buildProposal.totalsGenerated': 'Nur das Ergänzte',
  'buildProposal.totalsCombined': 'Zusammen (das wird eingereiht)',
  'buildProposal.blockersTitle': 'Hindernisse',
  'buildProposal.warningsHeading': 'Warnungen',
  'buildProposal.unknownCode': 'unbekannter Code',
  'buildProposal.blocker.nothingReachable':
    'Keine Stufe dieses Plans passt in das größte Rohstofflager oder den größten Kornspeicher, es gibt also nichts einzureihen. Mehr in den Warnungen.',
  'buildProposal.blocker.countExceedsFields':
    'Ein Schritt „Höchste {{count}}“ braucht {{count}} Felder seiner Gruppe, dieses Dorf hat aber nur {{fieldCount}}.',
  'buildProposal.capacity.requirementWarehouse':
    'Stufe {{level}} braucht ein Rohstofflager für {{required}}, es fasst aber höchstens {{maximum}}',
  'buildProposal.capacity.requirementGranary':
    'Stufe {{level}} braucht einen Kornspeicher für {{required}}, er fasst aber höchstens {{maximum}}',
  'buildProposal.capacity.requirementStorage':
    'Stufe {{level}} braucht Platz für {{required}}, das Maximum ist aber {{maximum}}',
  'buildProposal.capacity.groupNothingReachable':
    '{{group}} bis {{requested}}: Keine Stufe ist erreichbar – {{requirement}}',
  'buildProposal.capacity.groupTruncated': '{{group}} bis {{requested}} → gekürzt auf {{to}} ({{requirement}})',
  'buildProposal.capacity.nothingReachable':
    '{{name}}: Keine Stufe ist erreichbar (gewünscht {{requested}}) – {{requirement}}',
  'buildProposal.capacity.truncated': '{{name}} {{from}} → {{to}} (gewünscht {{requested}}: {{requirement}})',
  'buildProposal.capacity.truncatedTarget': '{{name}} bis {{requested}} → gekürzt auf {{to}} ({{requirement}})',
  'buildProposal.refreshSnapshot': 'Dorf neu einlesen',
  'buildProposal.refreshSnapshotInProgress': 'Wird gelesen…',
  'buildProposal.refreshSnapshotFailedNoReason':
    'Das Einlesen schlug ohne Angabe eines Grunds fehl. Versuche es erneut.',
  'buildProposal.refreshSnapshotBusy': 'Bitte warten: Eine andere Aktion läuft. Versuche es danach erneut.',
  'buildProposal.refreshSnapshotFailed': 'Das Einlesen schlug fehl: {{reason}}',
  'buildProposal.refreshSnapshotIncompleteNavigation':
    'Unvollständig gelesen: {{pages}} ließ sich nicht öffnen. Versuche es erneut.',
  'buildProposal.refreshSnapshotIncomplete': 'Unvollständig gelesen ({{codes}}). Versuche es erneut.',
  'buildProposal.snapshotPartsNotReadYet':
    'Noch nicht gelesen: {{parts}}. Klicke auf „Dorf neu einlesen“, damit der Bot alles liest.',
};
