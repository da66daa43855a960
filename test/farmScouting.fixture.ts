/*
 * Starts a bot in a practice world and hands it over at rest, once its inactive finder answers
 * `ok`; `await using` cleans up afterwards.
 */
import { residentsOf } from '../world/census.ts';
import { seldomScans } from './rig/rig.ts';
import { openWorkspace } from './rig/workspace.ts';

export const OAKFORD = 20_001;
/** A stranger's village nearby. */
export const HILLFORT = 20_941;

/** A playing bot with 50 scouts at home, whose control plane counts the practice world. */
export async function startScouting() {
  const scenario = { incoming: [], villages: { [OAKFORD]: { troops: { t3: 50 } } } };
  const shared = await openWorkspace({}, { scenario, pagePace: 20 });
  const { plane, stage } = shared;
  // A function, so that each count reads the world as it stands at that moment.
  plane.worlds.residents.set(new URL(stage.world.worldUrl).hostname, () => residentsOf(stage.world.state()));
  const bot = await shared.load(plane.owner, { tune: seldomScans });
  await bot.start();
  await bot.until(async () => (await bot.commands.getFarmInactiveFinder({})).data.state === 'ok');
  await bot.atRest();
  return {
    bot,
    plane,
    async [Symbol.asyncDispose]() {
      // The bot was loaded from the shared workspace, so it goes first.
      await bot[Symbol.asyncDispose]();
      shared[Symbol.dispose]();
    },
  };
}
