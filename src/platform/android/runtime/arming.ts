import { safeErrorMessage } from '../../../utils/errors.ts';
import { systemTimers } from '../../../utils/timeSource.ts';
import type { PagePowerPolicy } from '../browser/pagePowerPolicy.ts';
import { log } from '../log.ts';
import type { GameLoginCredentialStore } from '../secrets/gameLoginStore.ts';
import type { HostedComposition } from './hostedComposition.ts';

/** What a run needs of the device for as long as it lasts: the login, the page's power policy, the clock of its breaks. */
export type Arming = {
  isArmed(): boolean;
  arm(access: Access): void;
  /** For a run that is told to end: its last steps still find the page awake. */
  standDown(): void;
  disarm(): void;
};

export type ArmingDeps = {
  power: Pick<PagePowerPolicy, 'install' | 'uninstall'>;
  credentialStore: Pick<GameLoginCredentialStore, 'read'>;
};

type Access = Pick<HostedComposition['platformAccess'], 'config' | 'isOnLongBreak'>;

const LONG_BREAK_POLL_MS = 30_000;
const NO_LOGIN = { username: '', password: '' };

export function createArming({ power, credentialStore }: ArmingDeps): Arming {
  let config: Access['config'] | null = null;
  let breakTimer: NodeJS.Timeout | null = null;

  return {
    standDown,
    isArmed: () => breakTimer !== null,
    arm(access) {
      config = Object.assign(access.config, credentialStore.read() ?? NO_LOGIN);
      power.install();
      keepBreaksMoving(access);
    },
    disarm() {
      standDown();
      power.uninstall();
      if (config) Object.assign(config, NO_LOGIN);
    },
  };

  function standDown(): void {
    if (breakTimer) systemTimers.clearTimer(breakTimer);
    breakTimer = null;
  }

  /** The shared break moves only when somebody asks, and on a phone no worker may be on that does. */
  function keepBreaksMoving(access: Access): void {
    const poll = () => {
      keepBreaksMoving(access);
      try {
        access.isOnLongBreak();
      } catch (error) {
        log.warn(`long-break poll failed: ${safeErrorMessage(error)}`);
      }
    };
    breakTimer = systemTimers.setTimer(poll, LONG_BREAK_POLL_MS).unref();
  }
}
