/*
 * Runs the bot's offer checks against the simulated world and counts the offers that really appear
 * there. A test gives Oakford its offer rows, switches offers to a dry run or live, waits for the
 * visit to end, and compares the journal and status with the world's own list. The common thread
 * is that an offer is created only for a position known to be free: a late list, a press without
 * result or a covered page must not lead to a duplicate. Counts taken before setMarket separate
 * new offers from those that the scenario started with.
 */
import { expect, test } from 'vitest';
import { acceptOffer } from '../world/model/trade.ts';
import { OAKFORD, STONEHILL } from './building.fixture.ts';
import { startMarket, type Trader } from './market.fixture.ts';
import { MINUTE } from './rig/rig.ts';

/** Nobody in the world takes an offer that asks more than it gives. */
const LUMBER = { giveResource: 'lumber', giveAmount: 1_000, wantResource: 'clay', wantAmount: 1_100, positions: 5 };
const IRON = { giveResource: 'iron', giveAmount: 500, wantResource: 'crop', wantAmount: 600, positions: 1 };
/**
 * The world's way of writing the LUMBER row, with resources as indexes: 0 for lumber, 1 for clay.
 * Resource and amount have to agree with LUMBER on both sides, or the bot would not count this
 * offer as an open position.
 */
const OPEN_LUMBER = { give: { resource: 0, amount: 1_000 }, want: { resource: 1, amount: 1_100 } };
/**
 * Equal bounds fix the next check at ten minutes.
 */
const SOON_AGAIN = { offersCheckMinMinutes: 10, offersCheckMaxMinutes: 10 };

const group = (...offerTemplates: object[]) => ({ offers: true, offerTemplates });
const createPresses = (bot: Trader) => bot.presses().filter(({ element }) => /^button.*\.create/.test(element));
/**
 * Takes the first village in the status, so a test that uses it needs Oakford to stand there.
 */
const lastRead = (bot: Trader) => bot.status().market?.offers.villages[0];

/** Until Oakford's next check is set, which ends a visit. */
async function untilVisited(bot: Trader): Promise<void> {
  // Taken before waiting, so that the line of an earlier visit does not end this one. The cycle
  // may still be running when the line appears, hence the second wait.
  const from = bot.log.length;
  await bot.until(() => bot.log.slice(from).some((line) => line.includes('Oakford (offers): next check')));
  await bot.until(() => !bot.status().market?.running);
}

test('a dry run creates nothing; live, exactly the free positions that the reserve allows are filled', async () => {
  // The warehouse holds 31,300, so 9,390 stay.
  await using bot = await startMarket({
    villages: { [OAKFORD]: { stock: [11_400, 11_000, 13_000, 19_000], offers: [OPEN_LUMBER] } },
  });
  // Lumber has one of five positions open, so four are missing, but 11,400 less 9,390 leaves
  // 2,010, enough for two. Iron needs 500 of the 3,610 above the reserve. Stonehill has no
  // marketplace and is skipped as a whole, with '*' in place of a row.
  const villages = { [OAKFORD]: group(LUMBER, IRON), [STONEHILL]: group(IRON) };
  const offeredBefore = bot.changes('goods offered').length;
  await bot.setMarket({ enabled: true, offersMode: 'dry-run', villages, ...SOON_AGAIN });
  await untilVisited(bot);
  expect(await bot.journal()).toMatchObject([
    { status: 'offer-skipped', rowKey: 'lumber:1000>clay:1100', code: 'below-reserve' },
    { status: 'would-offer', giveResource: 'lumber', openCount: 1, count: 2 },
    { status: 'would-offer', giveResource: 'iron', openCount: 0, count: 1 },
    { status: 'offer-skipped', villageId: STONEHILL, rowKey: '*', code: 'no-marketplace' },
  ]);
  expect([bot.buttonPresses(), bot.changes('goods offered').length]).toEqual([[], offeredBefore]);

  const screen = await bot.screen('market');
  await screen.getByLabel('Offers mode').selectOption('live');
  await screen.locator('#modalConfirm').click();
  // The run below must not start before the new mode is stored, or it would still be a dry run.
  await expect.poll(async () => (await bot.commands.getMarketSettings()).settings?.offersMode).toBe('live');
  const outcome = await bot.until(bot.run('market.run-now'));
  expect(outcome).toMatchObject({ offers: { villages: 1, planned: 3, offered: 3, refused: 0 } });
  expect(bot.changes('goods offered').slice(offeredBefore)).toMatchObject([
    OPEN_LUMBER,
    OPEN_LUMBER,
    { give: { resource: 2, amount: 500 }, want: { resource: 3, amount: 600 } },
  ]);
  // Three presses for three offers, and four open ones with the offer that was there from the
  // start.
  expect([createPresses(bot).length, lastRead(bot)?.openOffers?.length]).toEqual([3, 4]);
  expect(await bot.activity('offerCreated')).toHaveLength(3);
  await bot.screen('market');
  await screen.locator('#marketOffersStatus', { hasText: 'Oakford' }).waitFor();
  await screen.close();

  // Behind the back of the tab, which is still open at the next check, but old by then.
  await bot.pass(6 * MINUTE);
  // The newest offer is the iron one. Once it is taken, its position is free again, but the open
  // tab still lists it, so the bot has to load the list anew to notice.
  const [taken] = bot.world.state().offers.slice(-1);
  if (taken) acceptOffer(bot.world.state(), taken);
  await bot.setMarket({ villages: { [OAKFORD]: group(IRON) } });
  await untilVisited(bot);
  expect(bot.changes('goods offered').slice(offeredBefore + 3)).toMatchObject([{ give: { resource: 2 } }]);
});

test('a list that comes late creates no offer twice', async () => {
  await using bot = await startMarket(
    { villages: { [OAKFORD]: { offers: [OPEN_LUMBER] } }, switches: { offers: { drawing: 'listLater' } } },
    { pagePace: 1 },
  );
  // The single position is already filled. A bot that took the list for empty before it was drawn
  // would create a second offer.
  await bot.setMarket({
    enabled: true,
    offersMode: 'live',
    villages: { [OAKFORD]: group({ ...LUMBER, positions: 1 }) },
  });
  await untilVisited(bot);
  expect(bot.log).toContain('🏪 MARKET | Oakford (offers): every row is full (open 1/1) [all-rows-full].');
  expect(bot.buttonPresses()).toEqual([]);
});

test('a press that brings no row is the only one, and pauses its row also across a restart', async () => {
  await using bot = await startMarket({ switches: { offers: { create: 'noRow' } } });
  await using telegram = await bot.listenToTelegram();
  await bot.setMarket({ enabled: true, offersMode: 'live', villages: { [OAKFORD]: group({ ...IRON, positions: 3 }) } });
  await untilVisited(bot);
  expect(await bot.journal()).toMatchObject([{ status: 'offer-unverified', verification: 'no-new-offer-row' }]);
  await bot.until(() => telegram.messages().some(({ text }) => text.includes('пропозицію не підтверджено')));

  // The pause has to come from what was stored. All three positions still count as missing, but
  // none is planned, so the number of presses stays at one.
  await bot.restart({ afterMs: MINUTE });
  await bot.until(() => bot.status().market?.offers.checks.length);
  expect(lastRead(bot)?.rows).toMatchObject([{ missing: 3, planned: 0, reason: 'offer-unverified-pause' }]);
  expect([createPresses(bot).length, bot.changes('goods offered')]).toEqual([1, []]);
});

test('a dialog that a cover kept the bot from closing is closed once the cover is gone', async () => {
  await using bot = await startMarket();
  // Raises the cover at the first press inside the dialog and then stops listening, so that it
  // goes up once. The bot is left with an open dialog it cannot reach.
  const stopWatching = bot.world.ledger.onEntry((line) => {
    if (line.kind !== 'press' || line.under !== 'dialog') return;
    stopWatching();
    bot.world.switches.set({ frame: { cover: 'up' } });
  });
  const offeredBefore = bot.changes('goods offered').length;
  await bot.setMarket({ enabled: true, offersMode: 'live', villages: { [OAKFORD]: group(IRON) }, ...SOON_AGAIN });
  await bot.until(() => bot.status().pageCover.phase === 'covered');
  bot.world.switches.set({ frame: { cover: 'down' } });
  // An offer can appear only if the leftover dialog was dealt with at a later check. The last
  // assertion makes sure that the bot did not press the cover in the meantime.
  await bot.until(() => bot.changes('goods offered').length > offeredBefore, { withinMs: 90 * MINUTE });
  expect(bot.presses().filter(({ under }) => under === 'cover')).toEqual([]);
});
