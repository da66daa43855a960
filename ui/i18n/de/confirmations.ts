/*
 * Holds the German text of the dialogs that ask before control of the game, shared access or web
 * sign-in changes, plus the browser approval prompt and the window-closing question. Keys are
 * grouped by dialog, with suffixes such as title, body or consequence, and confirm marking the
 * part each text plays. The table only stores text: names in double braces stay in the strings
 * until a caller replaces them. Bodies spell out what is lost and what survives, so a change in
 * the behaviour behind a dialog has to be followed here by hand.
 */
import type { confirmations as english } from '../en/confirmations.ts';

/**
 * Placeholder names are plain text to the compiler, so {{member}} and its like must match what
 * callers pass; with member "A" and device "B", memberOnDevice reads "A auf B". The words for
 * unknown and nobody are lower case because they fit behind a label, as in "Spielt jetzt:
 * niemand". Some figures are fixed text, not placeholders: the wait of about 2 minutes on a
 * transfer and the 10 recovery codes, which must follow the real limits. Transfer names a next
 * player, whereas a forced release leaves nobody playing until someone takes control. Resetting a
 * member's 2FA leaves signed-in browsers signed in, unlike viewOff and signOutAll.
 */
export const confirmations: Record<keyof typeof english, string> = {
  'dual.common.unknown': 'unbekannt',
  'dual.confirm.cancel': 'Abbrechen',
  'dual.confirm.memberOnDevice': '{{member}} auf {{device}}',
  'dual.confirm.nobody': 'niemand',
  'dual.confirm.transfer.title': 'Kontrolle übertragen?',
  'dual.confirm.transfer.current': 'Spielt jetzt: {{current}}',
  'dual.confirm.transfer.target': 'Spielt danach: {{target}}',
  'dual.confirm.transfer.prepareShared':
    'Vor der Übertragung wechselt der Account zur gemeinsamen Kontrolle, damit sich der Besitzer und die gewählten DUAL-Geräte abwechseln können.',
  'dual.confirm.transfer.prepareEligible': '{{member}} darf danach die Kontrolle übernehmen.',
  'dual.confirm.transfer.consequence':
    'Das Gerät, das jetzt spielt, verliert die Kontrolle. Es hört bei seiner nächsten Prüfung auf zu spielen, spätestens wenn seine Frist abläuft. Das neue Gerät wartet so lange (höchstens etwa 2 Minuten), bevor es beginnt. Eine Zustimmung des jetzigen Geräts ist nicht nötig.',
  'dual.confirm.transfer.confirm': 'Kontrolle übertragen',
  'dual.confirm.release.title': 'Freigabe der Kontrolle erzwingen?',
  'dual.confirm.release.consequence':
    'Das Gerät, das jetzt spielt, verliert die Kontrolle sofort und hört bei seiner nächsten Prüfung auf zu spielen. Niemand spielt, bis jemand die Kontrolle übernimmt.',
  'dual.confirm.release.confirm': 'Freigabe erzwingen',
  'dual.confirm.revoke.title': 'Dieses Mitglied entfernen?',
  'dual.confirm.revoke.body':
    '{{member}} verliert auf allen Geräten den Zugang zu diesem gemeinsamen Account. Spielt das Mitglied gerade, hört es damit auf.',
  'dual.confirm.revoke.confirm': 'Mitglied entfernen',
  'dual.confirm.leave.title': 'Gemeinsamen Account verlassen?',
  'dual.confirm.leave.current': 'Gemeinsamer Account: {{workspace}}',
  'dual.confirm.leave.body':
    'Du verlierst den Zugang zu: gemeinsamen Einstellungen, diesem Arbeitsbereich, der Kontrolle über das Spiel. Falls du gerade spielst, hört TALOVEN zuerst damit auf.',
  'dual.confirm.leave.noPrevious': 'Danach ist diese Installation mit keinem gemeinsamen Account mehr verbunden.',
  'dual.confirm.leave.confirm': 'Gemeinsamen Account verlassen',
  'dual.confirm.disable.title': 'Gemeinsamen Zugang abschalten?',
  'dual.confirm.disable.body':
    'Damit verlieren alle DUAL-Mitglieder den Zugang, jedes spielende DUAL-Gerät hört auf, und nur noch der Besitzer steuert diesen Arbeitsbereich.',
  'dual.confirm.disable.switchesOff':
    'Auch auf diesem Gerät gehen damit alle Module aus, darunter Attack Detection und AutoDodge. Schalte danach wieder ein, was du brauchst.',
  'dual.confirm.disable.keeps': 'Die gemeinsamen Einstellungen und deine Accountdaten bleiben erhalten.',
  'dual.confirm.disable.confirm': 'Gemeinsamen Zugang abschalten',
  'web.confirm.disable.title': 'Web-Anmeldung ausschalten?',
  'web.confirm.disable.body':
    'Benutzername und Passwort für die Web-Anmeldung gelten nicht mehr, und jeder angemeldete Browser wird sofort abgemeldet. Du kannst später ein neues Passwort setzen.',
  'web.confirm.disable.confirm': 'Web-Anmeldung ausschalten',
  'web.confirm.viewOff.title': 'Ansehen aus dem Web ausschalten?',
  'web.confirm.viewOff.body':
    'Jeder Browser wird jetzt abgemeldet (angemeldet: {{active}}, auf Freigabe wartend: {{pending}}). Schaltest du das Ansehen wieder ein, müssen sich alle neu anmelden.',
  'web.confirm.viewOff.confirm': 'Ausschalten und abmelden',
  'web.confirm.signOutAll.title': 'Alle Browser abmelden?',
  'web.confirm.signOutAll.body':
    'Jeder angemeldete Browser und jede Anmeldung, die auf Freigabe wartet, endet jetzt. Danach braucht ein Browser das Passwort und eine neue Freigabe an diesem Computer.',
  'web.confirm.signOutAll.confirm': 'Alle Browser abmelden',
  'web.confirm.totpOff.title': 'Bestätigung in zwei Schritten ausschalten?',
  'web.confirm.totpOff.body':
    'Für die Web-Anmeldung genügen dann das Passwort und die Freigabe eines neuen Browsers an diesem Computer. Deine Wiederherstellungscodes gelten nicht mehr.',
  'web.confirm.totpOff.confirm': 'Ausschalten',
  'web.confirm.recoveryCodes.title': 'Neue Wiederherstellungscodes erstellen?',
  'web.confirm.recoveryCodes.body':
    'Alle früheren Wiederherstellungscodes gelten sofort nicht mehr. Die 10 neuen Codes werden nur einmal gezeigt.',
  'web.confirm.recoveryCodes.confirm': 'Neue Codes erstellen',
  'web.confirm.memberTotp.title': '2FA des Mitglieds zurücksetzen?',
  'web.confirm.memberTotp.body':
    'Bis das Mitglied die Bestätigung in zwei Schritten neu einrichtet, genügen ihm für die Web-Anmeldung das Passwort und die Freigabe am eigenen Computer. Angemeldete Browser bleiben angemeldet; willst du das nicht, melde die Browser des Mitglieds ab.',
  'web.confirm.memberTotp.confirm': '2FA zurücksetzen',
  'web.review.title': 'Ein Browser möchte sich bei TALOVEN anmelden',
  'web.review.browser': 'Browser: {{browser}}',
  'web.review.requested': 'Angefragt um {{time}}',
  'web.review.expires': 'Die Anfrage läuft in etwa {{minutes}} Min. ab (um {{time}}).',
  'web.review.warning':
    'Gib den Browser nur frei, wenn du dich gerade selbst anmeldest. Erkennst du die Anfrage nicht wieder, lehne sie ab.',
  'web.review.later': 'Später entscheiden',
  'web.review.deny': 'Ablehnen',
  'web.review.approve': 'Freigeben',
  'web.review.undecided': 'Über die Anmeldung konnte nicht entschieden werden',
  'web.review.ok': 'OK',
  'window.closing.title': 'Fenster schließen und Bot anhalten?',
  'window.closing.body':
    'Der Bot spielt nur, solange dieses Fenster offen ist. Ohne ihn farmt und baut niemand, und niemand bringt Truppen vor einem Angriff in Sicherheit.',
  'window.closing.stay': 'Weiterspielen',
  'window.closing.confirm': 'Anhalten und schließen',
};
