/*
 * Plays the hero's part of the bot against a simulated game world and checks what he sends, what
 * he refuses and what he remembers. Each test gets its own bot from startHero, waits for a state
 * with until or lets game time go by with pass, and is disposed of at the end of its scope by
 * "await using". A raid runs through fixed stages: a decision, a simulator verdict, an approval
 * kept as pendingSend, and the send noted in lastSend. The tests step in between these stages and
 * then compare the bot's saved state with what the world recorded.
 */
import { describe, expect, test } from 'vitest';
import type { HeroSettings } from '../src/modules/hero/settings/heroSettingsTypes.ts';
import { setMarching } from '../world/createWorld.ts';
import { hurtHero } from '../world/model/heroLife.ts';
import { attackOn, OAKFORD, REFUGE } from './autoDodge.fixture.ts';
import { BEST, HOME_NAME, SECOND_BEST, startHero, TOO_COSTLY } from './hero.fixture.ts';
import { HOUR, MINUTE, SECOND } from './rig/rig.ts';

/**
 * Replaces the radius of 6 fields that startHero saves by default.
 */
const NEARBY = { radiusFields: 4 };
const ONLY_ADVENTURES = { oases: { enabled: false }, adventures: { enabled: true } };
const isConfirm = (element: string) => element.includes('confirmSendTroops');

describe('raids', () => {
  // He starts switched off because this test works the switch, the name check and the arming
  // through the screen, as a user would.
  test('are only recorded until he is armed; then he takes the best free oasis, the next, and no other', async () => {
    await using bot = await startHero({ scenario: { tiles: { '-7|7': { animals: { t5: 40 } } } }, isOn: false });
    const screen = await bot.screen('hero');
    const shown = (name: string) => expect.poll(() => screen.locator(`#hero${name}`).innerText());
    await screen.locator('#heroPageToggle').click();
    await shown('PageToggleState').toBe('ON');
    await bot.until(() => bot.stored()?.lastDecision?.stage === 'simulated');
    // Time for a wrong send to show. The list below must hold exactly one run, so he also does not
    // repeat the dry run meanwhile.
    await bot.pass(10 * MINUTE);
    expect((await bot.commands.getHeroOverview()).decision.lastRuns).toMatchObject({
      runs: [{ outcome: 'dry-run', verdict: 'would-send', x: -11, y: 10, predicted: { source: 'game' } }],
    });
    await screen.locator('.nav-item[data-view="hero"]').click();
    await shown('CardLastRun').toContain(`dry run · (${BEST}) · would send`);
    // Upper and lower case count in the confirmation, while the spaces around the name further
    // down are accepted.
    await screen.getByLabel(`type the hero's home village name: ${HOME_NAME}`).fill(HOME_NAME.toLowerCase());
    await screen.getByRole('button', { name: 'Go live' }).click();
    await shown('LiveFeedback').toBe("The typed name does not match the hero's home village.");
    expect(bot.raids()).toEqual([]);

    await screen.locator('#heroLiveConfirm').fill(` ${HOME_NAME} `);
    await screen.getByRole('button', { name: 'Go live' }).click();
    await shown('LiveFeedback').toBe('Live sending is armed on this device.');
    await shown('Mode').toBe('Live');
    await screen.close();
    await bot.untilApproved();
    const oasis = bot.world.state().tiles.find(({ x, y }) => `${x}|${y}` === BEST);
    // The herd changes after the approval, so the verdict no longer fits what is there and has to
    // be fetched anew before the send.
    Object.assign(oasis ?? {}, { animals: { t5: 11, t7: 9 } });
    await bot.until(() => bot.raids().length === 1);
    // One pass each for the dry run, for the approval and for the check against the changed herd.
    // The last run must hold the new numbers, 11 and 9.
    expect(bot.simulated()).toEqual([`${BEST} pass`, `${BEST} pass`, `${BEST} pass`]);
    expect(bot.stored()?.simulatorRuns?.at(-1)?.animals).toEqual({ u35: 11, u37: 9 });
    await bot.until(() => bot.status().hero.lastSend?.verified);
    expect(bot.status().hero).toMatchObject({ status: 'away', away: { targetX: -11, targetY: 10 } });

    await bot.until(() => bot.simulated().includes(`${TOO_COSTLY} reject`));
    // lastSend also records a send that was given up: -16|5 appears there, but is missing from the
    // raids because it is on the farm list.
    await bot.until(() => bot.stored()?.lastSend?.x === -16);
    expect(bot.raids()).toEqual([BEST, SECOND_BEST]);
    expect(await bot.activity('oasisSent')).toHaveLength(2);
    expect((await bot.commands.getHeroOverview()).oases).toMatchObject({
      oases: expect.arrayContaining([expect.objectContaining({ x: -16, y: 5, reasons: ['farm-list'] })]),
    });
  });

  // Stronger animals exist only in the world, so a decision made by the bot's own model alone
  // would still pick the best oasis.
  test('go by the game’s simulator, not by the model: animals that defend twice, then four times as well', async () => {
    await using bot = await startHero({ scenario: { animalsDefence: 2 }, settings: NEARBY });
    await bot.arm();
    await bot.until(() => bot.changes('raid fought').length === 1);
    // Runs for the oasis that is too costly are left out, so the comparison does not depend on
    // whether or when it was tried.
    expect(bot.simulated().filter((run) => !run.startsWith(TOO_COSTLY))).toEqual([
      `${BEST} reject`,
      `${SECOND_BEST} pass`,
    ]);
    expect(bot.changes('raid fought')).toMatchObject([{ wins: true, heroHealth: { before: 100, after: 83 } }]);

    Object.assign(bot.world.state(), { animalsDefence: 4 });
    // Without this, the oasis he has just raided would be skipped for being recent, not for its
    // stronger animals.
    await bot.save({ skipRecentOwnRaidHours: 0 });
    const runsBefore = bot.simulated().length;
    // A new run must have happened and its preparation must be over; only then does the unchanged
    // list of raids show a refusal.
    await bot.until(() => bot.simulated().length > runsBefore && !bot.stored()?.preSend);
    await bot.pass(15 * MINUTE);
    expect(bot.raids()).toEqual([SECOND_BEST]);
  });

  test('are not sent when anything is disarmed after the approval, nor with a dead hero', async () => {
    await using bot = await startHero({ settings: { ...NEARBY, decisionIntervalMinutes: [15, 15] } });
    const { inspectionMode } = bot.backEnd.foundation;
    const armFor = (liveArmedServerKey: string) =>
      bot.files.write('config/hero.json', { ...bot.files.read<HeroSettings>('config/hero.json'), liveArmedServerKey });
    // Each entry is applied between approval and send, with the trace it must leave in lastSend.
    // The second writes the settings file directly to arm him for another server.
    const obstacles: [set: () => unknown, lastSend: object][] = [
      [() => bot.commands.setHeroMode({ mode: 'dry-run' }), { blockers: ['HERO_LIVE_MODE_OFF'] }],
      [() => armFor('ts2.practice.travian.com'), { blockers: ['HERO_LIVE_OTHER_SERVER'] }],
      [() => bot.save({ maxSendsPerDay: 0 }), { blockers: ['HERO_DAILY_CAP'] }],
      [() => inspectionMode.activate({ reason: 'operator-request' }), { code: 'HERO_SEND_EXPIRED' }],
    ];
    for (const [set, lastSend] of obstacles) {
      // Every round has to restore the cap and arm him again, because the obstacle before it has
      // taken one of them away.
      await bot.save({ maxSendsPerDay: 6 });
      await bot.arm();
      await bot.untilApproved();
      await set();
      // Long enough for the approval to run out, which the last obstacle relies on: it holds the
      // send back until HERO_SEND_EXPIRED is the result.
      await bot.pass(11 * MINUTE);
      inspectionMode.deactivate();
      await bot.until(() => !bot.stored()?.pendingSend);
      expect(bot.stored()?.lastSend).toMatchObject(lastSend);
    }

    await bot.save({ maxSendsPerDay: 6 });
    await bot.untilApproved();
    // Turns the oases off at the moment the raid's form is requested, the last stretch before
    // Confirm. The send must look at the settings once more there and not only when it starts.
    const stopWatching = bot.world.ledger.onEntry((line) => {
      if (line.kind === 'request' && line.address.includes('eventType=4')) void bot.save({ oases: { enabled: false } });
    });
    await bot.until(() => !bot.stored()?.pendingSend && !bot.pageHolder());
    stopWatching();
    expect(bot.stored()?.lastSend).toMatchObject({ outcome: 'aborted-before-confirm', reasonCode: 'HERO_OASES_OFF' });
    await bot.save({ oases: { enabled: true } });

    await bot.atRest();
    // Takes all 100 points of his health. He then cannot be read as ready, and the decision must
    // stop at that.
    hurtHero(bot.world.state(), 100);
    await bot.until(() => bot.stored()?.lastDecision?.reasons.includes('HERO_STATUS_UNKNOWN'));
    // Covers the whole test: none of the obstacles, nor the abort at the form, let any troops
    // leave.
    expect(bot.changes('troops set out')).toEqual([]);
  });

  test('reach a herd that has grown, however short the pause between two decisions', async () => {
    // One animal makes the herd too small to be worth a raid, and the two other oases are taken
    // out, so he can only wait for this one.
    await using bot = await startHero({
      scenario: { tiles: { [BEST]: { animals: { t5: 1, t7: 0 } }, [SECOND_BEST]: null, [TOO_COSTLY]: null } },
      settings: { ...NEARBY, decisionIntervalMinutes: [20, 20] },
    });
    await bot.arm();
    await bot.until(() => bot.stored()?.lastDecision?.reasons.includes('OASIS_NONE_ELIGIBLE'));
    const oasis = bot.world.state().tiles.find(({ x, y }) => `${x}|${y}` === BEST);
    // The fixture keeps herds from growing by themselves, so the growth is set here. He finds it
    // only if he reads the tile again instead of keeping his first reading, even with 20 minutes
    // between decisions.
    Object.assign(oasis ?? {}, { animals: { t5: 10, t7: 9 } });
    await bot.until(() => bot.raids().length === 1);
    expect(bot.raids()).toEqual([BEST]);
  });

  test('wait while a dodge is less than 15 minutes away', async () => {
    await using bot = await startHero({ settings: NEARBY });
    await bot.commands.setAttackProtectionSettings({ targetsByVillageId: { [OAKFORD]: REFUGE } });
    await bot.run('autoDodge.toggle');
    await bot.arm();
    await bot.untilApproved();
    // Switched off so that the approved raid cannot leave before the dodge is planned; the
    // approval itself stays in the file.
    await bot.run('hero.toggle');
    // The attack lands in 15 minutes, so by the time he is switched on again the dodge is already
    // closer than that.
    setMarching(bot.world.state(), attackOn(OAKFORD, 15 * 60));
    // A new run begins with a look for attacks.
    await bot.restart();
    await bot.until(() => bot.status().autoDodge.scheduledCount === 1);
    await bot.run('hero.toggle');
    await bot.until(() => bot.stored()?.lastSend);
    expect(bot.stored()?.lastSend?.blockers).toContain('HERO_AUTODODGE_WINDOW');
    expect(bot.raids()).toEqual([]);
  });

  test('count against the day’s cap although the bot died at Confirm', async () => {
    await using bot = await startHero({ settings: { ...NEARBY, maxSendsPerDay: 1 } });
    await bot.arm();
    // Stops the bot just after the world has let the troops go and before it can note the success,
    // the point where a second send would be most likely.
    await bot.killAt((line) => line.kind === 'change' && line.change === 'troops set out');
    await bot.restart({ afterMs: MINUTE });
    await bot.pass(4 * HOUR);
    expect(bot.raids()).toEqual([BEST]);
    // One press of Confirm in all: after the restart the unverified send counts as made and uses
    // up the cap of 1.
    expect(bot.presses().filter(({ element }) => isConfirm(element))).toHaveLength(1);
    expect(bot.status().hero).toMatchObject({ enabled: true, status: 'home', lastSend: { verified: false } });
    const { schedule } = await bot.commands.getHeroOverview();
    expect(schedule.decisionWait).toEqual({ code: 'daily-cap', value: 1, limit: 1 });
  });
});

test('a map that answers with another tile halts all his work until the next run', async () => {
  // Without map data he has to ask for single tiles, and each dialog then describes a different
  // tile from the one pressed.
  await using bot = await startHero({
    scenario: { switches: { map: { data: 'never' }, tileDialog: { tile: 'other' } } },
  });
  const halted = async () => (await bot.commands.getHeroOverview()).oases.halted;
  expect(await bot.until(halted)).toBe('OASIS_GEOMETRY_MISMATCH');
  const { heroRead } = bot.stored() ?? {};
  await bot.pass(2 * HOUR);
  // An unchanged heroRead after two hours shows that even reading the hero has stopped, not just
  // the search for oases.
  expect(bot.stored()?.heroRead).toEqual(heroRead);

  await bot.commands.stopBot();
  // Repairing the map is not enough by itself; the halt ends with the new run started below.
  bot.world.switches.set({ map: { data: 'whole' }, tileDialog: { tile: 'pressed' } });
  await bot.start();
  await bot.until(() => bot.stored()?.heroRead?.attemptedAt !== heroRead?.attemptedAt);
  expect(await halted()).toBeNull();
});

test('a new round at an old address begins with a dry run and an unread map', async () => {
  let round = '7b1e0c52-practice-1';
  await using bot = await startHero({
    settings: NEARBY,
    // The script goes into each page of a newly opened browser and gets the round as an argument,
    // since a function sent to the page cannot see variables of the test. A changed round
    // therefore takes effect with the next browser.
    onBrowserOpen: (context) =>
      context.addInitScript(
        (name) =>
          addEventListener('DOMContentLoaded', () =>
            document.querySelector('.worldCard')?.setAttribute('data-wuid', name),
          ),
        round,
      ),
  });
  await bot.arm();
  await bot.untilApproved();
  await bot.commands.stopBot();
  round = 'next-round';
  await bot.commands.startBot();
  expect(await bot.commands.selectGameWorld(round)).toMatchObject({ success: true });
  await bot.start();
  // The address is the same as before, so only the round's own name can tell the bot to drop the
  // arming and the known oases.
  expect(await bot.commands.getHeroOverview()).toMatchObject({ mode: 'dry-run', oases: { oases: [] } });
});

test('adventures take one press each, never on another row, and go on after a page that could not be left', async () => {
  await using bot = await startHero({ settings: ONLY_ADVENTURES });
  // Counts presses on buttons of the adventure page, so that each adventure can be matched with
  // exactly one press.
  const explores = () => bot.presses().filter(({ element, page }) => /^button/.test(element) && /adventure/.test(page));
  const logged = (text: string) => bot.until(() => bot.log.some((line) => line.includes(text)));
  // The rows shift between reading and pressing. He must give up then, because the button under
  // the pointer may belong to another adventure.
  bot.world.switches.set({ adventures: { rows: 'moving' } });
  await bot.arm();
  await logged('adventure not pressed: hero-explore-row-changed');
  expect(explores()).toEqual([]);

  // The header now leads elsewhere, so leaving the page fails after an adventure. This must
  // neither stop the next one nor repeat the first.
  bot.world.switches.set({ adventures: { rows: 'readable' }, frame: { headerButtons: 'otherAddress' } });
  await logged('adventure leave failed');
  bot.world.switches.set({ frame: { headerButtons: 'plain' } });
  await bot.until(() => bot.adventures().length === 2);
  expect(bot.adventures()).toEqual(['-5|8', '-25|20']);
  expect(explores()).toHaveLength(2);
  // With the oases off he has no reason to open the map, not even as a way out.
  expect(bot.presses().filter(({ leadsTo }) => leadsTo.includes('karte'))).toEqual([]);
});

test('at a person’s pace, with five kinds of troops at home, all fits into its holds', {
  timeout: 600_000,
}, async () => {
  const troops = { t1: 120, t2: 45, t3: 6, t4: 30, t5: 12, t11: 1 };
  // Overrides the fixture's faster page pace, so the durations measured here are those of normal
  // play.
  await using bot = await startHero({
    pace: 1,
    pagePace: 1,
    settings: NEARBY,
    scenario: { villages: { [OAKFORD]: { troops } }, switches: { map: { data: 'never' } } },
  });
  const holds = new Map<number, number>();
  // Each wait goes through this wrapper so that it also samples the page's holder. Holds are keyed
  // by their start, and a later sample of the same hold overwrites the shorter one.
  const until = (goal: () => unknown) =>
    bot.until(
      () => {
        const holder = bot.pageHolder();
        if (holder?.label === 'HERO') holds.set(holder.startedAt, bot.now() - holder.startedAt);
        return goal();
      },
      { patienceMs: 300 * SECOND },
    );

  await until(() => bot.world.ledger.of('request').some(({ address }) => address.startsWith('/map/tile')));
  const askedAt = bot.now();
  // The callback returns the moment it gets the page, so the difference is the wait of an urgent
  // caller while the slow tile search is running. The search must yield within 15 seconds and say
  // so in the log.
  expect((await bot.withPage(bot.now, { priority: 'CRITICAL' })) - askedAt).toBeLessThan(15 * SECOND);
  expect(bot.log.join()).toContain('oasis discovery stopped: OASIS_YIELDED');
  bot.world.switches.set({ map: { data: 'whole' } });

  await bot.arm();
  await until(() => bot.stored()?.lastSend);
  await bot.save(ONLY_ADVENTURES);
  await until(() => bot.adventures().length === 1 && !bot.pageHolder());
  expect(bot.raids()).toEqual([BEST]);
  // The longest hold across search, raid and adventure must stay under 90 seconds.
  expect(Math.max(...holds.values())).toBeLessThan(90 * SECOND);
});
