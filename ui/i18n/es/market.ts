/*
 * Labels the market module in Spanish: its mode, why it may not run, why resources are sent, and
 * the warnings shown before real resources move. Sending between villages and offering on the
 * market have separate warnings because their consequences differ.
 */
import type { market as english } from '../en/market.ts';

/**
 * The reason texts are lower-case fragments, not sentences. An offer warns more strongly than a
 * transfer, since resources leave the village at once and any player can accept them.
 */
export const market: Record<keyof typeof english, string> = {
  'market.mode.label': 'Modo',
  'market.mode.liveShort': 'LIVE',
  'market.mode.dryRunShort': 'Prueba',
  'market.state.running': 'Trabajando ahora',
  'market.status.notAllowed.inspection': 'No permitido: el modo de inspección está activo',
  'market.status.notAllowed.other': 'Este dispositivo no puede ejecutar MARKET ahora',
  'market.reason.buildShortage': 'falta para construir',
  'market.reason.starvation': 'se acaba el cereal',
  'market.errors.generic': 'No se guardaron los ajustes del mercado.',
  'market.liveConfirm.title': '¿Enviar recursos de verdad?',
  'market.liveConfirm.enableBody':
    'MARKET está en LIVE. Al activarlo, envía recursos de verdad con mercaderes de verdad.',
  'market.liveConfirm.cancel': 'Cancelar',
  'market.liveConfirm.enableConfirm': 'Activar',
  'market.offers.liveConfirm.title': '¿Ofrecer recursos de verdad en el mercado?',
  'market.offers.liveConfirm.enableBody':
    'Las ofertas están en LIVE: los recursos salen de la aldea al momento y cualquier jugador puede aceptarlas.',
};
