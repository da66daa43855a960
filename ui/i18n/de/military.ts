/*
 * Holds the German text of the troop training editor: village switches, one row per training
 * building, visit status, validation errors and save results. Short lower-case fragments under
 * reason, pauseReason and dataError are worded to fit the {{reason}} slot of longer sentences, for
 * example "Nächster Besuch: 14:00 (wartet auf Rohstoffe)". They therefore carry no final full
 * stop, since the surrounding sentence brings its own punctuation. Help texts also explain how
 * settings interact, such as the BUILD reserve being taken before resources are shared among
 * buildings.
 */
import type { military as english } from '../en/military.ts';

/**
 * Limits are literals here, so the loop target of 10 minutes to 48 hours must be kept equal in
 * targetHelp and error.target. Empty fields have meanings: the general crop minimum, no cap per
 * order, or no share. A share can't be 0, as its range is 1 to 100, and shares of switched-on
 * buildings may total at most 100: 60 and 40 pass, 60 and 50 make 110 and match sharesSum. Quoted
 * controls repeat other entries: „Zurücksetzen“ is reset and „Hier ausbilden“ is trainHere, so
 * rename them together. Resuming a paused building takes two saves, first off and then on.
 */
export const military: Record<keyof typeof english, string> = {
  'military.editor.reason.queue': 'Ausbildungsschleife zu kurz',
  'military.editor.reason.resources': 'wartet auf Rohstoffe',
  'military.editor.reason.recheck': 'Routineprüfung',
  'military.page.globalTitle': 'Modul MILITARY',
  'military.page.restartNote':
    'Nach einem Neustart bleibt MILITARY auf diesem Gerät nicht an; in einem gemeinsamen Arbeitsbereich kann der gemeinsame Stand der Module es einschalten. Neue Dörfer beginnen im Probelauf.',
  'military.editor.tribeUnknown':
    'Die Namen der Einheiten erscheinen, sobald der Bot Kaserne, Stall oder Werkstatt einmal geöffnet hat (MILITARY an; ein Probelauf genügt).',
  'military.editor.empty': 'Noch keine Dörfer bekannt. Starte den Bot, um sie zu laden.',
  'military.editor.dataUnavailable':
    'Pausen der Gebäude und geplante Besuche können nicht angezeigt werden: {{reason}}.',
  'military.editor.dataError.worldNotSelected': 'noch keine Spielwelt gewählt',
  'military.editor.dataError.unreadable': 'die Statusdatei von MILITARY ist nicht lesbar',
  'military.editor.dataError.other': 'unbekannter Fehler',
  'military.editor.unsaved': 'nicht gespeichert',
  'military.editor.changedElsewhere':
    'Die gespeicherten Einstellungen dieses Dorfes wurden anderswo geändert (anderes Gerät oder Steuerungsseite). „Zurücksetzen“ lädt die neuen Werte; Speichern würde sie jetzt ersetzen.',
  'military.editor.villageEnabled': 'MILITARY in diesem Dorf',
  'military.editor.mode': 'Modus',
  'military.editor.modeLiveNote':
    '„Live“ drückt in Travian auf Ausbilden und gibt Rohstoffe aus. Der Probelauf protokolliert nur, was er bestellen würde.',
  'military.editor.modeDryRun': 'Probelauf',
  'military.editor.modeLive': 'Live',
  'military.editor.liveWarning':
    'Live-Modus: Truppen werden wirklich ausgebildet und die Rohstoffe dieses Dorfes ausgegeben (solange MILITARY an ist).',
  'military.editor.resourceMode': 'Vorrang bei Rohstoffen',
  'military.editor.resourceHelp':
    '„Wirtschaft“ hält Rohstoffe für die nächste BUILD-Aufgabe zurück. „Militär“ lässt BUILD auf die Truppen warten.',
  'military.editor.resourceEconomy': 'Wirtschaft',
  'military.editor.resourceMilitary': 'Militär',
  'military.editor.cropThreshold': 'Nettogetreide pro Stunde nach der Ausbildung, mindestens',
  'military.editor.cropThresholdHelp':
    'Das Nettogetreide pro Stunde auf der Seite der Rohstofffelder (dorf1). Leer gilt das allgemeine Minimum. Mit einem negativen Wert bildet ein von außen versorgtes Dorf weiter aus, bis sein Nettogetreide auf diesen Wert sinkt.',
  'military.editor.cropThresholdPlaceholder': 'Allgemein',
  'military.editor.buildingsTitle': 'Ausbildungsgebäude',
  'military.editor.shareHelp':
    'Anteil an den Rohstoffen des Dorfes (nach der Reserve für BUILD), der bei einem Besuch für dieses Gebäude bleibt. Was es nicht nutzt, geht im selben Besuch an die anderen Gebäude. Nur auf diesem Computer gespeichert (noch nicht mit DUAL-Partnern geteilt).',
  'military.editor.otherEntriesTitle': 'Weitere gespeicherte Einträge',
  'military.editor.reset': 'Zurücksetzen',
  'military.editor.save': 'Speichern',
  'military.editor.saving': 'Speichert…',
  'military.editor.type.barracks': 'Kaserne',
  'military.editor.type.stable': 'Stall',
  'military.editor.type.workshop': 'Werkstatt',
  'military.editor.type.greatBarracks': 'Große Kaserne',
  'military.editor.type.greatStable': 'Großer Stall',
  'military.editor.trainHere': 'Hier ausbilden',
  'military.editor.unit': 'Einheit',
  'military.editor.unitFallback': 'Einheit {{number}}',
  'military.editor.target': 'Ziel der Schleife',
  'military.editor.targetHours': 'Ziel der Schleife, Stunden',
  'military.editor.targetMinutes': 'Ziel der Schleife, Minuten',
  'military.editor.hoursUnit': 'Std.',
  'military.editor.targetHelp': 'Ohne Ziel gilt der Standard ({{value}}). Erlaubt: 10 Min. bis 48 Std.',
  'military.editor.cap': 'Max. je Auftrag',
  'military.editor.capPlaceholder': 'Kein Limit',
  'military.editor.share': 'Rohstoffanteil %',
  'military.editor.sharePlaceholder': 'Keiner',
  'military.editor.warning.belowMinimumBatch':
    'Dieses Ziel ist kürzer als der kleinste Auftrag ({{value}}), daher wird MILITARY hier nie ausbilden.',
  'military.editor.slotSummary': 'Bauplatz {{slot}}',
  'military.editor.removeBuilding': 'Entfernen',
  'military.editor.duplicateHint': 'Öffnet dasselbe Gebäude wie die Zeile oben; MILITARY würde es zweimal besuchen.',
  'military.editor.readOnlyEntry': 'Noch nicht unterstützt. Dieser Eintrag bleibt unverändert.',
  'military.editor.state.unsaved': 'Speichere, damit Besuche für dieses Gebäude geplant werden.',
  'military.editor.state.loading': 'Besuchsplan wird geladen…',
  'military.editor.state.unavailable': 'Besuchsplan nicht verfügbar.',
  'military.editor.state.paused':
    'Pausiert seit {{time}} nach {{count}} gescheiterten Besuchen ({{reason}}). Zum Fortsetzen: „Hier ausbilden“ ausschalten und speichern, dann einschalten und speichern.',
  'military.editor.state.nextVisit': 'Nächster Besuch: {{time}} ({{reason}})',
  'military.editor.state.queueEnd': 'Schleife endet {{time}}',
  'military.editor.state.none': 'Noch kein Besuch geplant.',
  'military.editor.reason.other': 'anderer Grund',
  'military.editor.pauseReason.notConfirmed': 'Auftrag nicht bestätigt',
  'military.editor.pauseReason.unverifiable': 'Auftrag konnte nicht geprüft werden',
  'military.editor.pauseReason.unknown': 'unbekannter Grund',
  'military.editor.error.cropThreshold': 'Getreideschwelle: leer oder eine ganze Zahl von -1000000 bis 1000000.',
  'military.editor.error.unit': 'Wähle eine Einheit.',
  'military.editor.error.target': 'Ziel der Schleife: 10 Min. bis 48 Std., Minuten 0–59.',
  'military.editor.error.cap': 'Max. je Auftrag: leer oder eine ganze Zahl von 1 bis 1000.',
  'military.editor.error.share': 'Rohstoffanteil: leer oder eine ganze Zahl von 1 bis 100.',
  'military.editor.error.duplicate':
    'Zwei eingeschaltete Einträge öffnen dasselbe Gebäude. Entferne den überzähligen Eintrag.',
  'military.editor.error.sharesSum': 'Die Rohstoffanteile der eingeschalteten Gebäude ergeben zusammen mehr als 100 %.',
  'military.editor.error.fixFirst': 'Korrigiere die markierten Felder und speichere erneut.',
  'military.editor.result.saved': 'Gespeichert.',
  'military.editor.result.botNotReady': 'Starte den Bot, um die Einstellungen des Dorfes zu ändern.',
  'military.editor.result.unknownVillage':
    'Dieses Dorf ist nicht mehr bekannt. Warte, bis die Dorfliste aktualisiert ist.',
  'military.editor.result.persistenceFailed':
    'Die Einstellungen konnten nicht geschrieben werden. Nichts wurde gespeichert.',
  'military.editor.result.conflict':
    'Die Einstellungen wurden auf einem anderen Gerät geändert. Lade sie mit „Zurücksetzen“ und speichere erneut.',
  'military.editor.result.failed': 'Speichern fehlgeschlagen: {{reason}}',
};
