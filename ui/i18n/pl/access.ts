/*
 * Explains in Polish why this device cannot work with the workspace, with one message for each
 * access problem code.
 */
import type { access as english } from '../en/access.ts';

/**
 * The part after access.problem is an upper-case code and belongs to the id, so it must stay
 * exactly as in English. Each text ends with a next step: contact the owner or administrator, or
 * unlock the system keyring and retry.
 */
export const access: Record<keyof typeof english, string> = {
  'access.problem.DEVICE_REVOKED':
    'To urządzenie lub jego uczestnik nie ma już dostępu. Skontaktuj się z właścicielem przestrzeni roboczej.',
  'access.problem.ACCESS_SUSPENDED':
    'Przestrzeń robocza lub jej konto jest zawieszone. Skontaktuj się z właścicielem przestrzeni roboczej.',
  'access.problem.CONFIGURATION_ERROR':
    'Połączenie z serwerem sterującym nie jest poprawnie skonfigurowane w tej wersji. Skontaktuj się z administratorem.',
  'access.problem.SECURE_STORAGE_UNAVAILABLE':
    'Chroniony magazyn systemu jest niedostępny, więc klucza urządzenia nie można zapisać ani odczytać. Odblokuj systemowy pęk kluczy i spróbuj ponownie.',
};
