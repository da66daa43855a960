/*
 * Covers in German the whole exchange of settings through a file: choosing it, confirming what it
 * contains, the result, and the reasons for a failure. The confirmation texts say what an import
 * replaces and what stays on this computer, and a separate group names the changes that take
 * effect at once. Settings bound to a game world have their own texts, because they are left out
 * when the worlds differ or one of them is unknown. The error texts also tell the user what state
 * the settings are in afterwards, so two similar errors are not interchangeable.
 */
import type { settingsTransfer as english } from '../en/settingsTransfer.ts';

/**
 * writeFailedRolledBack says that the old settings are back, while writeFailedPartial says that
 * some may not be and asks the user to import the backup; swapping them would hide a needed step.
 * currentUnreadable belongs to an import and exportCurrentUnreadable to an export. A total of 5
 * templates with 3 added and 2 replaced reads "BUILD-Vorlagen: 5 (neu: 3, ersetzen eine mit
 * derselben ID: 2)". Singular and plural are separate keys: villagesOne has its 1 written out and
 * takes no value, villages needs {{count}}. The AutoDodge modes keep their code, such as
 * prepare-only, with the German meaning in brackets.
 */
export const settingsTransfer: Record<keyof typeof english, string> = {
  'settingsTransfer.title': 'Einstellungen übertragen',
  'settingsTransfer.intro':
    'Speichere deine TALOVEN-Einstellungen in einer Datei oder lade die eines anderen Computers. Travian-Anmeldung und Browsersitzung sind nie enthalten.',
  'settingsTransfer.export': 'Einstellungen exportieren',
  'settingsTransfer.import': 'Einstellungen importieren',
  'settingsTransfer.confirm.title': 'Diese Einstellungen importieren?',
  'settingsTransfer.confirm.file': 'Datei',
  'settingsTransfer.confirm.exportedAt': 'Exportiert am',
  'settingsTransfer.confirm.appVersion': 'Exportiert aus TALOVEN-Version',
  'settingsTransfer.confirm.schemaVersion': 'Formatversion',
  'settingsTransfer.confirm.includes': 'Enthält',
  'settingsTransfer.confirm.note':
    'Deine aktuellen Einstellungen werden zuerst gesichert. Importierte Werte gelten sofort. Die Schalter für Farmen, NPC und AutoDodge auf diesem Computer bleiben unverändert. BUILD-Vorlagen, die es nur auf diesem Computer gibt, bleiben erhalten.',
  'settingsTransfer.confirm.apply': 'Diese Einstellungen importieren',
  'settingsTransfer.confirm.cancel': 'Abbrechen',
  'settingsTransfer.exportSuccess': 'Einstellungen nach {{filePath}} exportiert.',
  'settingsTransfer.importSuccess':
    'Einstellungen importiert; ein Neustart ist nicht nötig. Die bisherigen wurden als {{backupFileName}} gesichert.',
  'settingsTransfer.unknown': 'unbekannt',
  'settingsTransfer.nothingChanged': 'Es wurde nichts geändert.',
  'settingsTransfer.section.general': 'Allgemein (Sprache)',
  'settingsTransfer.section.farm': 'Farmen',
  'settingsTransfer.section.npcExchange': 'NPC-Tausch',
  'settingsTransfer.section.attackProtection': 'Angriffsschutz, AutoDodge und Benachrichtigungen',
  'settingsTransfer.section.buildTemplates': 'BUILD-Vorlagen',
  'settingsTransfer.section.buildTemplatesCount':
    'BUILD-Vorlagen: {{total}} (neu: {{added}}, ersetzen eine mit derselben ID: {{replaced}})',
  'settingsTransfer.section.buildTemplatesEmpty': 'BUILD-Vorlagen: keine in dieser Datei',
  'settingsTransfer.error.fileTooLarge': 'Diese Datei ist zu groß für eine TALOVEN-Einstellungsdatei.',
  'settingsTransfer.error.fileUnreadable':
    'Die gewählte Datei ließ sich nicht lesen. Wähle eine TALOVEN-Einstellungsdatei und versuche es erneut.',
  'settingsTransfer.error.invalidFile': 'Das ist keine gültige TALOVEN-Einstellungsdatei.',
  'settingsTransfer.error.unsupportedVersion':
    'Diese Datei stammt aus einer neueren TALOVEN-Version. Aktualisiere TALOVEN und versuche es erneut.',
  'settingsTransfer.error.unsupportedField':
    'Diese Datei enthält Daten, die sich nicht importieren lassen, etwa Geräte- oder Anmeldedaten.',
  'settingsTransfer.error.currentUnreadable':
    'Deine aktuellen Einstellungen ließen sich nicht lesen; der Import wurde abgebrochen.',
  'settingsTransfer.error.notPending': 'Dieser Import steht nicht mehr bereit. Wähle die Einstellungsdatei erneut.',
  'settingsTransfer.error.backupFailed':
    'Deine aktuellen Einstellungen ließen sich nicht sichern; der Import wurde abgebrochen.',
  'settingsTransfer.error.writeFailedRolledBack':
    'Der Import ließ sich nicht abschließen; deine bisherigen Einstellungen wurden wiederhergestellt. Eine Sicherung liegt außerdem als {{backupFileName}} vor.',
  'settingsTransfer.error.writeFailedPartial':
    'Der Import ließ sich nicht abschließen, und manche Einstellungen wurden womöglich nicht wiederhergestellt. Die bisherigen sind als {{backupFileName}} gesichert; importiere diese Datei, um sie zurückzuholen.',
  'settingsTransfer.error.previewFailed': 'Die Einstellungsdatei ließ sich nicht prüfen.',
  'settingsTransfer.error.importFailed':
    'Die Einstellungen ließen sich nicht importieren. Wähle die Datei für einen neuen Versuch erneut.',
  'settingsTransfer.error.exportCurrentUnreadable':
    'Deine aktuellen Einstellungen ließen sich nicht lesen; es wurde nichts exportiert. Versuche es erneut.',
  'settingsTransfer.error.exportWriteFailed':
    'Die Einstellungsdatei ließ sich nicht speichern. Wähle einen anderen Ordner und versuche es erneut.',
  'settingsTransfer.error.exportFailed': 'Die Einstellungen ließen sich nicht exportieren. Versuche es erneut.',
  'settingsTransfer.error.worldChanged':
    'Die Spielwelt wurde gewechselt, nachdem die Datei gewählt war. Wähle die Einstellungsdatei erneut.',
  'settingsTransfer.error.sharedWorkspace':
    'In einem gemeinsamen Account lässt sich keine Einstellungsdatei importieren. Ändere die Einstellungen auf ihren Seiten; jedes Speichern erreicht alle Mitglieder.',
  'settingsTransfer.worldBound.kept': 'Bleiben auf diesem Computer, wie sie sind:',
  'settingsTransfer.worldBound.differentWorld':
    'Die weltgebundenen Einstellungen dieser Sicherung gehören zu einer anderen Travian-Welt und werden nicht importiert.',
  'settingsTransfer.worldBound.sourceWorldUnknown':
    'Diese Sicherung nennt keine Travian-Welt; weltgebundene Einstellungen werden deshalb nicht importiert.',
  'settingsTransfer.worldBound.currentWorldUnknown':
    'Auf diesem Computer ist noch keine Travian-Welt gewählt; die weltgebundenen Einstellungen dieser Sicherung werden deshalb nicht importiert.',
  'settingsTransfer.worldBound.notApplied':
    'Die weltgebundenen Einstellungen dieser Sicherung werden nicht importiert.',
  'settingsTransfer.worldBound.field.targetsByVillageId': 'AutoDodge-Ausweichkoordinaten',
  'settingsTransfer.worldBound.field.yellowSwordFarmListNames': 'Farmlisten, in denen gelbe Schwerter erlaubt sind',
  'settingsTransfer.liveImpact.title': 'Diese Änderungen gelten, sobald du importierst',
  'settingsTransfer.liveImpact.field.targetsByVillageId': 'AutoDodge-Ausweichkoordinaten',
  'settingsTransfer.liveImpact.field.sendAllEnabled': 'Farmen: Alle senden',
  'settingsTransfer.liveImpact.field.sendAllStartMode': 'Farmen: Startart für „Alle senden“',
  'settingsTransfer.liveImpact.field.dailyMaxSpendGold': 'NPC-Tausch: tägliches Goldlimit',
  'settingsTransfer.liveImpact.field.attackDetectionEnabled': 'Attack Detection',
  'settingsTransfer.liveImpact.field.autoDodgeMode': 'AutoDodge-Modus',
  'settingsTransfer.liveImpact.field.telegramEnabled': 'Telegram-Nachrichten',
  'settingsTransfer.liveImpact.field.telegramChatIds': 'Empfänger der Telegram-Nachrichten',
  'settingsTransfer.value.noLimit': 'kein Limit',
  'settingsTransfer.value.gold': '{{amount}} Gold',
  'settingsTransfer.value.none': 'keine',
  'settingsTransfer.value.villagesOne': 'für 1 Dorf',
  'settingsTransfer.value.villages': 'für {{count}} Dörfer',
  'settingsTransfer.autoDodgeMode.prepareOnly': 'prepare-only (füllt nur das Formular aus)',
  'settingsTransfer.autoDodgeMode.confirmDryRun': 'confirm-dry-run (bestätigt, ohne zu senden)',
  'settingsTransfer.autoDodgeMode.live': 'live (schickt die Truppen wirklich los)',
};
