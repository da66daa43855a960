/*
 * Gives the Spanish text for saving, discarding and resetting a settings form, and for the case
 * where settings belong to a shared account and another device or a lost connection gets in the
 * way.
 */
import type { settings as english } from '../en/settings.ts';

/**
 * settings.resetAsk.losses supplies its own final full stop, so the list put into {{losses}}
 * should not end with one: "A, B" gives "Se pierde: A, B." The three shared failures, unreachable,
 * publishFailed and worldUnavailable, promise that nothing was saved, so they suit only paths that
 * stop before any write.
 */
export const settings: Record<keyof typeof english, string> = {
  'settings.save': 'Guardar cambios',
  'settings.reset': 'Restablecer valores',
  'settings.unsaved': 'cambios sin guardar',
  'settings.drop': 'Descartar cambios',
  'settings.resetAsk.title': '¿Restablecer estos ajustes a sus valores predeterminados?',
  'settings.resetAsk.body': 'Cada ajuste de este formulario recupera su valor predeterminado.',
  'settings.resetAsk.losses': 'Se pierde: {{losses}}.',
  'sharedSettings.changedElsewhere': 'Los ajustes se han cambiado en otro dispositivo.',
  'sharedSettings.reload': 'Volver a cargar',
  'sharedSettings.reapply': 'Aplicar mi cambio',
  'sharedSettings.unreachable': 'No se pudo conectar con la cuenta compartida. No se ha guardado nada.',
  'sharedSettings.publishFailed': 'No se pudieron guardar los ajustes compartidos. No se ha guardado nada.',
  'sharedSettings.worldUnavailable':
    'Estos ajustes son del mundo de juego de la cuenta compartida, que este dispositivo aún no puede confirmar. No se ha guardado nada.',
};
