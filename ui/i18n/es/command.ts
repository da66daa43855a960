/*
 * Explains in Spanish why a command was refused, either by the shared account, by the state of
 * this device or by lack of server support for a module. The texts have no placeholders, so each
 * one can be shown as it stands.
 */
import type { command as english } from '../en/command.ts';

/**
 * Some refusals are partial, and the wording carries that limit: sharedPending still lets modules
 * be switched off, and sharedUnavailable says the switch acts on this device alone. sharedConflict
 * tells the user that the current state is already on screen, so the change has to be repeated by
 * hand.
 */
export const command: Record<keyof typeof english, string> = {
  'command.refusal.sharedPending':
    'La cuenta compartida aún no está confirmada, así que de momento los módulos solo se pueden desactivar.',
  'command.refusal.sharedConflict':
    'Los ajustes se han cambiado en otro dispositivo. Ves el estado actual; repite tu cambio si aún lo quieres.',
  'command.refusal.sharedNotPermitted':
    'El propietario no te ha permitido cambiar los ajustes compartidos ni los módulos.',
  'command.refusal.sharedUnreachable':
    'No se pudo conectar con la cuenta compartida, así que no ha cambiado nada. «Detener bot» sigue deteniendo este dispositivo.',
  'command.refusal.sharedUnavailable':
    'El control compartido de módulos aún no está disponible en este servidor; el interruptor solo actúa en este dispositivo.',
  'command.refusal.sharedFailed': 'No se pudo cambiar el estado compartido de los módulos.',
  'command.refusal.botNotReady': 'Primero inicia el bot en este dispositivo.',
  'command.refusal.executorNotHeld':
    'Este dispositivo no es el ejecutor activo. Solo el ejecutor activo interviene en el juego; cambia el control en la página DUAL.',
  'command.refusal.notReady':
    'La aplicación aún no está lista para jugar (falta preparar los datos o terminar el arranque).',
  'command.refusal.moduleUnsupported': 'El servidor de TALOVEN aún no admite este módulo, así que sigue desactivado.',
};
