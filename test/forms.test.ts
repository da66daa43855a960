/*
 * Disturbs the bot in the moment between filling a form and pressing its button, across troops,
 * trade, gold, farm lists and the hero. In the first table the owner types into the form as the
 * pointer arrives, and the bot must send what it meant, once. In the second the work is switched
 * off at that moment, and the button must stay unpressed. Rows start their own bot and hand it to
 * the test before the work begins, because the disturbing scripts have to be in place before the
 * page with the form is loaded.
 */
import { expect, test } from 'vitest';
import { field } from '../src/modules/economy/tasks/tasks.fixture.ts';
import { readScenario } from '../world/scenario.ts';
import { OAKFORD as ATTACKED, attackOn, REFUGE, startDodging } from './autoDodge.fixture.ts';
import { OAKFORD, STONEHILL, startBuilder } from './building.fixture.ts';
import { HILLFORT, startScouting } from './farmScouting.fixture.ts';
import { actOnArrival, type Key, typeOnArrival } from './forms.fixture.ts';
import { startHero } from './hero.fixture.ts';
import { startMarket } from './market.fixture.ts';
import { type Bot, HOUR, MINUTE, seldomScans, startBot } from './rig/rig.ts';
import { setUp, startTrainer } from './training.fixture.ts';

/** Oakford starves, and Millbrook alone can help. */
const STARVING = readScenario(new URL('../world/scenarios/starving.json', import.meta.url));
const DELIVERIES = { enabled: true, mode: 'live', villages: { [STONEHILL]: { give: false } } };
const IRON = { giveResource: 'iron', giveAmount: 500, wantResource: 'crop', wantAmount: 600, positions: 1 };
const OFFERS = { enabled: true, offersMode: 'live', villages: { [OAKFORD]: { offers: true, offerTemplates: [IRON] } } };
const RICH = { fields: Array(18).fill(8), stock: [30_000, 30_000, 30_000, 30_000] as const };
const GOLD = { enabled: true, dailyCapGold: 50, reserveGold: 20, secondEntryWaitMinutes: 30 };
const ALL_AT_ONCE = { sendAllEnabled: true, sendAllStartMode: 'start-all' };

const TO_CONFIRMATION = 'button#ok';
const CONFIRM = '#confirmSendTroops';
const SEND = '#marketplaceSendResources button.send';
const CREATE = '#createOfferForm button.create';

type Changes = ReturnType<Bot['changes']>;

type Form = {
  form: string;
  keys: Key[];
  /** Answers what the game was told, once it was told something. */
  work(whenReady: (bot: Bot) => Promise<void>): Promise<Changes>;
  meant: object;
};

/**
 * Departures that are not raids, or that name no village, are left out, so those returned can be
 * compared one to one with what the bot was asked to do.
 */
const raidsOf = (bot: Bot): Changes =>
  bot.changes('troops set out').filter(({ kind, village }) => kind === 'raid' && village !== null);

/** What the game was sent in a field. */
const postedTo = (bot: Bot, name: string): string[] =>
  bot.world.ledger.of('request').flatMap(({ form }) => form[name] ?? []);

const scoutHillfort = (bot: Bot) =>
  bot.commands.enqueueFarmScout({
    targetVid: HILLFORT,
    missions: ['defense'],
    count: 2,
    sourceVillageId: OAKFORD,
  });

/**
 * Each row awaits whenReady before it switches its work on, and collects the answer before its bot
 * is disposed of at the end of work. `meant` names just the properties that a stray 7 or a wrong
 * choice would spoil, or that show a second try.
 */
const FORMS: Form[] = [
  {
    form: 'an order of troops',
    keys: [['.startTraining', 'input[name="t1"]']],
    async work(whenReady) {
      await using bot = await startTrainer();
      await setUp(await bot.screen('military'), { rows: { barracks: { targetHours: 1 } } });
      await whenReady(bot);
      await bot.run('military.toggle');
      await bot.nextCycle();
      return bot.orders();
    },
    meant: { unit: 't1', count: 13 },
  },
  {
    form: 'a delivery',
    keys: [[SEND, 'input[name="crop"]']],
    // The amounts stand in the order in which crop is last, so the expected delivery is 3,000 crop
    // and nothing else. A 7 left in the crop field would change that number.
    async work(whenReady) {
      await using bot = await startMarket(STARVING);
      await whenReady(bot);
      await bot.setMarket(DELIVERIES);
      await bot.until(() => bot.deliveries().length > 0);
      return bot.deliveries();
    },
    meant: { to: { x: -12, y: 7 }, amounts: [0, 0, 0, 3_000] },
  },
  {
    form: 'an offer',
    keys: [[CREATE, '#createOfferForm .inputRatio input']],
    async work(whenReady) {
      await using bot = await startMarket();
      await whenReady(bot);
      await bot.setMarket(OFFERS);
      await bot.until(() => bot.changes('goods offered').length > 0);
      return bot.changes('goods offered');
    },
    meant: { give: { resource: 2, amount: 500 }, want: { resource: 3, amount: 600 } },
  },
  {
    form: 'an exchange',
    keys: [['#npc_market_button', 'input[name="desired0"]']],
    async work(whenReady) {
      await using bot = await startBuilder({ villages: { [OAKFORD]: { stock: [1_000, 2_000, 3_000, 26_000] } } });
      await whenReady(bot);
      await bot.run('npcExchange.run-now', { confirmed: true });
      return bot.changes('gold spent');
    },
    meant: { gold: 3 },
  },
  {
    form: 'a dodge',
    keys: [[TO_CONFIRMATION, '#xCoordInput']],
    async work(whenReady) {
      await using bot = await startDodging({ incoming: [attackOn(ATTACKED, 300)] });
      await whenReady(bot);
      await bot.untilEnded();
      // A wrong target would be seen on the next page, and cost the time for another form.
      const sentForms = bot.presses().filter(({ element }) => element === TO_CONFIRMATION).length;
      // The number of presses on the first form is added to each raid, so that `meant` can demand
      // that the form was sent once.
      return bot.raids().map((raid) => ({ ...raid, sentForms }));
    },
    meant: { to: REFUGE, sentForms: 1 },
  },
  {
    form: 'a raid of scouts',
    keys: [
      [TO_CONFIRMATION, 'input[name="troop[t3]"]'],
      [CONFIRM, 'input.radio[value="1"]'],
    ],
    // The scouts pass two forms, and both are disturbed: a digit falls into the number of scouts,
    // then the other mission is chosen. The posted mission must still be 2, not the 1 that the
    // owner took.
    async work(whenReady) {
      await using road = await startScouting();
      await whenReady(road.bot);
      await scoutHillfort(road.bot);
      await road.bot.until(() => raidsOf(road.bot).length > 0);
      return raidsOf(road.bot).map((raid) => ({ ...raid, missions: postedTo(road.bot, 'troops[0][scoutTarget]') }));
    },
    meant: { to: { x: -14, y: -3 }, troops: { t3: 2 }, missions: ['2'] },
  },
  {
    form: 'a simulation and a raid of the hero',
    keys: [
      ['button#simulate', 'input[data-t="t1"]'],
      [TO_CONFIRMATION, 'input[name="troop[t1]"]'],
    ],
    async work(whenReady) {
      await using bot = await startHero({ settings: { radiusFields: 4 }, isOn: false });
      await whenReady(bot);
      await bot.run('hero.toggle');
      await bot.arm();
      await bot.until(() => raidsOf(bot).length > 0, { withinMs: 4 * HOUR });
      // Number turns an empty field and "0" into zero, which the filter drops. A 7 typed among the
      // companions would remain, so an empty list means that none was sent along.
      return raidsOf(bot).map((raid) => ({ ...raid, companions: postedTo(bot, 'attack-t1').filter(Number) }));
    },
    meant: { to: { x: -11, y: 10 }, troops: { t11: 1 }, companions: [] },
  },
];

test.each(FORMS)('a key that falls into $form just before the press: it is filled anew', async (row) => {
  let typedAt: number[] = [];
  const told = await row.work(async (bot) => {
    // The array is handed over while still empty and is filled by the page later, so it can be
    // read after the work is done.
    typedAt = await typeOnArrival(bot, row.keys);
  });
  // An array matches only at equal length, so a second order, delivery or raid would fail here as
  // well.
  expect(told).toMatchObject([row.meant]);
  // One typing for each key proves that the disturbance took place; without it the test could pass
  // on an undisturbed form.
  expect(typedAt).toHaveLength(row.keys.length);
  // Filling anew must follow soon after the last typing. A change without a time counts as
  // Infinity and fails.
  expect((told[0]?.at ?? Infinity) - (typedAt.at(-1) ?? 0)).toBeLessThan(5 * MINUTE);
});

type Press = { press: string; button: string; play(onArrival: OnArrival): Promise<void> };

/** Lets the bot work until its pointer has come to the button, and the owner has switched the work off. */
type OnArrival = (bot: Bot, work: () => Promise<unknown>, switchOff: () => unknown) => Promise<void>;

const PRESSES: Press[] = [
  {
    press: 'the start of all farm lists',
    button: 'button.startAllFarmLists',
    async play(onArrival) {
      const files = { 'config/farm.json': ALL_AT_ONCE };
      const scenario = { incoming: [], farmland: { lists: 1, rows: 3 } };
      await using bot = await startBot({ scenario, files, tune: seldomScans });
      // The same command switches the farm on and, when it is run again as the pointer arrives,
      // off.
      const toggle = () => bot.run('farm.toggle');
      await onArrival(bot, toggle, toggle);
    },
  },
  {
    press: 'gold',
    button: 'button.gold.use',
    async play(onArrival) {
      await using bot = await startBuilder({ villages: { [OAKFORD]: RICH } });
      await bot.commands.setBuildGoldSettings(GOLD);
      // Both tasks are marked for gold before building is switched on, so the bot finds the mark
      // when it begins.
      for (const taskId of bot.plan([5, 6].map((slotId) => field(slotId, 'clayPit', 9)))) {
        await bot.commands.setBotBuildTaskFinishWithGold({ villageId: OAKFORD, taskId, finishWithGold: true });
      }
      const toggle = () => bot.run('build.toggle');
      await onArrival(bot, toggle, toggle);
    },
  },
  {
    press: 'scouts',
    // On the page before, the pointer was left where this button comes.
    button: 'form:has([value="2"]:checked) #confirmSendTroops',
    async play(onArrival) {
      await using road = await startScouting();
      const { bot } = road;
      const { inspectionMode } = bot.backEnd.foundation;
      // Scouting is ordered by a command and has no toggle here, so inspection mode is what stops
      // it.
      await onArrival(
        bot,
        () => scoutHillfort(bot),
        () => inspectionMode.activate({ reason: 'operator-request' }),
      );
    },
  },
  {
    press: 'a delivery',
    button: SEND,
    async play(onArrival) {
      await using bot = await startMarket(STARVING);
      await onArrival(
        bot,
        () => bot.setMarket(DELIVERIES),
        () => bot.setMarket({ enabled: false }),
      );
    },
  },
  {
    press: 'an offer',
    button: CREATE,
    async play(onArrival) {
      await using bot = await startMarket();
      await onArrival(
        bot,
        () => bot.setMarket(OFFERS),
        () => bot.setMarket({ enabled: false }),
      );
    },
  },
];

test.each(PRESSES)('switched off while the pointer is on its way: no press for $press', async ({ button, play }) => {
  // The last piece of the selector is what to look for among the pressed elements:
  // "button.gold.use" gives "use", and the long selector for scouts gives "confirmSendTroops".
  const pressed = (bot: Bot) =>
    bot.presses().filter(({ element }) => element.includes(button.split(/[ .#]/).at(-1) ?? ''));
  await play(async (bot, work, switchOff) => {
    await bot.atRest();
    let isOff = false;
    // The page stands still until this callback is done, so the work is fully switched off before
    // the bot can go on to press.
    await actOnArrival(bot, button, async () => {
      await switchOff();
      isOff = true;
    });
    await work();
    // Without this wait, a pointer that never reached the button would pass for a press that was
    // held back.
    await bot.until(() => isOff);
    // The bot is given time to come to rest, so that a press that comes late is still counted.
    await bot.atRest();
    expect(pressed(bot)).toEqual([]);
  });
});
