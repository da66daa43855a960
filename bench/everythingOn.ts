import { drawAccount } from '../simulation/account.ts';
import { setEverythingUp } from '../simulation/owner.ts';
import { skipIdleWait } from '../test/rig/idleDodge.ts';
import { HOUR, MINUTE, startBot } from '../test/rig/rig.ts';
import { measureAlone } from './everythingOn/alone.ts';
import { measurePolls, measureStatus } from './everythingOn/polls.ts';
import type { BenchRow } from './types.ts';

const SEED = 1;
const VILLAGES = 30;
const PLAYED_MS = 22 * MINUTE;
/** Every module gets its turn in this time. */
const PLAYED_ALONE_MS = 2.5 * HOUR;
/** One attack for each of the two. */
const ATTACKS_LAND_AFTER_MS = [20 * MINUTE, 75 * MINUTE];

/** The whole bot on a large account, with every module on and live. It takes a quarter of an hour, so each row is told at once. */
export async function* bench(): AsyncGenerator<BenchRow> {
  const account = drawAccount(SEED, { villages: VILLAGES });
  const [attack] = account.scenario.incoming ?? [];
  const incoming = ATTACKS_LAND_AFTER_MS.flatMap((ms) =>
    attack ? { ...attack, setsOutInSeconds: 0, travelsSeconds: ms / 1_000 } : [],
  );
  await using bot = await startBot({ scenario: { ...account.scenario, incoming } });
  const endsAt = bot.now() + PLAYED_MS;
  // The modules look as often as they do for an owner who leaves that alone.
  await setEverythingUp(bot, account, {});
  const isOver = async () => {
    await skipIdleWait(bot);
    return bot.now() >= endsAt && !bot.pageHolder();
  };
  await bot.until(isOver, { patienceMs: 15 * MINUTE });

  // While the page is held from here, nothing new happens.
  yield* (await bot.withPage(async () => [...measureStatus(bot), ...(await measurePolls(bot))])).map(named);
  await bot.until(bot.commands.stopBot());
  await bot.kill();
  for await (const row of measureAlone(bot, PLAYED_ALONE_MS)) yield named(row);
}

function named(row: BenchRow): BenchRow {
  return { ...row, name: `${VILLAGES} villages, all on: ${row.name}` };
}
