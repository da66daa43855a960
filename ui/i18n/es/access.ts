/*
 * Gives the Spanish texts for access refusals: a revoked device, a suspended workspace, a
 * misconfigured connection and an unavailable system key store.
 */
import type { access as english } from '../en/access.ts';

/**
 * The mapped type ties the keys to the English table, so a missing or extra key fails type
 * checking. The upper-case suffix is the problem code and must stay untranslated.
 */
export const access: Record<keyof typeof english, string> = {
  'access.problem.DEVICE_REVOKED':
    'Este dispositivo o su miembro ya no tiene acceso. Contacta con el propietario del espacio de trabajo.',
  'access.problem.ACCESS_SUSPENDED':
    'El espacio de trabajo o su cuenta está suspendido. Contacta con el propietario del espacio de trabajo.',
  'access.problem.CONFIGURATION_ERROR':
    'La conexión con el servidor de control no está bien configurada en esta versión. Contacta con el administrador.',
  'access.problem.SECURE_STORAGE_UNAVAILABLE':
    'El almacén protegido del sistema no está disponible, así que la clave del dispositivo no se puede guardar ni leer. Desbloquea el llavero del sistema e inténtalo de nuevo.',
};
