import { BUILD_SNAPSHOT_REFRESH_LABEL, NPC_RUN_NOW_LABEL } from '../../core/tasks.ts';

/** Who works on the game page, and at what, in the words that the control page translates. */
export type ExecutionWork = (typeof EXECUTION_LABELS)[keyof typeof EXECUTION_LABELS] | typeof UNNAMED_WORK;

/** By the label of the page lock. What only looks at the page is not listed: nobody waits for its name. */
const EXECUTION_LABELS = {
  FARM: { module: 'farm', action: 'cycle' },
  FARM_SCOUT: { module: 'farm', action: 'scout' },
  BUILD: { module: 'build', action: 'cycle' },
  [BUILD_SNAPSHOT_REFRESH_LABEL]: { module: 'build', action: 'snapshotRefresh' },
  MILITARY: { module: 'military', action: 'visit' },
  HERO: { module: 'hero', action: 'cycle' },
  MARKET: { module: 'market', action: 'cycle' },
  ATTACK_DETECTION: { module: 'attackDetection', action: 'scan' },
  AUTO_DODGE: { module: 'autoDodge', action: 'dodge' },
  NPC_EXCHANGE: { module: 'npc', action: 'auto' },
  [NPC_RUN_NOW_LABEL]: { module: 'npc', action: 'manual' },
} as const satisfies Record<string, { module: string; action: string }>;

const UNNAMED_WORK = { module: null, action: null } as const;

const works = new Map<string | null, ExecutionWork>(Object.entries(EXECUTION_LABELS));

export function describeLockLabel(label: string | null): ExecutionWork {
  return works.get(label) ?? UNNAMED_WORK;
}
