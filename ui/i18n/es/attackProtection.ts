/*
 * Supplies the Spanish labels for the attack protection views: card states, ages, scan times and
 * the two kinds of repeat scan. The type-only import is erased on compilation, so the English
 * table serves here as a list of keys and is not loaded by this module.
 */
import type { attackProtection as english } from '../en/attackProtection.ts';

/**
 * The unit of an age is fixed by the key, so {{value}} has to be converted before the text is
 * filled: 180 seconds shown through agoMinutes needs the value 3 to read "hace 3 min". Passing 180
 * would read as three hours.
 */
export const attackProtection: Record<keyof typeof english, string> = {
  'attackProtection.card.protectionTitle': 'Defensa',
  'attackProtection.card.stateActive': 'Activo',
  'attackProtection.card.stateAlert': 'Alerta',
  'attackProtection.card.stateDisabled': 'Desactivado',
  'attackProtection.card.stateScheduled': 'Programado',
  'attackProtection.card.agoSeconds': 'hace {{value}} s',
  'attackProtection.card.agoMinutes': 'hace {{value}} min',
  'attackProtection.card.agoHours': 'hace {{value}} h',
  'attackProtection.card.scheduledTasks': 'Tareas programadas',
  'attackProtection.autoDodge.title': 'AutoDodge',
  'attackProtection.autoDodge.mode': 'Modo',
  'attackProtection.summary.nextScan': 'Próxima revisión',
  'attackProtection.detection.lastScan': 'Última revisión',
  'attackProtection.detection.attackedVillages': 'Aldeas atacadas',
  'attackProtection.detection.newAttacks': 'Últimos ataques nuevos',
  'attackProtection.detection.neverScanned': 'Nunca revisado',
  'attackProtection.monitoringMode.cancelWindowRecheck': 'Nueva revisión por si se cancela',
  'attackProtection.monitoringMode.retry': 'Nuevo intento de revisión',
};
