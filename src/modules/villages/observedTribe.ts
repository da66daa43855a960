/*
 * Passes the tribe seen on a page on to the tribe store and skips a repeat of the last one it
 * accepted. Both returned functions share that memory: an observation fills it, and a doubt
 * empties it so that the same tribe is sent again. Errors thrown by the store end as a warning in
 * the log.
 */
import { createLogger } from '../../logging/logger.ts';
import { safeErrorMessage } from '../../utils/errors.ts';
import { ACCOUNT_TRIBE_REASON, type AccountTribeStore } from './accountTribe.ts';

export type TribeObservation = { observedAt: string; account: { tribe: { id: number } | null } };

export type ObservedTribeDeps = {
  tribes: Pick<AccountTribeStore, 'recordAccountTribe' | 'doubtAccountTribe'>;
  getSelectedGameWorldUrl: () => string | null;
};

const log = createLogger('LIVE STATUS', '📊');

/** Saves the tribe that live status sees on the page, once for each world and tribe; nothing here throws. */
export function createObservedTribeRecorder({ tribes, getSelectedGameWorldUrl }: ObservedTribeDeps) {
  // Holds only the latest pair of world and tribe, so going from one world to another and back
  // records the first one again.
  let lastRecorded: string | null = null;

  return { persistObservedAccountTribe, doubtTribe };

  function persistObservedAccountTribe({ account, observedAt }: TribeObservation): void {
    const serverUrl = getSelectedGameWorldUrl();
    const tribeId = account.tribe?.id;
    const observed = `${serverUrl} ${tribeId}`;
    // Without a tribe or a selected world there is nothing to record, and the memory stays as it
    // was.
    if (tribeId === undefined || !serverUrl || observed === lastRecorded) return;
    try {
      const result = tribes.recordAccountTribe(tribeId, { source: 'live-status', serverUrl, observedAt });
      // Remembered only when the store answers ok; after a throw or another answer, the next
      // observation tries again.
      if (result.ok) lastRecorded = observed;
      if (result.written) log.info(`Account tribe ${tribeId} saved for this game world.`);
      if (result.reason === ACCOUNT_TRIBE_REASON.OUTRANKED) {
        const { storedTribeId, storedSource } = result;
        log.info(`Account tribe ${tribeId} not saved: tribe ${storedTribeId} from ${storedSource} is kept.`);
      }
    } catch (error) {
      warnNotSaved(error);
    }
  }

  function doubtTribe(): void {
    // The tribe that was refused before may be the right one now.
    lastRecorded = null;
    try {
      tribes.doubtAccountTribe();
    } catch (error) {
      warnNotSaved(error);
    }
  }
}

function warnNotSaved(error: unknown): void {
  log.warn(`Account tribe could not be saved: ${safeErrorMessage(error)}`, '📊');
}
