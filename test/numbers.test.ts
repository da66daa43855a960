/*
 * Plays one scenario through building, a market delivery, troop training and an NPC exchange, once
 * for each entry of frameStates.numbers. The steps work with amounts above a thousand, so a
 * misread digit group shows up as a missing order or a wrong amount. They share one bot and depend
 * on their order: the stock is rewritten in between so that the next action finds the resources it
 * needs.
 */
import { expect, test } from 'vitest';
import { upgrade } from '../src/modules/economy/tasks/tasks.fixture.ts';
import { frameStates } from '../world/pages/frame/states.ts';
import { OAKFORD, STONEHILL } from './building.fixture.ts';
import { startMarket } from './market.fixture.ts';

/**
 * buildingId names slot 22, where LARGE puts the barracks, so the two have to change together.
 */
const BARRACKS = { type: 'barracks', enabled: true, buildingId: '22', unitId: '1', targetQueueSeconds: 43_200 };
const LARGE = { 20: ['warehouse', 20], 28: ['warehouse', 20], 21: ['granary', 20], 22: ['barracks', 19] } as const;

test.each(frameStates.numbers)(
  'amounts above a thousand are exchanged, delivered, built and trained where they are written the %s way',
  async (numbers) => {
    await using bot = await startMarket({
      speed: 4,
      switches: { frame: { numbers } },
      villages: {
        [OAKFORD]: { buildings: LARGE, stock: [150_000, 150_000, 2_000, 70_000], troops: { t1: 0 } },
        [STONEHILL]: { buildings: LARGE, stock: [0, 0, 0, 800] },
      },
    });
    // Its next level takes more than a thousand of everything.
    bot.plan([upgrade(26, 'mainBuilding', 11)]);
    // STONEHILL holds 0, 0, 0 and 800, so it cannot pay for this level itself. The exact list
    // expected after buildOnce has OAKFORD's 26:11 and no 22:20.
    bot.plan([upgrade(22, 'barracks', 20)], STONEHILL);
    await bot.buildOnce();
    expect(bot.orders()).toEqual(['26:11']);

    await bot.setMarket({ enabled: true, mode: 'live' });
    const delivery = await bot.until(() => bot.deliveries()[0]);
    // Number() turns text with a separator, such as 1,500, into NaN, and NaN > 1_000 is false, so
    // amounts noted that way fail here.
    expect([delivery.amounts].flat().some((amount) => Number(amount) > 1_000)).toBe(true);
    await bot.setMarket({ enabled: false });

    Object.assign(bot.village(), { stock: [155_000, 155_000, 155_000, 75_000] });
    const military = { enabled: true, mode: 'live', trainingBuildings: [BARRACKS] };
    expect(await bot.commands.updateVillageMilitarySettings(OAKFORD, { military })).toMatchObject({ success: true });
    await bot.run('military.toggle');
    const order = await bot.until(() => bot.changes('training ordered')[0]);
    expect(order.count).toBeGreaterThan(1_000);

    Object.assign(bot.village(), { stock: [1_000, 2_000, 3_000, 70_000] });
    await bot.run('npcExchange.run-now', { confirmed: true });
    expect(bot.status().npcExchange.manual.lastResult).toMatchObject({ step: 'redeemed' });
  },
);
