import { TASK_PRIORITIES, type TaskPriority } from '../../../core/tasks.ts';
import { evaluateStaticAdventureGate, type LiveGateInput } from '../gate/liveGate.ts';
import type { AdventureRules } from '../settings/adventureSettingRules.ts';
import { type AdventureMemory, type AdventurePlan, planAdventure, pressAwaitingHomeMs } from './adventurePlan.ts';
import { type HeroEvidenceStore, readHeroEvidence } from './heroEvidence.ts';

/** What the files say of adventures right now; the page is never asked. */
export type AdventureSchedule = {
  planAdventure(): AdventurePlan;
  /** Until when he is on an adventure; to switch them off calls none back. */
  awayUntilMs(): number | null;
  pressAwaitingHomeMs(): number | null;
  /** A step that may press is play; any other only observes. */
  adventurePriority(): TaskPriority;
};

export type AdventureScheduleDeps = {
  store: HeroEvidenceStore;
  /** Read at every use; whoever runs the tasks keeps it. */
  memory: Readonly<AdventureMemory>;
  getRules: () => AdventureRules;
  getHeroReadBackoffMs: () => number;
  liveGateInput: () => LiveGateInput;
  now?: () => number;
};

export function createAdventureSchedule(deps: AdventureScheduleDeps): AdventureSchedule {
  const { store, memory, getRules, getHeroReadBackoffMs, liveGateInput, now = Date.now } = deps;
  const evidence = () => readHeroEvidence(store, memory.lastPressInMemory);
  const planBy = (rules: AdventureRules) =>
    planAdventure({ evidence: evidence(), memory, rules, backoffMs: getHeroReadBackoffMs(), nowMs: now() });

  return {
    planAdventure: () => planBy(getRules()),
    awayUntilMs() {
      const { code, atMs = null } = planBy({ ...getRules(), enabled: true });
      return code === 'on-adventure' ? atMs : null;
    },
    pressAwaitingHomeMs: () => pressAwaitingHomeMs(evidence()),
    adventurePriority: () =>
      evaluateStaticAdventureGate(liveGateInput()).allowed ? TASK_PRIORITIES.NORMAL : TASK_PRIORITIES.BACKGROUND,
  };
}
