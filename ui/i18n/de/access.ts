import type { access as english } from '../en/access.ts';

export const access: Record<keyof typeof english, string> = {
  'access.problem.DEVICE_REVOKED':
    'Dieses Gerät oder sein Mitglied hat keinen Zugang mehr. Wende dich an den Besitzer des Arbeitsbereichs.',
  'access.problem.ACCESS_SUSPENDED':
    'Der Arbeitsbereich oder sein Account ist gesperrt. Wende dich an den Besitzer des Arbeitsbereichs.',
};
