/*
 * Carries the Polish texts for choosing a game world when the lobby account offers more than one.
 * Besides the labels and buttons there are two families of explanation: `diagnosis` says how the
 * search for worlds ended, and `worldContext` says why a world saved on the computer was not used.
 * Both families have an `unknown` entry that prints the raw `reason`, so an unrecognised outcome
 * still leaves something to report.
 */
import type { sessionSetup as english } from '../en/sessionSetup.ts';

/**
 * Keep the near-synonyms in `diagnosis` apart: an empty list was read and held nothing, a missing
 * container means the page had no list, and `notSettled` means the list did not load in time. In
 * the `ok` text, matched 1 and cards 3 give "pasujące karty: 1 z 3". The instruction for opening a
 * world by hand quotes the label of `retryButton`, so both must change together. `hostMismatch`
 * and `enteredHostMismatch` both name `boundHost`, but the first concerns the saved world and the
 * second a world that was actually opened.
 */
export const sessionSetup: Record<keyof typeof english, string> = {
  'sessionSetup.title': 'Wybierz świat gry',
  'sessionSetup.subtitle': 'Twoje konto w Travian Lobby ma więcej niż jeden świat gry. Wybierz, w którym ma grać bot.',
  'sessionSetup.avatarLabel': 'Awatar',
  'sessionSetup.selectButton': 'Wybierz',
  'sessionSetup.continueButton': 'Dalej',
  'sessionSetup.noWorlds': 'Na tym koncie Lobby nie znaleziono światów gry.',
  'sessionSetup.errorGeneric': 'Nie udało się wybrać tego świata. Spróbuj ponownie.',
  'sessionSetup.retryButton': 'Szukaj ponownie',
  'sessionSetup.cancelButton': 'Anuluj i zatrzymaj',
  'sessionSetup.retryingLabel': 'Szukanie…',
  'sessionSetup.cancellingLabel': 'Anulowanie…',
  'sessionSetup.roleLabel': 'Rola',
  'sessionSetup.discoveryFoundNoWorlds': 'Tym razem w Lobby nie było świata do wyboru.',
  'sessionSetup.openWorldByHand':
    'Otwórz swój świat gry ręcznie w oknie gry, w karcie z Lobby. Potem naciśnij „Szukaj ponownie”.',
  'sessionSetup.errorRetryFailed': 'Ponowne szukanie światów nie powiodło się. Spróbuj ponownie.',
  'sessionSetup.errorCancelFailed': 'Nie udało się poprawnie zatrzymać sesji. Spróbuj ponownie.',
  'sessionSetup.errorRefreshFailed': 'Nie udało się odświeżyć stanu. Za chwilę odświeży się sam.',
  'sessionSetup.diagnosis.ok': 'Szukanie: odczytano listę światów, pasujące karty: {{matched}} z {{cards}}, {{url}}.',
  'sessionSetup.diagnosis.worldListEmpty': 'Szukanie: lista światów Lobby była pusta (karty: {{cards}}), {{url}}.',
  'sessionSetup.diagnosis.containerMissing': 'Szukanie: na otwartej stronie nie było listy światów Lobby, {{url}}.',
  'sessionSetup.diagnosis.notSettled':
    'Szukanie: lista światów Lobby nie zdążyła się wczytać (karty: {{cards}}), {{url}}.',
  'sessionSetup.diagnosis.pageUnavailable':
    'Szukanie: strona przeglądarki nie była dostępna, by odczytać listę światów Lobby.',
  'sessionSetup.diagnosis.contextDestroyed':
    'Szukanie: strona Lobby zmieniła się podczas czytania listy światów, {{url}}.',
  'sessionSetup.diagnosis.evaluationFailed': 'Szukanie: nie udało się odczytać listy światów Lobby, {{url}}.',
  'sessionSetup.diagnosis.unavailable': 'Szukanie: dla tej próby nie ma wyjaśnienia.',
  'sessionSetup.diagnosis.unknown': 'Szukanie: nierozpoznany wynik ({{reason}}).',
  'sessionSetup.worldContext.unbound':
    'Przestrzeń robocza: nie jest jeszcze przypisana do świata gry, więc trzeba go wybrać tutaj.',
  'sessionSetup.worldContext.foreignWorkspace':
    'Przestrzeń robocza: świat zapisany na tym komputerze należy do innej przestrzeni, więc go nie użyto.',
  'sessionSetup.worldContext.unscoped':
    'Przestrzeń robocza: nie da się potwierdzić, że świat zapisany na tym komputerze do niej należy, więc go nie użyto.',
  'sessionSetup.worldContext.hostMismatch':
    'Przestrzeń robocza: jest przypisana do {{boundHost}}, a na tym komputerze zapisano inny świat.',
  'sessionSetup.worldContext.enteredHostMismatch':
    'Przestrzeń robocza: otworzył się inny świat niż ten, do którego jest przypisana ({{boundHost}}). Wybierz tamten.',
  'sessionSetup.worldContext.unknown': 'Przestrzeń robocza: nie użyto zapisanego świata ({{reason}}).',
};
