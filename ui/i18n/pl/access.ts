import type { access as english } from '../en/access.ts';

export const access: Record<keyof typeof english, string> = {
  'access.problem.DEVICE_REVOKED':
    'To urządzenie lub jego uczestnik nie ma już dostępu. Skontaktuj się z właścicielem przestrzeni roboczej.',
  'access.problem.ACCESS_SUSPENDED':
    'Przestrzeń robocza lub jej konto jest zawieszone. Skontaktuj się z właścicielem przestrzeni roboczej.',
};
