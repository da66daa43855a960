/**
 * Provides the English wording for the market module: its mode, why it may not run, why a transfer
 * is needed, and the questions asked before real resources move. The two confirmations stay
 * separate because their consequences differ. Transfers send resources with merchants, while
 * offers take the resources out of the village at once and let any player accept them.
 */
export const market = {
  'market.mode.label': 'Mode',
  'market.mode.liveShort': 'LIVE',
  'market.mode.dryRunShort': 'Dry run',
  'market.state.running': 'Working now',
  'market.status.notAllowed.inspection': 'Not allowed: inspection mode is on',
  'market.status.notAllowed.other': 'This device may not run MARKET now',
  'market.reason.buildShortage': 'missing for a building',
  'market.reason.starvation': 'crop runs out',
  'market.errors.generic': 'The market settings were not saved.',
  'market.liveConfirm.title': 'Send real resources?',
  'market.liveConfirm.enableBody': 'MARKET is set to LIVE. Once it is on, it sends real resources with real merchants.',
  'market.liveConfirm.cancel': 'Cancel',
  'market.liveConfirm.enableConfirm': 'Switch on',
  'market.offers.liveConfirm.title': 'Offer real resources on the market?',
  'market.offers.liveConfirm.enableBody':
    'Offers are set to LIVE: the resources leave the village at once, and any player may accept them.',
};
