import { drawAccount } from '../simulation/account.ts';
import { setEverythingUp } from '../simulation/owner.ts';
import { MINUTE, startBot } from '../test/rig/rig.ts';
import { measureHolds } from './everythingOn/holds.ts';
import { measureIdle } from './everythingOn/idle.ts';
import { measurePolls, measureStatus } from './everythingOn/polls.ts';
import type { BenchRow } from './types.ts';

const SEED = 1;
const VILLAGES = 30;
/** Every module gets its turn in this time, the dodge too. */
const PLAYED_MS = 22 * MINUTE;
const EARLY_ATTACK = { setsOutInSeconds: 0, travelsSeconds: 20 * 60 };

/** The whole bot on a large account, with every module on and live. */
export async function bench(): Promise<BenchRow[]> {
  const account = drawAccount(SEED, { villages: VILLAGES });
  const incoming = account.scenario.incoming?.slice(0, 1).map((attack) => ({ ...attack, ...EARLY_ATTACK }));
  await using bot = await startBot({ scenario: { ...account.scenario, incoming } });
  const setUp = async () => {
    await setEverythingUp(bot, account);
    // By itself it would exchange only hours later.
    await bot.until(bot.run('npcExchange.run-now'));
  };

  const holds = await measureHolds(bot, setUp, bot.now() + PLAYED_MS);
  // While the page is held from here, nothing new happens.
  const polls = await bot.withPage(async () => [...measureStatus(bot), ...(await measurePolls(bot))]);
  await bot.until(bot.commands.stopBot());
  await bot.kill();
  const rows = [...polls, ...(await measureIdle(bot)), ...holds];
  return rows.map((row) => ({ ...row, name: `${VILLAGES} villages, all on: ${row.name}` }));
}
