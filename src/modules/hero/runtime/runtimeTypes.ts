import type { VillageRecord } from '../../../config/village.ts';
import type { PageHoldCheck } from '../../../core/reservationGate.ts';
import type { TaskPriority } from '../../../core/tasks.ts';
import type { AutoDodgeWindowInput } from '../gate/autoDodgeWindow.ts';
import type { VillageIndex } from '../oases/scanVillages.ts';
import type { HeroSettingsStore } from '../settings/heroSettings.ts';
import type { HeroStore } from '../state/heroStore.ts';
import type { HeroTimingTable } from '../timing/heroTiming.ts';

/** What the hero's planning asks of the rest of the bot; nothing here touches the page. */
export type HeroSurroundings = {
  store: HeroStore;
  loadHeroSettings: HeroSettingsStore['loadHeroSettings'];
  getTiming: () => HeroTimingTable;
  /** His switch is on, and the bot may do more than observe. */
  getIsHeroEnabled: () => boolean;
  isBotRunning: () => boolean;
  isInspectionActive: () => boolean;
  /** Empty until the list is this world's. */
  getVillages: () => readonly VillageRecord[];
  getVillageIndex: () => VillageIndex | null;
  getServerKey: () => string | null;
  getAutoDodgeSnapshot: () => AutoDodgeWindowInput['snapshot'];
  hasHigherPriorityWaiter: (priority: TaskPriority) => boolean;
  canStartPageHold: PageHoldCheck;
  random?: () => number;
  now?: () => number;
};

export type HeroTaskKind = (typeof HERO_TASK_KIND)[keyof typeof HERO_TASK_KIND];

export type HeroTaskPayload = {
  kind: HeroTaskKind;
  /** Of a discovery: the village in the middle of its scan. */
  villageId?: string;
  /** Of a hero read that also reads the adventure list: whether his own page is wanted too. */
  heroRead?: boolean;
  adventures?: true;
};

/** As much of any task's result as the runtime looks at. */
export type HeroTaskResult = {
  code: string;
  halted?: string | null | undefined;
  leaveFailed?: boolean | undefined;
  pageProven?: boolean | undefined;
};

/** When the worker comes back; without one it draws from the discovery interval. */
export type Wake = { nextDelayMs: number; nextLabel: string; deferred?: true };

export const HERO_WORKER_LABEL = '🦸 HERO';

export const HERO_TASK_KIND = {
  DECISION: 'decision',
  HERO_READ: 'hero-read',
  DISCOVERY: 'discovery',
  SEND: 'send',
  SIMULATION: 'simulation',
  ADVENTURE: 'adventure',
} as const;

export const RUNTIME_CODE = {
  OASES_OFF: 'HERO_OASES_OFF',
  ADVENTURES_OFF: 'HERO_ADVENTURES_OFF',
  ON_ADVENTURE: 'HERO_ON_ADVENTURE',
  TASK_FAILED: 'HERO_TASK_FAILED',
} as const;
