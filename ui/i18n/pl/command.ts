/*
 * Gives the Polish reasons for refusing a change to a module switch or a command, mostly where a
 * shared account or another device has a say.
 */
import type { command as english } from '../en/command.ts';

/**
 * These texts tell the user what state things are in after the refusal, so a code must match what
 * really happened. sharedUnreachable states that nothing changed and that stopping the bot still
 * works on this device. sharedConflict says the current state is now displayed and the change must
 * be entered again. sharedPending still permits switching modules off, so it does not fit a
 * refused switch-off.
 */
export const command: Record<keyof typeof english, string> = {
  'command.refusal.sharedPending':
    'Wspólne konto nie jest jeszcze potwierdzone, więc na razie moduły można tylko wyłączać.',
  'command.refusal.sharedConflict':
    'Ustawienia zmieniono na innym urządzeniu. Widzisz obecny stan; jeśli nadal chcesz swojej zmiany, wprowadź ją ponownie.',
  'command.refusal.sharedNotPermitted': 'Właściciel nie pozwolił ci zmieniać wspólnych ustawień ani modułów.',
  'command.refusal.sharedUnreachable':
    'Nie udało się połączyć ze wspólnym kontem, więc nic się nie zmieniło. „Zatrzymaj bota” nadal zatrzymuje to urządzenie.',
  'command.refusal.sharedUnavailable':
    'Wspólne sterowanie modułami nie jest jeszcze dostępne na tym serwerze; przełącznik działa tylko na tym urządzeniu.',
  'command.refusal.sharedFailed': 'Nie udało się zmienić wspólnego stanu modułów.',
  'command.refusal.botNotReady': 'Najpierw uruchom bota na tym urządzeniu.',
  'command.refusal.executorNotHeld':
    'To urządzenie nie jest aktywnym wykonawcą. Gra tylko aktywny wykonawca; kontrolę można przekazać na stronie DUAL.',
  'command.refusal.notReady': 'Aplikacja nie jest jeszcze gotowa do gry (trwa start lub przygotowanie danych).',
  'command.refusal.moduleUnsupported': 'Serwer TALOVEN nie obsługuje jeszcze tego modułu, więc pozostaje on wyłączony.',
};
