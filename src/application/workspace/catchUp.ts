import { letGo } from '../../utils/letGo.ts';
import { wait } from '../../utils/wait.ts';
import { isSharedOperationalControlActive } from '../sharedOperationalState.ts';
import type { SharedOperationalStateService } from './sharedOperationalStateService.ts';
import type { SharedSettingsSyncService } from './sharedSettingsSyncService.ts';

/** A start takes over what other devices have changed, as far as that goes in a few seconds. */
export type WorkspaceCatchUp = {
  beforeBrowser(signal: AbortSignal): Promise<void>;
  /** A process knows no village before its first start, so what was set for them comes only now. */
  afterVillages(signal: AbortSignal): Promise<void>;
};

export type CatchUpDeps = {
  switches: Pick<SharedOperationalStateService, 'isSharedControlActive' | 'isPending' | 'refresh'>;
  settings: Pick<SharedSettingsSyncService, 'syncNow' | 'syncAnew'>;
  /** Starts the polls; answers false on a device that has joined no workspace. */
  followWorkspace: () => boolean;
};

const CATCH_UP_LIMIT_MS = 5_000;

export function createWorkspaceCatchUp({ switches, settings, followWorkspace }: CatchUpDeps): WorkspaceCatchUp {
  return {
    async beforeBrowser(signal) {
      if (!followWorkspace()) return;
      // The switches first: they find out whether the account is shared, and the settings go by that.
      if (isSharedOperationalControlActive(switches)) await withinLimit(switches.refresh(), signal);
      else letGo(switches.refresh());
      await withinLimit(settings.syncNow(), signal);
    },
    afterVillages: (signal) => withinLimit(settings.syncAnew(['military']), signal),
  };
}

/** What takes longer goes on by itself. */
async function withinLimit(step: Promise<unknown>, signal: AbortSignal): Promise<void> {
  const ended = new AbortController();
  letGo(step.finally(() => ended.abort()));
  await wait(CATCH_UP_LIMIT_MS, CATCH_UP_LIMIT_MS, { signal: AbortSignal.any([signal, ended.signal]) });
}
