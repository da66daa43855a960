/*
 * Words the Spanish confirmation dialogs for actions that are hard to undo: handing over or
 * releasing control, removing members, leaving or disabling sharing, changing web access and
 * closing the window. Keys group by dialog, typically with a title, one or more body lines and the
 * label of the confirming button. The body lines spell out the consequences, so they have to keep
 * matching what the action really does. A further group asks the user to approve or deny a browser
 * sign-in. Small shared fragments fill the places where a person or device is named.
 */
import type { confirmations as english } from '../en/confirmations.ts';

/**
 * memberOnDevice builds the name used in other lines: member Socio and device Portátil give "Socio
 * en Portátil", and through {{current}} "Ejecutor actual: Socio en Portátil". Transfer and release
 * differ in their outcome: after a transfer the new executor waits for the old one to stop, after
 * a release nobody plays until someone takes control. The 2 minutes and the 10 recovery codes are
 * written into the text, so a change of either value needs an edit here. In web.review.expires,
 * {{minutes}} and {{time}} describe the same moment, once as time left and once as clock time.
 */
export const confirmations: Record<keyof typeof english, string> = {
  'dual.common.unknown': 'desconocido',
  'dual.confirm.cancel': 'Cancelar',
  'dual.confirm.memberOnDevice': '{{member}} en {{device}}',
  'dual.confirm.nobody': 'nadie',
  'dual.confirm.transfer.title': '¿Transferir el control?',
  'dual.confirm.transfer.current': 'Ejecutor actual: {{current}}',
  'dual.confirm.transfer.target': 'Nuevo ejecutor: {{target}}',
  'dual.confirm.transfer.prepareShared':
    'Antes de la transferencia, la cuenta pasa al control compartido, para que el propietario y los dispositivos DUAL elegidos puedan turnarse.',
  'dual.confirm.transfer.prepareEligible': '{{member}} podrá ser ejecutor.',
  'dual.confirm.transfer.consequence':
    'El ejecutor actual perderá el control. Deja de jugar en su próxima comprobación o, como muy tarde, cuando venza su plazo, y el nuevo espera hasta entonces (unos 2 minutos como máximo) antes de empezar. No hace falta que el ejecutor actual lo apruebe.',
  'dual.confirm.transfer.confirm': 'Transferir el control',
  'dual.confirm.release.title': '¿Forzar la liberación del control?',
  'dual.confirm.release.consequence':
    'El ejecutor actual pierde el control de inmediato y deja de jugar en su próxima comprobación. Nadie juega hasta que alguien tome el control.',
  'dual.confirm.release.confirm': 'Forzar la liberación',
  'dual.confirm.revoke.title': '¿Quitar a este miembro?',
  'dual.confirm.revoke.body':
    '{{member}} pierde el acceso a esta cuenta compartida en todos sus dispositivos. Si está jugando, deja de hacerlo.',
  'dual.confirm.revoke.confirm': 'Quitar al miembro',
  'dual.confirm.leave.title': '¿Salir de la cuenta compartida?',
  'dual.confirm.leave.current': 'Cuenta compartida: {{workspace}}',
  'dual.confirm.leave.body':
    'Perderás el acceso a: los ajustes compartidos, este espacio de trabajo, el control del juego. Si estás jugando, TALOVEN lo dejará primero.',
  'dual.confirm.leave.noPrevious': 'Después, esta instalación ya no estará conectada a ninguna cuenta compartida.',
  'dual.confirm.leave.confirm': 'Salir de la cuenta compartida',
  'dual.confirm.disable.title': '¿Desactivar el acceso compartido?',
  'dual.confirm.disable.body':
    'Esto quita el acceso a todos los miembros DUAL, detiene a cualquier ejecutor DUAL y deja el control de este espacio de trabajo solo al propietario.',
  'dual.confirm.disable.switchesOff':
    'En este dispositivo también se desactivan todos los módulos, incluidos Attack Detection y AutoDodge. Después, vuelve a activar los que necesites.',
  'dual.confirm.disable.keeps': 'Los ajustes compartidos y los datos de tu cuenta se conservan.',
  'dual.confirm.disable.confirm': 'Desactivar el acceso compartido',
  'web.confirm.disable.title': '¿Desactivar el acceso web?',
  'web.confirm.disable.body':
    'El usuario y la contraseña de la web dejan de funcionar y se cierra de inmediato la sesión de todos los navegadores. Puedes poner otra contraseña más adelante.',
  'web.confirm.disable.confirm': 'Desactivar el acceso web',
  'web.confirm.viewOff.title': '¿Desactivar la vista desde la web?',
  'web.confirm.viewOff.body':
    'Ahora se cierra la sesión de todos los navegadores (con sesión: {{active}}, a la espera de aprobación: {{pending}}). Volver a activar la vista no devuelve la sesión a ninguno.',
  'web.confirm.viewOff.confirm': 'Desactivar y cerrar sesiones',
  'web.confirm.signOutAll.title': '¿Cerrar sesión en todos los navegadores?',
  'web.confirm.signOutAll.body':
    'Ahora se cierran la sesión de todos los navegadores y los accesos a la espera de aprobación. Después, cada navegador necesita la contraseña y otra aprobación en este ordenador.',
  'web.confirm.signOutAll.confirm': 'Cerrar sesión en todos los navegadores',
  'web.confirm.totpOff.title': '¿Desactivar la verificación en dos pasos?',
  'web.confirm.totpOff.body':
    'La web pedirá entonces solo la contraseña y la aprobación de cada navegador nuevo en este ordenador. Tus códigos de recuperación dejan de funcionar.',
  'web.confirm.totpOff.confirm': 'Desactivar',
  'web.confirm.recoveryCodes.title': '¿Crear códigos de recuperación nuevos?',
  'web.confirm.recoveryCodes.body':
    'Todos los códigos de recuperación anteriores dejan de funcionar de inmediato. Los 10 códigos nuevos se muestran una sola vez.',
  'web.confirm.recoveryCodes.confirm': 'Crear códigos nuevos',
  'web.confirm.memberTotp.title': '¿Restablecer la verificación en dos pasos del miembro?',
  'web.confirm.memberTotp.body':
    'Hasta que el miembro la configure de nuevo, la web le pide solo la contraseña y la aprobación en su propio ordenador. Los navegadores con sesión iniciada la conservan; si no quieres eso, cierra las sesiones del miembro.',
  'web.confirm.memberTotp.confirm': 'Restablecer 2FA',
  'web.review.title': 'Un navegador pide iniciar sesión en TALOVEN',
  'web.review.browser': 'Navegador: {{browser}}',
  'web.review.requested': 'Solicitado a las {{time}}',
  'web.review.expires': 'La solicitud caduca en unos {{minutes}} min (a las {{time}}).',
  'web.review.warning':
    'Aprueba solo si eres tú quien está iniciando sesión ahora mismo. Si no reconoces esta solicitud, recházala.',
  'web.review.later': 'Decidir más tarde',
  'web.review.deny': 'Rechazar',
  'web.review.approve': 'Aprobar',
  'web.review.undecided': 'No se pudo decidir sobre el inicio de sesión',
  'web.review.ok': 'Aceptar',
  'window.closing.title': '¿Cerrar la ventana y detener el bot?',
  'window.closing.body':
    'El bot solo juega mientras esta ventana está abierta. Sin él, nadie saquea, construye ni pone las tropas a salvo de un ataque.',
  'window.closing.stay': 'Seguir jugando',
  'window.closing.confirm': 'Detener y cerrar',
};
