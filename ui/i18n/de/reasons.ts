/*
 * Explains in German why the bot did not start, stopped or refused a command, and in many cases
 * what the user can do next. Most keys begin with "reason." and a few with "game."; both kinds sit
 * in one flat record, and their order has no effect on a lookup by key. The texts have no
 * placeholders, so each one is a finished message that needs no values from its caller. The type
 * comes from the English family, which therefore decides which reasons exist: a new one has to be
 * added there first and then here, or the type check fails.
 */
import type { reasons as english } from '../en/reasons.ts';

/**
 * Some words are typed or looked up by the user exactly as written, so they must not be
 * translated: TRAVIAN_USERNAME, TRAVIAN_PASSWORD, .env, TALOVEN_BROWSER and the path to
 * SingletonLock. „Bot starten“ quotes a button, so the quote has to change together with its
 * label. Several texts also promise that nothing happened, such as farmNotAllowed, cancelled and
 * confirmationRequired; keep that half when rewording, because it tells the user that no farm
 * lists were sent or no gold was spent. "Farmlisten" does not count as the fixed name FARM, since
 * the dictionary test compares capitals exactly.
 */
export const reasons: Record<keyof typeof english, string> = {
  'game.practice': 'Übungswelt',
  'game.real': 'Echtes Spiel',
  'game.wayToRealAccount': 'Wie spiele ich meinen eigenen Account?',
  'game.wayToRealAccountSteps':
    'Trage TRAVIAN_USERNAME und TRAVIAN_PASSWORD in eine Datei .env im Ordner des Programms ein und starte es neu. Klicke auf „Bot starten“, melde dich im Fenster des Spiels von Hand an, klicke noch einmal auf „Bot starten“ und wähle deine Welt.',
  'reason.farmWorkerInFlight': 'Das Farmen läuft schon.',
  'reason.worldSelected': 'Von dieser Spielwelt ist noch nichts gelesen.',
  'reason.botNotReady': 'Starte zuerst den Bot auf diesem Gerät.',
  'reason.botNotRunning': 'Der Bot läuft nicht.',
  'reason.commandInProgress': 'Ein anderer Befehl läuft noch.',
  'reason.lobbyUnreachable': 'Das Spiel war nicht zu erreichen. Prüfe Netz und Proxy und starte dann neu.',
  'reason.lobbyLoginRequired': 'Melde dich im Fenster des Spiels von Hand an und starte dann den Bot noch einmal.',
  'reason.pageNotRecognised':
    'Das Fenster des Spiels zeigt weder die Lobby noch deine Welt. Sieh nach und starte dann neu.',
  'reason.worldSelectionRequired': 'Wähle die Spielwelt.',
  'reason.selectedWorldNotSaved': 'Die gewählte Welt ließ sich nicht speichern. Prüfe den Datenordner.',
  'reason.selectedWorldNotListed': 'Die Lobby bietet die gewählte Welt nicht an.',
  'reason.worldEntryFailed': 'Aus der Lobby ging es nicht in die Spielwelt.',
  'reason.enteredWorldHostMismatch': 'Es öffnete sich eine andere Welt als die gewählte; sie wurde sofort verlassen.',
  'reason.loginCredentialsMissing': 'Die Welt verlangt eine Anmeldung, aber Name und Passwort fehlen.',
  'reason.loginFormNotFound': 'Das Anmeldeformular der Welt ist unvollständig.',
  'reason.loginInputFailed': 'Das Anmeldeformular ließ sich nicht ausfüllen.',
  'reason.loginNotAnswered': 'Die Welt hat nicht rechtzeitig auf die Anmeldung geantwortet.',
  'reason.loginRefused':
    'Das Spiel hat Name oder Passwort abgelehnt. Korrigiere sie in .env und starte das Programm neu.',
  'reason.loginFailed': 'Die Anmeldung führte nicht in die Spielwelt.',
  'reason.browserClosed':
    'Das Fenster des Spiels wurde geschlossen. Starte den Bot noch einmal und lass dieses Fenster offen.',
  'reason.browserGone': 'Der Browser des Spiels ist abgestürzt. Der Bot startet gleich von selbst wieder.',
  'game.statsLabel': 'Sitzung und Rohstoffe',
  'reason.noActivePage': 'Die Spielseite ist nicht geöffnet.',
  'reason.villagesNotReady': 'Die Dorfliste wird noch geladen. Versuche es gleich noch einmal.',
  'reason.commandFailed': 'Es ist ein Fehler aufgetreten. Näheres steht im technischen Protokoll.',
  'reason.gameplayGateUnavailable': 'Ob dieses Gerät spielen darf, ließ sich nicht prüfen; darum geschah nichts.',
  'reason.alreadyRunning': 'Das läuft schon.',
  'reason.cancelled': 'Auf der Spielseite kam es nicht an die Reihe; nichts ist geschehen.',
  'reason.farmSentRecently': 'Die Farmlisten wurden vor weniger als einer Minute abgeschickt.',
  'reason.observerMode': 'Der Bot soll nur beobachten und schickt darum keine Farmlisten ab.',
  'reason.noEnabledVillage': 'Kein Dorf ist eingeschaltet.',
  'reason.farmNotAllowed': 'Nichts wurde abgeschickt: Der Bot steht, oder dieses Gerät darf nicht mehr spielen.',
  'reason.sessionInvalid': 'Der Bot ist im Spiel nicht angemeldet. Schau ins Fenster des Spiels.',
  'reason.confirmationRequired': 'Nichts wurde getauscht: Dieses Gold auszugeben braucht deine Bestätigung.',
  'reason.browserMissing':
    'Es fand sich kein Browser zum Spielen. Installiere Chromium, Chrome oder Edge oder nenne einen in TALOVEN_BROWSER.',
  'reason.browserProfileInUse':
    'Ein anderer Prozess benutzt das Browserprofil. Schließe zuerst diesen Browser oder den Bot, zu dem er gehört.',
  'reason.browserProfileLocked':
    'Das Browserprofil ist gesperrt. Wenn es auf keinem Computer ein Browser benutzt, lösche profiles/travian_session/SingletonLock im Datenordner.',
  'reason.browserWithoutSandbox':
    'Der Browser hat keine nutzbare Sandbox. Installiere ihr Paket oder Chrome oder Edge für dein System.',
  'reason.browserWithoutDisplay': 'Es gibt keinen Bildschirm, auf dem der Browser aufgehen kann.',
  'reason.proxyUnusable':
    'Der Browser wurde nicht gestartet, weil sein Proxy nicht funktioniert. Prüfe ihn unter System.',
  'reason.runFailed': 'Ein Fehler hat den Bot angehalten. Näheres steht im technischen Protokoll.',
};
