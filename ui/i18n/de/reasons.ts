import type { reasons as english } from '../en/reasons.ts';

export const reasons: Record<keyof typeof english, string> = {
  'game.practice': 'Übungswelt',
  'game.real': 'Echtes Spiel',
  'game.wayToRealAccount': 'Wie spiele ich meinen eigenen Account?',
  'game.wayToRealAccountSteps':
    'Trage TRAVIAN_USERNAME und TRAVIAN_PASSWORD in eine Datei .env im Ordner des Programms ein und starte es neu. Starte den Bot, melde dich im Fenster des Spiels von Hand an, starte den Bot noch einmal und wähle deine Welt.',
  'reason.farmWorkerInFlight': 'Das Farmen läuft schon.',
  'reason.worldSelected': 'Eine andere Spielwelt wurde gewählt; von ihr ist noch nichts gelesen.',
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
  'reason.browserGone':
    'Das Fenster des Spiels wurde geschlossen oder ist abgestürzt. Starte den Bot neu und lass es offen.',
  'game.statsLabel': 'Sitzung und Rohstoffe',
};
