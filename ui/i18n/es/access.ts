import type { access as english } from '../en/access.ts';

export const access: Record<keyof typeof english, string> = {
  'access.problem.DEVICE_REVOKED':
    'Este dispositivo o su miembro ya no tiene acceso. Contacta con el dueño del espacio de trabajo.',
  'access.problem.ACCESS_SUSPENDED':
    'El espacio de trabajo o su cuenta está suspendido. Contacta con el dueño del espacio de trabajo.',
};
