import { createLogger } from '../../logging/logger.ts';
import { letGo } from '../../utils/letGo.ts';
import { reportPageCoverSuspect } from './installedGuard.ts';

const log = createLogger('NAV', '🧭');

/** For whoever meets a dialog that nobody knows: it may be the game asking for a person, so it is left to one. */
export function reportUnidentifiedDialogUntouched(context: string) {
  letGo(reportPageCoverSuspect('unidentified-dialog', { context }));
  log.info(`unidentified game dialog — not touched (${context}) → no press, no reload`);
  return { dismissed: false, via: 'unidentified-dialog' } as const;
}
