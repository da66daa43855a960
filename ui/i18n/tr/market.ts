/*
 * Turkish texts for the market module: its mode and state, why it may not run, why a transfer is
 * made, and the questions asked before real resources move.
 */
import type { market as english } from '../en/market.ts';

/**
 * LIVE stays untranslated in the mode label so that it matches the word used in both confirmation
 * bodies. Those bodies carry different warnings: the first speaks of merchants sending resources,
 * the second of offers that take resources out of the village at once and that any player can
 * accept. The reason texts start in lower case, as fragments rather than sentences.
 */
export const market: Record<keyof typeof english, string> = {
  'market.mode.label': 'Mod',
  'market.mode.liveShort': 'LIVE',
  'market.mode.dryRunShort': 'Deneme',
  'market.state.running': 'Şu anda çalışıyor',
  'market.status.notAllowed.inspection': 'İzin yok: inceleme modu açık',
  'market.status.notAllowed.other': 'Bu cihaz şu anda MARKET çalıştıramaz',
  'market.reason.buildShortage': 'inşaat için eksik',
  'market.reason.starvation': 'tahıl bitiyor',
  'market.errors.generic': 'Pazar ayarları kaydedilmedi.',
  'market.liveConfirm.title': 'Gerçek hammadde gönderilsin mi?',
  'market.liveConfirm.enableBody': 'MARKET, LIVE modunda. Açıldığında gerçek tüccarlarla gerçek hammadde gönderir.',
  'market.liveConfirm.cancel': 'Vazgeç',
  'market.liveConfirm.enableConfirm': 'Aç',
  'market.offers.liveConfirm.title': 'Pazarda gerçek hammadde teklif edilsin mi?',
  'market.offers.liveConfirm.enableBody':
    'Teklifler LIVE modunda: hammaddeler köyden hemen çıkar ve her oyuncu kabul edebilir.',
};
