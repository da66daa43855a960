/*
 * Supplies Polish texts for market automation: mode names, run status, the reasons for a
 * transport, and the questions asked before real resources are committed. Transports and market
 * offers have separate confirmation wording, because their consequences differ.
 */
import type { market as english } from '../en/market.ts';

/**
 * The two `enableBody` texts are not interchangeable. The transport one warns that real merchants
 * carry real resources, while the offer one adds that goods leave the village at once and that any
 * player may accept them. `notAllowed` likewise separates inspection mode from other causes, so a
 * user in inspection mode learns what is blocking the module.
 */
export const market: Record<keyof typeof english, string> = {
  'market.mode.label': 'Tryb',
  'market.mode.liveShort': 'LIVE',
  'market.mode.dryRunShort': 'Próbny',
  'market.state.running': 'Działa teraz',
  'market.status.notAllowed.inspection': 'Niedozwolone: włączony tryb inspekcji',
  'market.status.notAllowed.other': 'To urządzenie nie może teraz uruchamiać MARKET',
  'market.reason.buildShortage': 'brakuje na budowę',
  'market.reason.starvation': 'kończy się zboże',
  'market.errors.generic': 'Ustawienia rynku nie zostały zapisane.',
  'market.liveConfirm.title': 'Wysyłać prawdziwe surowce?',
  'market.liveConfirm.enableBody':
    'MARKET jest w trybie LIVE. Po włączeniu wysyła prawdziwe surowce prawdziwymi handlarzami.',
  'market.liveConfirm.cancel': 'Anuluj',
  'market.liveConfirm.enableConfirm': 'Włącz',
  'market.offers.liveConfirm.title': 'Wystawiać prawdziwe surowce na rynku?',
  'market.offers.liveConfirm.enableBody':
    'Oferty są w trybie LIVE: surowce od razu opuszczają osadę i każdy gracz może je przyjąć.',
};
