/*
 * Translates failures of shared-account actions into Spanish sentences for the user. They separate
 * where the failure arose: the control server was not reached, it answered but could not finish,
 * the desktop application is not connected, or local files could not be written. Others cover
 * roles, control of the game, conflicting settings and leaving the account. None takes a
 * placeholder, so details such as a device name have to be shown elsewhere.
 */
import type { dualProblems as english } from '../en/dualProblems.ts';

/**
 * Many texts tell the user whether anything changed, and that part must stay exact. localStorage,
 * stopFailed and settingsConflict report that nothing was changed or overwritten, whereas
 * leaveCleanupFailed reports that leaving succeeded and just the local cleanup is left to repeat.
 * leaseInvalid means the grant of control could not be verified, leaseLapsed that it was not
 * renewed in time and play stopped. The button names quoted in ownerCannotLeave and
 * leaveCleanupFailed repeat the confirm labels dual.confirm.disable.confirm and
 * dual.confirm.leave.confirm, so rename them together.
 */
export const dualProblems: Record<keyof typeof english, string> = {
  'dual.problem.generic': 'No se pudo completar la acción.',
  'dual.problem.network': 'No se pudo contactar con el servidor de control de TALOVEN.',
  'dual.problem.server': 'El servidor de control de TALOVEN no pudo completar la solicitud.',
  'dual.problem.noCredential':
    'Esta instalación no tiene credenciales de una cuenta compartida, así que no está conectada a ninguna.',
  'dual.problem.unauthorized': 'El servidor de control no aceptó este dispositivo.',
  'dual.problem.permissionDenied': 'Tu rol en esta cuenta compartida no permite esta acción.',
  'dual.problem.targetNotFound': 'Ese miembro o dispositivo ya no pertenece a esta cuenta compartida.',
  'dual.problem.controlNotEligible': 'Este dispositivo no puede jugar con los ajustes de control actuales.',
  'dual.problem.awaitingAssignment':
    'Solo el propietario asigna el ejecutor activo. Esperando a que el propietario te asigne.',
  'dual.problem.controlHeldElsewhere': 'Está jugando otro dispositivo. Pide a su dueño que libere el control.',
  'dual.problem.controlLost': 'Este dispositivo ya no tiene el control.',
  'dual.problem.controlUnavailable': 'El servidor de control aún no tiene un registro de control de esta cuenta.',
  'dual.problem.controlStateChanged':
    'El control cambió mientras decidías. No se envió nada; revísalo e inténtalo de nuevo.',
  'dual.problem.controlTargetInvalid': 'El dispositivo elegido no puede tomar el control con los ajustes actuales.',
  'dual.problem.controlTargetAmbiguous': 'Ese miembro tiene varios dispositivos. Elige uno.',
  'dual.problem.settingsNotEditable': 'El propietario de la cuenta no te ha permitido cambiar los ajustes compartidos.',
  'dual.problem.settingsConflict': 'Otra persona guardó antes los ajustes compartidos. No se sobrescribió nada.',
  'dual.problem.requestRejected': 'El servidor de control rechazó la solicitud.',
  'dual.problem.leaseInvalid': 'No se pudo verificar la concesión del control, así que este dispositivo no jugará.',
  'dual.problem.localStorage':
    'No se pudieron escribir los archivos locales del espacio de trabajo, así que no se cambió nada.',
  'dual.problem.leaseLapsed':
    'No se pudo renovar el control a tiempo, así que se detuvo el juego. Pulsa «Iniciar bot» para intentarlo de nuevo.',
  'dual.problem.ownerCannotLeave':
    'El propietario no puede salir de la cuenta compartida. Usa «Desactivar el acceso compartido».',
  'dual.problem.stopFailed': 'No se pudo detener el bot, así que no se cambió nada.',
  'dual.problem.releaseUnconfirmed':
    'No se pudo confirmar que este dispositivo devolvió el control, así que no se te quitó. Inténtalo de nuevo cuando el servidor de control esté accesible.',
  'dual.problem.leaveCleanupFailed':
    'Saliste de la cuenta compartida, pero no se pudieron limpiar los archivos locales. Pulsa de nuevo «Salir de la cuenta compartida».',
  'dual.problem.cancelled': 'Cancelado.',
  'dual.problem.nothingToRelease': 'Nadie está jugando.',
  'dual.problem.targetAlreadyHolds': 'Ese dispositivo ya tiene el control.',
  'dual.problem.targetNotEligible': 'Ese miembro o dispositivo no puede jugar ahora.',
  'dual.problem.settingsRevisionChanged':
    'Los ajustes compartidos han vuelto a cambiar. Comprueba primero la nueva revisión.',
  'dual.problem.localWriteRefused':
    'Ahora los ajustes son de solo lectura en este dispositivo (modo de inspección o protección del almacenamiento).',
  'dual.problem.timeout': 'La solicitud tardó demasiado.',
  'dual.problem.unavailable': 'La conexión con la aplicación de escritorio no está disponible.',
};
