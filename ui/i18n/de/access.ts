/*
 * Gives the German messages for problems with access to a workspace, each with advice on whom to
 * ask or what to try next.
 */
import type { access as english } from '../en/access.ts';

/**
 * The type takes its keys from the English texts, so a key that is missing or misspelled here
 * fails the type check. The capitals after 'access.problem.' are a code and stay untranslated.
 */
export const access: Record<keyof typeof english, string> = {
  'access.problem.DEVICE_REVOKED':
    'Dieses Gerät oder sein Mitglied hat keinen Zugang mehr. Wende dich an den Besitzer des Arbeitsbereichs.',
  'access.problem.ACCESS_SUSPENDED':
    'Der Arbeitsbereich oder sein Account ist gesperrt. Wende dich an den Besitzer des Arbeitsbereichs.',
  'access.problem.CONFIGURATION_ERROR':
    'Die Verbindung zum Steuerserver ist in dieser Version nicht richtig eingerichtet. Wende dich an den Administrator.',
  'access.problem.SECURE_STORAGE_UNAVAILABLE':
    'Der geschützte Speicher des Systems ist nicht verfügbar, daher kann der Geräteschlüssel weder gespeichert noch gelesen werden. Entsperre den Schlüsselbund und versuche es erneut.',
};
