/*
 * Supplies the Polish wording for problems that can come up while an installation works with a
 * shared account: reaching the control server, gaining or losing control, changing shared
 * settings, and leaving the account. The object is a flat lookup table, so each dotted key is one
 * string and not a path into nested objects. The English table is imported for its type alone,
 * which means its text is not loaded at run time but its keys decide which entries must exist
 * here. None of the messages takes a placeholder, so each can be shown as it stands.
 */
import type { dualProblems as english } from '../en/dualProblems.ts';

/**
 * Several messages tell the user what state things were left in, and that half must stay true to
 * the operation behind it: a failed stop or local write says nothing was changed, an unconfirmed
 * release says the member was not removed, while a failed cleanup says the account was left but
 * files remain. Connection failures are kept apart too: `network` names the control server,
 * `unavailable` the application on the computer. Labels quoted inside the sentences, such as
 * „Uruchom bota” and „Opuść wspólne konto”, are plain copies, so renaming such a button means
 * editing these texts by hand.
 */
export const dualProblems: Record<keyof typeof english, string> = {
  'dual.problem.generic': 'Nie udało się wykonać tej czynności.',
  'dual.problem.network': 'Nie udało się połączyć z serwerem sterującym TALOVEN.',
  'dual.problem.server': 'Serwer sterujący TALOVEN nie mógł wykonać żądania.',
  'dual.problem.noCredential': 'Ta instalacja nie ma poświadczeń wspólnego konta, więc nie jest z żadnym połączona.',
  'dual.problem.unauthorized': 'Serwer sterujący nie zaakceptował tego urządzenia.',
  'dual.problem.permissionDenied': 'Twoja rola na tym wspólnym koncie nie pozwala na tę czynność.',
  'dual.problem.targetNotFound': 'Ten uczestnik lub urządzenie nie należy już do wspólnego konta.',
  'dual.problem.controlNotEligible': 'Przy obecnych ustawieniach kontroli to urządzenie nie może grać.',
  'dual.problem.awaitingAssignment': 'Tylko właściciel wyznacza aktywnego wykonawcę. Poczekaj, aż wyznaczy ciebie.',
  'dual.problem.controlHeldElsewhere': 'Gra inne urządzenie. Poproś jego właściciela o oddanie kontroli.',
  'dual.problem.controlLost': 'To urządzenie nie ma już kontroli.',
  'dual.problem.controlUnavailable': 'Serwer sterujący nie ma jeszcze zapisu o kontroli nad tym kontem.',
  'dual.problem.controlStateChanged':
    'Kontrola zmieniła się w trakcie decyzji. Nic nie wysłano, więc sprawdź i spróbuj ponownie.',
  'dual.problem.controlTargetInvalid': 'Przy obecnych ustawieniach wybrane urządzenie nie może przejąć kontroli.',
  'dual.problem.controlTargetAmbiguous': 'Ten uczestnik ma kilka urządzeń. Wybierz jedno.',
  'dual.problem.settingsNotEditable': 'Właściciel konta nie pozwolił ci zmieniać wspólnych ustawień.',
  'dual.problem.settingsConflict': 'Ktoś inny zapisał wspólne ustawienia wcześniej. Niczego nie nadpisano.',
  'dual.problem.requestRejected': 'Serwer sterujący odrzucił żądanie.',
  'dual.problem.leaseInvalid': 'Nie udało się zweryfikować przyznanej kontroli, więc to urządzenie nie będzie grać.',
  'dual.problem.localStorage':
    'Nie udało się zapisać lokalnych plików przestrzeni roboczej, więc niczego nie zmieniono.',
  'dual.problem.leaseLapsed':
    'Nie udało się na czas przedłużyć kontroli, więc gra została zatrzymana. Naciśnij „Uruchom bota”, aby spróbować ponownie.',
  'dual.problem.ownerCannotLeave': 'Właściciel nie może opuścić wspólnego konta. Użyj opcji „Wyłącz wspólny dostęp”.',
  'dual.problem.stopFailed': 'Nie udało się zatrzymać bota, więc niczego nie zmieniono.',
  'dual.problem.releaseUnconfirmed':
    'Nie udało się potwierdzić, że to urządzenie oddało kontrolę, więc nie usunięto cię. Spróbuj ponownie, gdy serwer sterujący będzie dostępny.',
  'dual.problem.leaveCleanupFailed':
    'Wspólne konto zostało opuszczone, ale nie udało się usunąć lokalnych plików. Naciśnij ponownie „Opuść wspólne konto”.',
  'dual.problem.cancelled': 'Anulowano.',
  'dual.problem.nothingToRelease': 'Nikt nie gra.',
  'dual.problem.targetAlreadyHolds': 'To urządzenie ma już kontrolę.',
  'dual.problem.targetNotEligible': 'Ten uczestnik lub urządzenie nie może teraz grać.',
  'dual.problem.settingsRevisionChanged': 'Wspólne ustawienia znów się zmieniły. Najpierw przejrzyj nową wersję.',
  'dual.problem.localWriteRefused':
    'Ustawienia na tym urządzeniu są teraz tylko do odczytu (tryb inspekcji lub ochrona danych).',
  'dual.problem.timeout': 'Żądanie trwało zbyt długo.',
  'dual.problem.unavailable': 'Brak połączenia z aplikacją na komputerze.',
};
