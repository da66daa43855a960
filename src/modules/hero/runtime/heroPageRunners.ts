/*
 * Runs the tasks on the hero's own pages: a read of the hero, a read of the adventure list, and an
 * adventure attempt. Every look at the hero goes through one shared helper, which also notes in
 * memory when it was tried and whether it hinted that he is away. The planner builds its back-off
 * on those notes, so a read that skipped the helper would be repeated too early.
 */
import { ADVENTURE_SKIP } from '../adventures/adventureChoice.ts';
import { runAdventureListRead } from '../adventures/adventureRead.ts';
import { runAdventureTask } from '../adventures/adventureTask.ts';
import { ADVENTURE_TASK_CODE } from '../adventures/adventureTaskTypes.ts';
import { HERO_READ_CODE, type HeroReadTaskResult, runHeroReadTask } from '../heroPage/heroReadTask.ts';
import { adventureRulesOf } from '../settings/adventureSettingRules.ts';
import type { HeroContext } from './heroContext.ts';
import type { HeroHold } from './heroHold.ts';
import { isInterrupted } from './heroMemory.ts';
import { type HeroTaskPayload, type HeroTaskResult, RUNTIME_CODE } from './runtimeTypes.ts';

/** A yield or the end of the hold is no attempt, and starts no back-off. */
const ATTEMPT_CODES: readonly string[] = [
  HERO_READ_CODE.DONE,
  HERO_READ_CODE.AWAY_HINT,
  HERO_READ_CODE.PAGE_UNPROVEN,
  HERO_READ_CODE.STATE_WRITE_FAILED,
];

export async function runHeroRead(
  context: HeroContext,
  hold: HeroHold,
  { heroRead = true, adventures }: HeroTaskPayload,
): Promise<HeroTaskResult> {
  const read = heroRead ? await readHeroInTask(context, hold) : null;
  // The list is read only if it was asked for and the hero read, where there was one, got through;
  // after a yield or a lost session the page is left alone. A task with nothing to read ends as
  // done.
  if (!adventures || (read && isInterrupted(read))) return read ?? { code: HERO_READ_CODE.DONE };
  const list = await runAdventureListRead(listReadOptions(context, hold));
  // After both reads the hero's code is the one reported, and the list's proof of the page counts
  // only where the hero read gave none.
  return { code: (read ?? list).code, pageProven: read?.pageProven ?? list.pageProven };
}

export async function runAdventureStep(context: HeroContext, hold: HeroHold): Promise<HeroTaskResult> {
  const { memory } = context;
  const { timing, remainingMs, sendShouldStop, lastGate } = hold;
  const startedMs = context.now();
  const settings = adventureRulesOf(context.settings());
  if (!settings.enabled) return { code: RUNTIME_CODE.ADVENTURES_OFF };

  // Reads the settings again at each call, because the copy taken at the start would miss a switch
  // turned off while the task runs.
  const switchedOff = () => (context.settings().features.adventures.enabled ? null : RUNTIME_CODE.ADVENTURES_OFF);
  const result = await runAdventureTask({
    ...listReadOptions(context, hold),
    settings,
    async refreshHero() {
      const read = await readHeroInTask(context, hold);
      return { ...read, interrupted: isInterrupted(read) };
    },
    autoDodge: () => context.autoDodge(timing),
    live: {
      gateInput: context.liveGateInput,
      remainingMs,
      timing,
      pressShouldStop: () => sendShouldStop() ?? switchedOff(),
      lastGate: () => lastGate() ?? switchedOff(),
    },
    onPress(press) {
      memory.lastPressInMemory = press;
    },
    homeReadAfterMs: context.adventures.pressAwaitingHomeMs(),
  });

  // An interrupted task, or one that ended with an outcome, leaves the earlier time and away flag
  // as they were.
  if (!isInterrupted(result) && !result.outcome) {
    memory.lastAdventureTaskMs = startedMs;
    memory.lastAdventureTaskHeroAway = result.reasons?.includes(ADVENTURE_SKIP.HERO_AWAY) ?? false;
  }
  if (result.code === ADVENTURE_TASK_CODE.STATE_UNREADABLE) memory.lastAdventureUnreadableMs = startedMs;
  return result;
}

async function readHeroInTask(context: HeroContext, { heroPage, shouldStop }: HeroHold): Promise<HeroReadTaskResult> {
  const { store, memory, now } = context;
  const attemptedMs = now();
  const result = await runHeroReadTask({ heroPage, store, villages: context.getVillages(), shouldStop, now });
  memory.lastAttemptWasAwayHint = result.awayHint ?? false;
  // The time is from before the read, so one begun before the hero's arrival doesn't count as a
  // look at him since then.
  if (ATTEMPT_CODES.includes(result.code)) memory.lastHeroReadAttemptMs = attemptedMs;
  return result;
}

function listReadOptions({ store, memory, now }: HeroContext, { heroPage, shouldStop }: HeroHold) {
  const onAttempt = () => {
    memory.lastAdventureAttemptMs = now();
  };
  return { heroPage, store, shouldStop, now, onAttempt };
}
