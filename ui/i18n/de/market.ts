/*
 * Gives the market module its German mode names, status and reason texts, and the warnings shown
 * before real resources are committed. Shipments between villages and offers on the open market
 * have separate warnings, because an offer can be accepted by any player.
 */
import type { market as english } from '../en/market.ts';

/**
 * The offers warning has only a title and a body; the labels for cancelling and switching on exist
 * just under market.liveConfirm. The two bodies differ in timing: shipments begin once MARKET is
 * switched on, while offered resources leave the village at once. The reason texts are short
 * fragments without a full stop, unlike the error sentence.
 */
export const market: Record<keyof typeof english, string> = {
  'market.mode.label': 'Modus',
  'market.mode.liveShort': 'LIVE',
  'market.mode.dryRunShort': 'Probelauf',
  'market.state.running': 'Arbeitet gerade',
  'market.status.notAllowed.inspection': 'Nicht erlaubt: Der Inspektionsmodus ist an',
  'market.status.notAllowed.other': 'Dieses Gerät darf MARKET jetzt nicht ausführen',
  'market.reason.buildShortage': 'fehlt für einen Bau',
  'market.reason.starvation': 'Getreide geht aus',
  'market.errors.generic': 'Die Markteinstellungen wurden nicht gespeichert.',
  'market.liveConfirm.title': 'Echte Rohstoffe verschicken?',
  'market.liveConfirm.enableBody':
    'MARKET steht auf LIVE. Sobald es eingeschaltet ist, verschickt es echte Rohstoffe mit echten Händlern.',
  'market.liveConfirm.cancel': 'Abbrechen',
  'market.liveConfirm.enableConfirm': 'Einschalten',
  'market.offers.liveConfirm.title': 'Echte Rohstoffe auf dem Markt anbieten?',
  'market.offers.liveConfirm.enableBody':
    'Angebote stehen auf LIVE: Die Rohstoffe verlassen sofort das Dorf, und jeder Spieler kann sie annehmen.',
};
