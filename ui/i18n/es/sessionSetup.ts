/*
 * Provides the Spanish text for choosing which game world the bot plays when the Lobby account
 * offers several. It covers the choice itself, retrying or cancelling the search, an explanation
 * of how the last search ended, and why a world saved on this computer was not used. The diagnosis
 * and worldContext groups work as lookups by outcome, each with an "unknown" entry that prints the
 * raw {{reason}} when no specific sentence fits. Only the type of the English table is imported,
 * which makes it the authority on which ids exist without loading it at run time.
 */
import type { sessionSetup as english } from '../en/sessionSetup.ts';

/**
 * The compiler compares ids with English but not the text inside the strings, so a misspelt
 * {{cards}} or {{boundHost}} would still compile. Markers may move within a sentence, but their
 * names must match the values supplied. With matched 2 and cards 3, diagnosis.ok reads "2 de 3
 * tarjetas sirven". The failure texts put the count after a colon, "tarjetas: 0", which stays
 * grammatical for any number. The hint in openWorldByHand quotes «Buscar otra vez», the exact text
 * of retryButton, so the two must change together.
 */
export const sessionSetup: Record<keyof typeof english, string> = {
  'sessionSetup.title': 'Elige el mundo de juego',
  'sessionSetup.subtitle':
    'Tu cuenta de Travian Lobby tiene más de un mundo de juego. Elige en cuál debe jugar el bot.',
  'sessionSetup.avatarLabel': 'Avatar',
  'sessionSetup.selectButton': 'Elegir',
  'sessionSetup.continueButton': 'Continuar',
  'sessionSetup.noWorlds': 'No se han encontrado mundos de juego en esta cuenta de Lobby.',
  'sessionSetup.errorGeneric': 'No se pudo elegir este mundo. Inténtalo de nuevo.',
  'sessionSetup.retryButton': 'Buscar otra vez',
  'sessionSetup.cancelButton': 'Cancelar y detener',
  'sessionSetup.retryingLabel': 'Buscando…',
  'sessionSetup.cancellingLabel': 'Cancelando…',
  'sessionSetup.roleLabel': 'Rol',
  'sessionSetup.discoveryFoundNoWorlds': 'Esta vez no había en el Lobby ningún mundo que elegir.',
  'sessionSetup.openWorldByHand':
    'Abre tu mundo de juego a mano en la ventana del juego, en la pestaña del Lobby. Luego pulsa «Buscar otra vez».',
  'sessionSetup.errorRetryFailed': 'No se pudo repetir la búsqueda de mundos. Inténtalo de nuevo.',
  'sessionSetup.errorCancelFailed': 'La sesión no se detuvo correctamente. Inténtalo de nuevo.',
  'sessionSetup.errorRefreshFailed': 'No se pudo actualizar el estado. Se actualizará solo en un momento.',
  'sessionSetup.diagnosis.ok': 'Búsqueda: lista de mundos leída, {{matched}} de {{cards}} tarjetas sirven, en {{url}}.',
  'sessionSetup.diagnosis.worldListEmpty':
    'Búsqueda: la lista de mundos del Lobby estaba, pero sin ningún mundo (tarjetas: {{cards}}), en {{url}}.',
  'sessionSetup.diagnosis.containerMissing':
    'Búsqueda: la página abierta no tenía la lista de mundos del Lobby, en {{url}}.',
  'sessionSetup.diagnosis.notSettled':
    'Búsqueda: la lista de mundos del Lobby no terminó de cargar a tiempo (tarjetas: {{cards}}), en {{url}}.',
  'sessionSetup.diagnosis.pageUnavailable':
    'Búsqueda: la página del navegador no estaba disponible para leer la lista de mundos del Lobby.',
  'sessionSetup.diagnosis.contextDestroyed':
    'Búsqueda: la página del Lobby cambió mientras se leía la lista de mundos, en {{url}}.',
  'sessionSetup.diagnosis.evaluationFailed': 'Búsqueda: no se pudo leer la lista de mundos del Lobby, en {{url}}.',
  'sessionSetup.diagnosis.unavailable': 'Búsqueda: no hay explicación de este intento.',
  'sessionSetup.diagnosis.unknown': 'Búsqueda: resultado desconocido ({{reason}}).',
  'sessionSetup.worldContext.unbound':
    'Espacio de trabajo: aún no está vinculado a un mundo de juego, así que hay que elegirlo aquí.',
  'sessionSetup.worldContext.foreignWorkspace':
    'Espacio de trabajo: el mundo guardado en este ordenador es de otro espacio y no se ha usado.',
  'sessionSetup.worldContext.unscoped':
    'Espacio de trabajo: no se puede confirmar que el mundo guardado en este ordenador sea suyo, y no se ha usado.',
  'sessionSetup.worldContext.hostMismatch':
    'Espacio de trabajo: está vinculado a {{boundHost}}, que no es el mundo guardado en este ordenador.',
  'sessionSetup.worldContext.enteredHostMismatch':
    'Espacio de trabajo: se abrió un mundo distinto del suyo ({{boundHost}}). Elige ese.',
  'sessionSetup.worldContext.unknown': 'Espacio de trabajo: no se ha usado el mundo guardado ({{reason}}).',
};
