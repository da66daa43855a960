/*
 * Maps problem codes of the shared account to complete German sentences, ranging from connection
 * failures and missing rights to control of the game and conflicting settings. None of the strings
 * has a placeholder, so a text can be shown as it stands. Many sentences also say what state the
 * failure left behind or what the user can do next, which makes them promises about the operation
 * and not mere labels. The generic entry names no cause at all.
 */
import type { dualProblems as english } from '../en/dualProblems.ts';

/**
 * Several codes sound alike but describe different outcomes, so they can't be swapped.
 * releaseUnconfirmed says the user is still a member, while leaveCleanupFailed says leaving
 * succeeded and only local files remain. settingsConflict reports that someone else saved first,
 * whereas settingsRevisionChanged asks for a fresh look at a newer version. Button names are
 * quoted literally: ownerCannotLeave and leaveCleanupFailed repeat the confirm labels of the
 * disable and leave dialogs in the confirmations table, so renaming one there leaves the
 * instruction here pointing at a label that no longer exists.
 */
export const dualProblems: Record<keyof typeof english, string> = {
  'dual.problem.generic': 'Die Aktion konnte nicht abgeschlossen werden.',
  'dual.problem.network': 'Der TALOVEN-Steuerserver war nicht erreichbar.',
  'dual.problem.server': 'Der TALOVEN-Steuerserver konnte die Anfrage nicht ausführen.',
  'dual.problem.noCredential':
    'Diese Installation hat keine Zugangsdaten für einen gemeinsamen Account und ist daher mit keinem verbunden.',
  'dual.problem.unauthorized': 'Der Steuerserver hat dieses Gerät nicht akzeptiert.',
  'dual.problem.permissionDenied': 'Deine Rolle in diesem gemeinsamen Account erlaubt diese Aktion nicht.',
  'dual.problem.targetNotFound': 'Dieses Mitglied oder Gerät gehört nicht mehr zum gemeinsamen Account.',
  'dual.problem.controlNotEligible': 'Mit den aktuellen Kontrolleinstellungen darf dieses Gerät nicht spielen.',
  'dual.problem.awaitingAssignment': 'Nur der Besitzer bestimmt das spielende Gerät. Warte, bis er dich bestimmt.',
  'dual.problem.controlHeldElsewhere': 'Ein anderes Gerät spielt. Bitte seinen Nutzer, die Kontrolle freizugeben.',
  'dual.problem.controlLost': 'Dieses Gerät hat die Kontrolle nicht mehr.',
  'dual.problem.controlUnavailable': 'Der Steuerserver hat für diesen Account noch keinen Eintrag zur Kontrolle.',
  'dual.problem.controlStateChanged':
    'Die Kontrolle hat sich inzwischen geändert. Es wurde nichts gesendet; prüfe es und versuche es erneut.',
  'dual.problem.controlTargetInvalid':
    'Das gewählte Gerät kann mit den aktuellen Einstellungen die Kontrolle nicht übernehmen.',
  'dual.problem.controlTargetAmbiguous': 'Dieses Mitglied hat mehrere Geräte. Wähle eines aus.',
  'dual.problem.settingsNotEditable':
    'Der Besitzer des Accounts hat dir nicht erlaubt, gemeinsame Einstellungen zu ändern.',
  'dual.problem.settingsConflict':
    'Jemand anderes hat die gemeinsamen Einstellungen zuerst gespeichert. Nichts wurde überschrieben.',
  'dual.problem.requestRejected': 'Der Steuerserver hat die Anfrage abgelehnt.',
  'dual.problem.leaseInvalid': 'Die erteilte Kontrolle ließ sich nicht prüfen, daher spielt dieses Gerät nicht.',
  'dual.problem.localStorage':
    'Die lokalen Dateien des Arbeitsbereichs ließen sich nicht schreiben, daher wurde nichts geändert.',
  'dual.problem.leaseLapsed':
    'Die Kontrolle ließ sich nicht rechtzeitig verlängern, daher wurde das Spielen beendet. Klicke auf „Bot starten“, um es erneut zu versuchen.',
  'dual.problem.ownerCannotLeave':
    'Der Besitzer kann den gemeinsamen Account nicht verlassen. Nutze stattdessen „Gemeinsamen Zugang abschalten“.',
  'dual.problem.stopFailed': 'Der Bot ließ sich nicht stoppen, daher wurde nichts geändert.',
  'dual.problem.releaseUnconfirmed':
    'Es ließ sich nicht bestätigen, dass dieses Gerät die Kontrolle zurückgegeben hat, daher wurdest du nicht entfernt. Versuche es erneut, wenn der Steuerserver erreichbar ist.',
  'dual.problem.leaveCleanupFailed':
    'Du hast den gemeinsamen Account verlassen, aber die lokalen Dateien ließen sich nicht aufräumen. Klicke noch einmal auf „Gemeinsamen Account verlassen“.',
  'dual.problem.cancelled': 'Abgebrochen.',
  'dual.problem.nothingToRelease': 'Niemand spielt.',
  'dual.problem.targetAlreadyHolds': 'Dieses Gerät hat die Kontrolle bereits.',
  'dual.problem.targetNotEligible': 'Dieses Mitglied oder Gerät darf gerade nicht spielen.',
  'dual.problem.settingsRevisionChanged':
    'Die gemeinsamen Einstellungen haben sich erneut geändert. Prüfe zuerst die neue Fassung.',
  'dual.problem.localWriteRefused':
    'Die Einstellungen sind auf diesem Gerät gerade schreibgeschützt (Inspektionsmodus oder Speicherschutz).',
  'dual.problem.timeout': 'Die Anfrage hat zu lange gedauert.',
  'dual.problem.unavailable': 'Die Verbindung zur Desktop-App ist nicht verfügbar.',
};
