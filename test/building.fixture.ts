/*
 * Starts a bot on the practice world for the building tests and adds what they need to steer and
 * watch its work. The helpers look up the state on each call, so they can be used in waits, and
 * those that take a village use Oakford if none is named. A plan goes straight into the task store
 * on the disk, which does not wake the bot; buildOnce then switches building on and waits for a
 * cycle. Orders and presses are read from the game's side, so they show what really reached it.
 */
import { randomUUID } from 'node:crypto';
import type { ConcreteBuildAction } from '../src/game/catalog/concreteBuildAction.ts';
import { createBotBuildTaskStore } from '../src/modules/economy/store/botBuildTaskStore.ts';
import { approvalOf } from '../src/modules/economy/store/store.fixture.ts';
import { LONG_BREAK_SETTINGS_DEFAULTS } from '../src/modules/longBreaks/longBreakDefaults.ts';
import type { Scenario } from '../world/scenario.ts';
import { type Bot, seldomScans, startBot } from './rig/rig.ts';

export type Builder = Awaited<ReturnType<typeof startBuilder>>;

export const OAKFORD = '20001';
export const MILLBROOK = '20002';
export const STONEHILL = '20003';

/** A bot at rest with building still off, and what the game itself knows of its work. */
export async function startBuilder(
  { villages, ...scenario }: Scenario = {},
  { pagePace = 20, startsAgain = false } = {},
) {
  // Oakford starts without orders, deliveries or offers unless the test gives its own, so that
  // what happens there comes from the bot.
  const oakford = { orders: [], deliveries: [], offers: [], ...villages?.[OAKFORD] };
  const bot = await startBot({
    scenario: { incoming: [], ...scenario, villages: { ...villages, [OAKFORD]: oakford } },
    tune(config) {
      seldomScans?.(config);
      // A long break could fall into a wait of the test and hold up orders that are expected
      // within minutes.
      config.humanBehavior.longBreak = { ...LONG_BREAK_SETTINGS_DEFAULTS, enabled: false };
    },
    pagePace,
    startsAgain,
  });
  await bot.atRest();
  const build = () => bot.status().build;
  // A village without tasks has no entry, which reads as an empty list.
  const tasks = (villageId = OAKFORD) => build().botTaskQueue.tasksByVillageId[villageId] ?? [];
  const cycles = () => bot.log.filter((line) => line.includes('BUILD worker cycle completed')).length;
  // Also satisfied when building is off, since no next wake is to be expected then.
  const untilAsleep = () => bot.until(() => !build().enabled || build().nextWake);

  return Object.assign(bot, {
    build,
    tasks,
    untilAsleep,
    plan: (actions: readonly ConcreteBuildAction[], villageId = OAKFORD) => queuePlan(bot, actions, villageId),
    village: (villageId = OAKFORD) => findVillage(bot, villageId),
    /** As "slot:level", in the order in which the game took them. */
    orders: (villageId = OAKFORD) =>
      bot
        .changes('construction ordered')
        .filter(({ village }) => String(village) === villageId)
        .map(({ slot, level }) => `${slot}:${level}`),
    /** Of all buttons on a building's page. */
    buttonPresses: () =>
      bot.presses().filter(({ element, page }) => element.startsWith('button') && page.includes('build.php')),
    nextVisit: (villageId = OAKFORD) => build().capacityDiagnostics.find((row) => row.villageId === villageId),
    /** Switches building on, anew if it is, and waits for the cycle that follows. */
    async buildOnce() {
      // Counted before the switch is touched, so a cycle that ends quickly is not missed and an
      // earlier one is not taken for the new one.
      const before = cycles();
      if (build().enabled) await bot.run('build.toggle');
      await bot.run('build.toggle');
      await bot.until(() => cycles() > before);
    },
    // An entry with a count of 0 is needed. A village that the queue does not know has no count,
    // so the wait for it runs until its limit.
    untilDone: (villageId = OAKFORD) =>
      bot.until(() => build().botTaskQueue.countsByVillageId[villageId]?.activeCount === 0, {
        withinMs: 48 * 3_600_000,
      }),
  });
}

/** Behind the bot's back, which is not woken by it. */
function queuePlan(bot: Bot, actions: readonly ConcreteBuildAction[], villageId: string): readonly string[] {
  const scope = { serverHost: bot.backEnd.foundation.getSelectedGameWorldUrl() ?? '', villageId };
  const store = createBotBuildTaskStore({ tasksRootDir: bot.files.path('state/build/tasks') });
  // A new event id on each call makes two plans with the same actions two separate approvals. The
  // approval is made for the same server and village as the import.
  const approval = { approvalRecord: approvalOf(actions, scope), approvalEventId: randomUUID() };
  const { blocker, taskIds } = store.importApprovedPlan({
    ...scope,
    ...approval,
    importedAt: new Date(bot.now()).toISOString(),
  });
  // A refused plan fails here with its reason, and not much later in a wait for orders that cannot
  // come.
  if (blocker) throw new Error(blocker.message);
  return taskIds;
}

function findVillage(bot: Bot, villageId: string) {
  // Returns the village from the state of the world, so that a test can also change it, for
  // instance by setting its stock.
  const village = bot.world.state().villages.find(({ id }) => String(id) === villageId);
  if (!village) throw new Error(`The world has no village ${villageId}.`);
  return village;
}
