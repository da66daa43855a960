/*
 * Covers the market module: its mode, state, refusals, shipment reasons and the warnings shown
 * before real resources move.
 */
import type { market as english } from '../en/market.ts';

/**
 * The two live warnings describe different risks. The first concerns sending resources with real
 * merchants; the offers one says resources leave the village at once and any player may accept
 * them, so the bodies aren't interchangeable.
 */
export const market: Record<keyof typeof english, string> = {
  'market.mode.label': 'Режим',
  'market.mode.liveShort': 'LIVE',
  'market.mode.dryRunShort': 'Пробний',
  'market.state.running': 'Працює зараз',
  'market.status.notAllowed.inspection': 'Не дозволено: увімкнено режим інспекції',
  'market.status.notAllowed.other': 'Цей пристрій зараз не може запускати MARKET',
  'market.reason.buildShortage': 'бракує на будівництво',
  'market.reason.starvation': 'закінчується зерно',
  'market.errors.generic': 'Налаштування ринку не збережено.',
  'market.liveConfirm.title': 'Надсилати справжні ресурси?',
  'market.liveConfirm.enableBody':
    'MARKET у режимі LIVE. Щойно його увімкнено, він надсилає справжні ресурси справжніми торговцями.',
  'market.liveConfirm.cancel': 'Скасувати',
  'market.liveConfirm.enableConfirm': 'Увімкнути',
  'market.offers.liveConfirm.title': 'Виставляти справжні ресурси на ринок?',
  'market.offers.liveConfirm.enableBody':
    'Пропозиції в режимі LIVE: ресурси одразу залишають село, і прийняти їх може будь-який гравець.',
};
