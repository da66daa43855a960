/*
 * Carries the German texts for choosing a game world when the lobby account has several. Besides
 * the labels and errors of the dialog there are two groups of explanations: one tells how the
 * search for worlds ended, the other why a stored world was not used. The first group opens with
 * "Suche:" and the second with "Arbeitsbereich:", which keeps them apart when both are on view.
 */
import type { sessionSetup as english } from '../en/sessionSetup.ts';

/**
 * „Noch einmal suchen“ in openWorldByHand repeats the text of retryButton, so change the two
 * together. In diagnosis.ok, matched is the usable part of cards: 2 and 3 read "2 von 3 Einträgen
 * brauchbar". worldListEmpty means that the list was there without a world, containerMissing that
 * there was no list, and notSettled that it was still loading when the wait ended. The two
 * "unknown" texts show the bare {{reason}}, so a result without its own wording can still be
 * reported. diagnosis.unavailable is different: there is no information at all, and so no value to
 * fill in.
 */
export const sessionSetup: Record<keyof typeof english, string> = {
  'sessionSetup.title': 'Spielwelt wählen',
  'sessionSetup.subtitle':
    'Dein Account in der Travian Lobby hat mehrere Spielwelten. Wähle, in welcher der Bot spielen soll.',
  'sessionSetup.avatarLabel': 'Avatar',
  'sessionSetup.selectButton': 'Wählen',
  'sessionSetup.continueButton': 'Weiter',
  'sessionSetup.noWorlds': 'In diesem Lobby-Account wurden keine Spielwelten gefunden.',
  'sessionSetup.errorGeneric': 'Diese Welt konnte nicht gewählt werden. Versuche es noch einmal.',
  'sessionSetup.retryButton': 'Noch einmal suchen',
  'sessionSetup.cancelButton': 'Abbrechen und stoppen',
  'sessionSetup.retryingLabel': 'Sucht…',
  'sessionSetup.cancellingLabel': 'Bricht ab…',
  'sessionSetup.roleLabel': 'Rolle',
  'sessionSetup.discoveryFoundNoWorlds': 'Diesmal fand sich in der Lobby keine wählbare Welt.',
  'sessionSetup.openWorldByHand':
    'Öffne deine Spielwelt von Hand im Fenster des Spiels, im Tab mit der Lobby. Klicke dann auf „Noch einmal suchen“.',
  'sessionSetup.errorRetryFailed': 'Die erneute Suche nach Welten ist fehlgeschlagen. Versuche es noch einmal.',
  'sessionSetup.errorCancelFailed': 'Die Sitzung ließ sich nicht sauber stoppen. Versuche es noch einmal.',
  'sessionSetup.errorRefreshFailed':
    'Die Statusanzeige konnte nicht aktualisiert werden. Das geschieht gleich von selbst.',
  'sessionSetup.diagnosis.ok': 'Suche: Weltenliste gelesen, {{matched}} von {{cards}} Einträgen brauchbar, {{url}}.',
  'sessionSetup.diagnosis.worldListEmpty':
    'Suche: Die Weltenliste der Lobby war da, aber ohne Welt (Einträge: {{cards}}), {{url}}.',
  'sessionSetup.diagnosis.containerMissing':
    'Suche: Auf der geöffneten Seite war keine Weltenliste der Lobby, {{url}}.',
  'sessionSetup.diagnosis.notSettled':
    'Suche: Die Weltenliste der Lobby lud noch, als die Wartezeit um war (Einträge: {{cards}}), {{url}}.',
  'sessionSetup.diagnosis.pageUnavailable': 'Suche: Die Browserseite stand zum Lesen der Weltenliste nicht bereit.',
  'sessionSetup.diagnosis.contextDestroyed':
    'Suche: Die Lobby wechselte die Seite, während die Weltenliste gelesen wurde, {{url}}.',
  'sessionSetup.diagnosis.evaluationFailed': 'Suche: Die Weltenliste der Lobby konnte nicht gelesen werden, {{url}}.',
  'sessionSetup.diagnosis.unavailable': 'Suche: Für diesen Versuch gibt es keine Auskunft.',
  'sessionSetup.diagnosis.unknown': 'Suche: unbekanntes Ergebnis ({{reason}}).',
  'sessionSetup.worldContext.unbound':
    'Arbeitsbereich: Er gehört noch zu keiner Spielwelt, deshalb wählst du sie hier.',
  'sessionSetup.worldContext.foreignWorkspace':
    'Arbeitsbereich: Die auf diesem Computer gespeicherte Welt gehört zu einem anderen Arbeitsbereich und wurde nicht verwendet.',
  'sessionSetup.worldContext.unscoped':
    'Arbeitsbereich: Ob die auf diesem Computer gespeicherte Welt dazugehört, lässt sich nicht bestätigen; sie wurde nicht verwendet.',
  'sessionSetup.worldContext.hostMismatch':
    'Arbeitsbereich: Er gehört zu {{boundHost}}; auf diesem Computer ist eine andere Welt gespeichert.',
  'sessionSetup.worldContext.enteredHostMismatch':
    'Arbeitsbereich: Geöffnet hat sich nicht die Welt, zu der er gehört ({{boundHost}}). Wähle stattdessen diese.',
  'sessionSetup.worldContext.unknown': 'Arbeitsbereich: Die gespeicherte Welt wurde nicht verwendet ({{reason}}).',
};
