import { BUILD_PAGE } from './buildPage.ts';

/** The game's dialogs that the bot opens itself, each by what stands in it alone. */
export const DIALOG = {
  tile: '#tileDetails',
  exchange: `${BUILD_PAGE.build}.exchangeResources`,
  finishing: '#finishNowDialog',
  offer: '#createOfferForm',
} as const;

export const DIALOG_CANCEL = '.dialogCancelButton:visible';
