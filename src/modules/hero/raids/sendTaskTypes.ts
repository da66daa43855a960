import type { HeroCombat } from '../combat/heroCombat.ts';
import type { AutoDodgeWindowInput } from '../gate/autoDodgeWindow.ts';
import { LIVE_GATE_CODE, type LiveGateInput } from '../gate/liveGate.ts';
import type { OwnVillage } from '../heroPage/heroHome.ts';
import type { HeroPageAdapter } from '../heroPage/heroPageAdapter.ts';
import type { ClickTileSource, StopCheck } from '../map/tileSource.ts';
import { FRESH_READ_CODE } from '../oases/discoveryCodes.ts';
import type { HeroMode, OasisSettings } from '../settings/heroSettingsTypes.ts';
import type { HeroStore } from '../state/heroStore.ts';
import type { PreSendRecord } from '../state/simulatorCycle.ts';
import type { HeroTimingTable } from '../timing/heroTiming.ts';
import type { HeroSendSummary, OasisSendStep } from './sendStep.ts';

export type LiveSendContext = {
  sendStep: OasisSendStep;
  gateInput: () => LiveGateInput;
  /** Of this hold of the page. */
  remainingMs: () => number;
  timings: HeroTimingTable;
  /** The task's stops and the owner's arming. Not the daily cap: at its last asking this raid already counts. */
  sendShouldStop: StopCheck;
};

export type SendTaskInputs = {
  heroPage: Pick<HeroPageAdapter, 'leaveToResourceView'>;
  tileSource: ClickTileSource;
  activateHomeVillage(village: OwnVillage): Promise<boolean>;
  store: HeroStore;
  combat: HeroCombat;
  villages: readonly OwnVillage[];
  oasisSettings: OasisSettings;
  autoDodge: () => AutoDodgeWindowInput | null;
  mode: HeroMode;
  live: LiveSendContext;
  shouldStop: StopCheck;
  now?: () => number;
};

export type SendTaskResult = {
  /** Of the table below, a stop's, or that the animals have changed. */
  code: string;
  blockers?: string[];
  /** Only when a send was attempted. */
  send?: HeroSendSummary;
  /** The re-simulation after changed animals; null when none is left. */
  preSend?: PreSendRecord | null;
  halted?: string;
  leaveFailed?: true;
};

export const SEND_TASK_CODE = {
  /** The send ran, whatever came of it, and the page ended where it should. */
  DONE: 'HERO_SEND_DONE',
  EXPIRED: 'HERO_SEND_EXPIRED',
  NOT_ALLOWED: 'HERO_SEND_NOT_ALLOWED',
  VILLAGE_SWITCH_FAILED: 'HERO_SEND_VILLAGE_SWITCH_FAILED',
  LEAVE_FAILED: LIVE_GATE_CODE.LEAVE_FAILED,
  TARGET_UNKNOWN: 'HERO_SEND_TARGET_UNKNOWN',
  STATE_UNREADABLE: FRESH_READ_CODE.STATE_UNREADABLE,
  STATE_WRITE_FAILED: FRESH_READ_CODE.STATE_WRITE_FAILED,
} as const;
