import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { ACCOUNT_TRIBE_REASON, type AccountTribeStore } from './accountTribe.ts';

export type TribeObservation = { observedAt: string; account: { tribe: { id: number } | null } };

export type ObservedTribeDeps = {
  recordAccountTribe: AccountTribeStore['recordAccountTribe'];
  getSelectedGameWorldUrl: () => string | null;
};

const log = createLogger('LIVE STATUS', '📊');

/** Saves the tribe that live status sees on the page, once for each world and tribe; it never throws. */
export function createObservedTribeRecorder({ recordAccountTribe, getSelectedGameWorldUrl }: ObservedTribeDeps) {
  let lastRecorded: string | null = null;

  return function persistObservedAccountTribe({ account, observedAt }: TribeObservation): void {
    const serverUrl = getSelectedGameWorldUrl();
    const tribeId = account.tribe?.id;
    const observed = `${serverUrl} ${tribeId}`;
    if (tribeId === undefined || !serverUrl || observed === lastRecorded) return;
    try {
      const result = recordAccountTribe(tribeId, { source: 'live-status', serverUrl, observedAt });
      if (result.ok) lastRecorded = observed;
      if (result.written) log.info(`Account tribe ${tribeId} saved for this game world.`);
      if (result.reason === ACCOUNT_TRIBE_REASON.OUTRANKED) {
        const { storedTribeId, storedSource } = result;
        log.info(`Account tribe ${tribeId} not saved: tribe ${storedTribeId} from ${storedSource} is kept.`);
      }
    } catch (error) {
      log.warn(`Account tribe could not be saved: ${safeErrorMessage(error)}`, '📊');
    }
  };
}
