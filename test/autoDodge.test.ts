/*
 * Plays whole attacks against the bot and judges each dodge by what the simulated world has
 * recorded: raids that set out, presses on Confirm, and losses at the landing, together with the
 * alerts to the owner. `startDodging` hands over a playing bot with the dodge switched on and
 * targets for Oakford and Millbrook. The bot plans a job for an attack it sees, and the tests step
 * in at moments counted back from the job's `dispatchAt`. `until` lets time pass, and `hurryUntil`
 * also skips the dodge's idle wait. A dodge that went well shows as one raid, one Confirm and
 * empty losses.
 */
import { expect, test } from 'vitest';
import type { AutoDodgeMode } from '../src/config/protection.ts';
import { letGo } from '../src/utils/letGo.ts';
import { setMarching } from '../world/createWorld.ts';
import { recall } from '../world/model/movements.ts';
import { type StatePatch, SWITCHES } from '../world/switches.ts';
import { attackOn, MILLBROOK, OAKFORD, REFUGE, STONEHILL, startDodging } from './autoDodge.fixture.ts';
import { openAnotherWorld } from './rig/otherWorld.ts';
import { type Bot, SECOND } from './rig/rig.ts';

/**
 * One attack in a series and how its dodge should end. `states` is laid over the switches of the
 * rally point, and `alert` is a part of the message that the owner should get.
 */
type Wave = {
  recalledAfterSeconds?: number;
  mode?: AutoDodgeMode;
  states?: { countLinks?: 'dead'; confirming?: 'ignored' };
  ends: [status: string, step: string];
  alert?: string;
};

/** Back to the first state of each switch. */
const plain = (states: StatePatch): StatePatch =>
  Object.fromEntries(
    Object.entries(states).map(([family, changed]) => [
      family,
      Object.fromEntries(
        Object.keys(changed).map((name) => [name, Reflect.get(Reflect.get(SWITCHES, family), name)[0]]),
      ),
    ]),
  );

/**
 * The bot's stored list of attacks. The test with the set clock reads the estimated landings from
 * it, next to the dispatch dates of the jobs.
 */
const REGISTRY = 'state/attackDetection/incomingAttacks.json';
/**
 * A single soldier in place of 20,000, so that the village still has troops for the next attack
 * when its own stay at home.
 */
const WEAK = { troops: { t1: 1 } };

test("at a person's pace the soldiers leave in the last minute, while the farm waits", {
  timeout: 240_000,
}, async () => {
  await using bot = await startDodging({
    pace: 1,
    pagePace: 1,
    incoming: [attackOn(OAKFORD, 300)],
    scenario: { farmLists: { 701: null, 702: null, 703: null, 705: null } },
  });
  const { dispatchAt } = await bot.until(() => bot.jobs()[0]);
  // The dodge claims the page for the last 60 s before the dispatch. The farm is switched on
  // shortly before that, so that both want the page at the same time.
  const reservedFrom = dispatchAt - 60 * SECOND;
  await bot.until(() => bot.now() >= reservedFrom - 20 * SECOND);
  await bot.run('farm.toggle');
  expect(await bot.commands.executeCommand('farm.run-now')).toMatchObject({ success: false, reason: 'dodge-reserved' });

  expect(await bot.untilEnded()).toMatchObject({ result: { success: true } });
  const [confirm, ...more] = bot.confirms();
  const inReservedMinute = bot.presses().filter(({ at }) => at >= reservedFrom);
  expect(more).toEqual([]);
  // A press is named by the `tt=` number or the closing `#` of the address it leads to, and
  // otherwise by its element. The list is the whole way through the game, from the village's
  // buildings to Confirm, so a detour or a repeated press in the reserved minute would show.
  expect(inReservedMinute.map(({ element, leadsTo }) => leadsTo.match(/tt=\d+|#$/)?.[0] ?? element)).toEqual([
    ...[expect.stringContaining('buildingView'), expect.any(String), 'tt=1', 'tt=2', '#', '#', 'input'],
    ...['button#ok', 'button#confirmSendTroops'],
  ]);
  expect(inReservedMinute.every(({ trusted }) => trusted)).toBe(true);
  expect(bot.log.join('\n')).toMatch(/FARM.*page reserved for an AutoDodge/);

  await bot.run('farm.toggle');
  const landing = await bot.until(() => bot.changes('attack landed')[0]);
  // Without any Confirm the 0 makes the lead enormous, and the upper bound below fails. That bound
  // is 61 s because the soldiers are set to leave 59 to 60 s before the landing.
  const leadMs = landing.at - (confirm?.at ?? 0);
  expect(leadMs).toBeGreaterThan(10 * SECOND);
  expect(leadMs).toBeLessThan(61 * SECOND);
  expect(bot.raids().map(({ to, troops }) => [to, troops])).toEqual([[REFUGE, { t1: 1120, t3: 6 }]]);
  // The world counts no losses, and the one t11, which isn't part of the raid, is still at home.
  expect([landing.losses, bot.world.state().villages[0]?.troops.t11]).toEqual([{}, 1]);
  expect(await bot.activity('troopsDodged')).toMatchObject([{ villageName: 'Oakford', params: REFUGE }]);
  expect(bot.dodgeAlerts()).toEqual([]);
});

/**
 * `step` merely names the test. `states` holds the switches that make the game fail there, either
 * until the first attempt has ended or for good.
 */
type Trouble = { step: string; fails: 'once' | 'always'; states: StatePatch };

const TROUBLES: Trouble[] = [
  { step: 'the village switch', fails: 'once', states: { frame: { activeVillage: 'unmarked' } } },
  { step: 'the rally point', fails: 'once', states: { building: { page: 'missing' } } },
  { step: 'the form', fails: 'once', states: { rallyPoint: { countLinks: 'dead' } } },
  { step: 'Continue', fails: 'once', states: { rallyPoint: { sending: 'refused' } } },
  { step: 'the confirmation page', fails: 'once', states: { rallyPoint: { confirmedTroops: 'extra' } } },
  { step: 'the form', fails: 'always', states: { rallyPoint: { countLinks: 'dead' } } },
];

test.each(TROUBLES)(
  'when $step fails $fails, the troops leave with one Confirm, or one alert tells why not',
  async ({ fails, states }) => {
    // A look that runs out of time would cost the bot so many times more.
    await using bot = await startDodging({ pagePace: 1, incoming: [attackOn(MILLBROOK, 300)] });
    await bot.until(() => bot.jobs()[0]);
    // The attack is already planned and the bot at rest before the game is spoiled, so the trouble
    // hits the dodge and not the scan that has to find the attack.
    await bot.atRest();
    bot.world.switches.set(states);
    if (fails === 'once') {
      // The first attempt has ended when the job bears a result. Then the game works again, and a
      // new attempt must still get the troops out in time.
      await bot.hurryUntil(() => bot.jobs()[0]?.result);
      bot.world.switches.set(plain(states));
    }
    const { losses } = await bot.hurryUntil(() => bot.changes('attack landed')[0]);
    // Raids, Confirms, alerts and losses in one row. A passing trouble must leave no alert behind,
    // and a lasting one must give a single alert although the bot tries more than once.
    const outcome = [bot.raids().length, bot.confirms().length, bot.dodgeAlerts().length, losses];
    expect(outcome).toEqual(
      fails === 'once' ? [1, 1, 0, {}] : [0, 0, 1, expect.objectContaining({ t1: expect.any(Number) })],
    );
  },
);

type Dodging = Awaited<ReturnType<typeof startDodging>>;

/**
 * `undo` is what takes the dodge away and `redo` what brings it back. A reset clears more than the
 * target, so there all settings are made again.
 */
type ChangeOfMind = { what: string; undo(bot: Dodging): Promise<unknown>; redo(bot: Dodging): Promise<unknown> };

const CHANGES_OF_MIND: ChangeOfMind[] = [
  {
    what: 'removes the target',
    undo: ({ commands }) => commands.setAttackProtectionSettings({ targetsByVillageId: {} }),
    redo: (bot) => bot.setAll(),
  },
  {
    what: 'resets all settings',
    undo: ({ commands }) => commands.resetAttackProtectionSettings(),
    redo: (bot) => bot.setAll(),
  },
  {
    what: 'switches AutoDodge off',
    undo: (bot) => bot.run('autoDodge.toggle'),
    redo: (bot) => bot.run('autoDodge.toggle'),
  },
];

test.each(CHANGES_OF_MIND)('troops get away though the owner $what until 40 s before they leave', async (row) => {
  await using bot = await startDodging({ incoming: [attackOn(MILLBROOK, 300)] });
  const { dispatchAt } = await bot.until(() => bot.jobs()[0]);
  // The dodge is out of force from 110 to 40 s before the dispatch. That spans the moment, 60 s
  // before, at which the page would be reserved, so the job has to be taken up again inside its
  // last minute.
  await bot.hurryUntil(() => bot.now() >= dispatchAt - 110 * SECOND);
  await row.undo(bot);
  await bot.hurryUntil(() => bot.now() >= dispatchAt - 40 * SECOND);
  await row.redo(bot);
  const landing = await bot.hurryUntil(() => bot.changes('attack landed')[0]);
  expect([bot.raids().length, bot.confirms().length, landing.losses]).toEqual([1, 1, {}]);
  // An owner who switches the dodge off knows it and hears nothing. With the target gone while the
  // dodge is on, one alert has to tell him so.
  const aboutTarget = row.what.startsWith('switches') ? [] : [expect.stringContaining('No autoDodge target')];
  expect(bot.dodgeAlerts()).toEqual(aboutTarget);
});

/**
 * `meet` brings the difficulty about and returns when the attack that counts is still to land. The
 * other fields go into `startDodging`.
 */
type Snag = { what: string; leadSeconds?: number; mode?: AutoDodgeMode; meet(bot: Dodging): Promise<unknown> };

const SNAGS: Snag[] = [
  {
    what: 'only a dry run has dodged it, and the mode is live 60 s before the landing',
    leadSeconds: 150,
    mode: 'confirm-dry-run',
    // With a lead of 150 s the dry run is over well before the landing. When the mode turns live
    // with 60 s left, the finished job must not keep the bot from dodging the same attack in
    // earnest.
    async meet(bot) {
      const { attackArrivalAt } = await bot.untilEnded();
      expect(bot.confirms()).toEqual([]);
      await bot.hurryUntil(() => bot.now() >= attackArrivalAt - 60 * SECOND);
      await bot.setAll('live');
    },
  },
  {
    what: 'it has the number of one that was dodged before',
    async meet(bot) {
      const world = bot.world.state();
      // A copy, because the world changes the troops of the village itself when they leave. After
      // the first landing the copy puts the same soldiers back in the village for the second
      // attack.
      const soldiers = { ...world.villages.find(({ id }) => id === MILLBROOK)?.troops };
      const [first] = world.movements;
      await bot.hurryUntil(() => bot.changes('attack landed')[0]);
      Object.assign(world.villages.find(({ id }) => id === MILLBROOK) ?? {}, { troops: soldiers });
      setMarching(world, attackOn(MILLBROOK, 600));
      // The new march is the last in the list and gets the id of the one that has landed. The bot
      // must therefore not take an attack for settled by its number alone.
      Object.assign(world.movements.at(-1) ?? {}, { id: first?.id });
    },
  },
  {
    what: 'the overview shortens the number of soldiers',
    meet: ({ tab }) =>
      tab.addInitScript(() =>
        document.addEventListener('DOMContentLoaded', () => {
          // Counts above zero turn into "1.1k" as soon as a page is loaded, from which the exact
          // number can't be had. Zeros stay as they are.
          for (const cell of document.querySelectorAll('.troop_details[data-did] td.unit')) {
            if (Number(cell.textContent) > 0) cell.textContent = '1.1k';
          }
        }),
      ),
  },
];

test.each(SNAGS)('of an attack the soldiers get away with one Confirm, though $what', async ({ meet, ...setting }) => {
  await using bot = await startDodging({ ...setting, incoming: [attackOn(MILLBROOK, 400)] });
  await bot.until(() => bot.jobs()[0]);
  await meet(bot);
  // `meet` may have let an attack land and a Confirm happen. With one landing before, index 1 is
  // the next one, and the difference counts the Confirms for that attack alone.
  const [landingsBefore, confirmsBefore] = [bot.changes('attack landed').length, bot.confirms().length];
  const { losses } = await bot.hurryUntil(() => bot.changes('attack landed')[landingsBefore]);
  expect([bot.confirms().length - confirmsBefore, losses]).toEqual([1, {}]);
});

// The refuge is half an hour away, so the way there and back takes 2 × 1800 = 3600 s. Soldiers who
// left the full 3600 s ahead would be back about when the attack lands, so the lead must be cut.
test('soldiers who would be home before the attack lands leave later', async () => {
  await using bot = await startDodging({ leadSeconds: 3_600, incoming: [attackOn(OAKFORD, 4_200)] });
  expect(await bot.untilEnded()).toMatchObject({ result: { success: true } });
  const landing = await bot.hurryUntil(() => bot.changes('attack landed')[0]);
  expect([bot.raids().length, bot.confirms().length, landing.losses, bot.dodgeAlerts()]).toEqual([1, 1, {}, []]);
});

// With a lead of 3600 s and a landing in 1200 s, the moment to leave passed 2400 s before the
// attack was seen. No job is made, but the owner has to know.
test('of an attack that is seen too late for any dodge, the owner hears once', async () => {
  await using bot = await startDodging({ leadSeconds: 3_600, incoming: [attackOn(MILLBROOK, 1_200)] });
  await bot.until(() => bot.changes('attack landed')[0]);
  expect(bot.dodgeAlerts()).toEqual([expect.stringContaining('too late')]);
  expect([bot.jobs(), bot.confirms()]).toEqual([[], []]);
});

test('a target that is set only after the attack was seen counts at once', async () => {
  await using bot = await startDodging({ incoming: [attackOn(STONEHILL, 1_200)] });
  await bot.until(() => bot.status().attackDetection.lastScanComplete);
  expect(bot.jobs()).toEqual([]);
  await bot.commands.setAttackProtectionSettings({ targetsByVillageId: { [STONEHILL]: REFUGE } });
  // No time passes between the command and this look, so saving the target must itself plan the
  // dodge, without another scan.
  expect(bot.jobs()).toMatchObject([{ targetVillageDid: `${STONEHILL}`, status: 'scheduled' }]);
});

// Oakford is attacked first although it stands second in the list, and jobs are ordered by
// landing, so index 0 is Oakford. The session is lost between the two dodges, which makes the
// second one log in on its way.
test('two villages attacked half a minute apart both get away, out of another game world and after a login', async () => {
  await using bot = await startDodging({
    leadSeconds: 150,
    incoming: [attackOn(MILLBROOK, 330), attackOn(OAKFORD, 300)],
  });
  await bot.until(() => bot.jobs().length === 2);
  const visitsElsewhere = await openAnotherWorld(bot);
  await bot.untilEnded(0);
  bot.world.switches.set({ login: { session: 'lost' } }, { pages: 1 });
  await bot.untilEnded(1);
  await bot.until(() => bot.changes('attack landed').length === 2);

  expect(bot.raids().map(({ village }) => village)).toEqual([OAKFORD, MILLBROOK]);
  expect(bot.jobs().map(({ status }) => status)).toEqual(Array(2).fill(expect.stringMatching(/^executed/)));
  expect(bot.log.join('\n')).toContain('login attempt 1/2 inside the dodge');
  // The tab stands in another world when the dodge begins. The bot must find its way back without
  // a request to that world.
  expect(visitsElsewhere()).toBe(0);
  expect(bot.dodgeAlerts()).toEqual([]);
});

/**
 * The request goes out in the background, so the game switches to Millbrook while the bot's page
 * still shows what it showed before.
 */
const openMillbrook = ({ tab }: Bot) => tab.evaluate(`fetch('/dorf1.php?newdid=${MILLBROOK}')`);

// 20 s falls inside the reserved minute and 150 s before it. Either way the bot must send from
// Oakford and not trust the village it had opened earlier.
test.each([
  { does: 'opens another village', secondsBefore: 20, onPhone: openMillbrook },
  { does: 'opens another village', secondsBefore: 150, onPhone: openMillbrook },
  {
    does: 'signs out everywhere',
    secondsBefore: 20,
    onPhone: ({ world }: Bot) => world.switches.set({ login: { session: 'lost' } }, { pages: 1 }),
  },
])('all soldiers get away when the owner $does on his phone $secondsBefore s before they leave', async (given) => {
  await using bot = await startDodging({ incoming: [attackOn(OAKFORD, 300)] });
  const { dispatchAt } = await bot.until(() => bot.jobs().find(({ status }) => status === 'scheduled'));
  await bot.hurryUntil(() => bot.now() >= dispatchAt - given.secondsBefore * SECOND);
  await given.onPhone(bot);
  expect(await bot.untilEnded()).toMatchObject({ result: { success: true } });
  expect(bot.raids().map(({ village, troops }) => [village, troops])).toEqual([[OAKFORD, { t1: 1120, t3: 6 }]]);
  expect([bot.confirms().length, bot.dodgeAlerts()]).toEqual([1, []]);
});

// In the first row 500 - 300 leaves 200 s until the dispatch. In the second the pause ends 15 s
// after it, and of the 30 s of lead about 15 are left before the landing, so the dodge must start
// late and not be given up.
test.each([
  { secondsBefore: 500, pausedSeconds: 300, leadSeconds: 60 },
  { secondsBefore: 20, pausedSeconds: 35, leadSeconds: 30 },
])(
  'after the virtual machine was paused for $pausedSeconds s, $secondsBefore s before they leave, troops still leave in time',
  async (row) => {
    const { secondsBefore, pausedSeconds, leadSeconds } = row;
    await using bot = await startDodging({ leadSeconds, incoming: [attackOn(OAKFORD, 900)] });
    const { dispatchAt } = await bot.until(() => bot.jobs()[0]);
    await bot.hurryUntil(() => bot.now() >= dispatchAt - secondsBefore * SECOND);
    // The date has gone on with the world, and the computer was not awake for so long.
    bot.stage.clock.set(pausedSeconds * SECOND);
    const landing = await bot.hurryUntil(() => bot.changes('attack landed')[0]);
    expect([bot.raids().length, bot.confirms().length, landing.losses, bot.dodgeAlerts()]).toEqual([1, 1, {}, []]);
  },
);

test('a planned dodge and its attack move along when the clock is set, and go when their village is lost', async () => {
  await using bot = await startDodging({ incoming: [attackOn(MILLBROOK, 1_800)] });
  // Puts the dispatch of each job and the stored landing of each attack into one list, so that
  // both are checked for the same shift.
  const dates = () => [
    ...bot.jobs().map(({ dispatchAt }) => dispatchAt),
    ...Object.values(bot.files.read<Record<string, { estimatedArrivalAt: number }>>(REGISTRY) ?? {}).map(
      ({ estimatedArrivalAt }) => estimatedArrivalAt,
    ),
  ];
  await bot.until(() => dates().length === 2);
  const before = dates();
  const setByMs = 7_200 * SECOND;
  const setDetection = (attackDetectionEnabled: boolean) =>
    bot.commands.setAttackProtectionSettings({ attackDetectionEnabled });
  // A scan would see at once that the attack lands by the date of before.
  await setDetection(false);
  bot.stage.clock.set(setByMs);
  // `bot.now()` doesn't follow the set date: the attack lands within half an hour, and its date
  // can lie beyond now plus two hours only once it has been moved.
  await bot.until(() => dates().every((at) => at > bot.now() + setByMs));
  // A precision of -2 allows a difference of less than 50 ms, so the dates are shifted and not
  // estimated anew. The -4 further down allows less than 5 s, as a scan reads the landing from the
  // page again.
  expect(dates()).toEqual(before.map((at) => expect.closeTo(at + setByMs, -2)));

  const [dispatchAt] = dates();
  await bot.restart({ stopped: true });
  // By a clock that is put right before the bot starts, nothing was planned.
  bot.stage.clock.set(setByMs);
  await bot.start();
  expect(dates()[0]).toBe(dispatchAt);
  await setDetection(true);
  // What was planned by the wrong one is put right by the first scan.
  await bot.until(() => bot.status().attackDetection.lastScanComplete);
  expect(dates()).toEqual(before.map((at) => expect.closeTo(at, -4)));

  const { villages } = bot.world.state();
  // The village disappears from the world, but the bot learns of it from a page. So a fresh one is
  // opened, with the page held, and the status is read from it before the jobs are looked at.
  villages.splice(
    villages.findIndex(({ id }) => id === MILLBROOK),
    1,
  );
  await bot.withPage(() => bot.tab.goto(`${bot.world.worldUrl}/dorf1.php`));
  await bot.commands.refreshLiveStatus();
  expect(bot.files.read(REGISTRY)).toEqual({});
  expect(bot.jobs()).toMatchObject([{ status: 'cancelled' }]);
});

// The waves land after 480, 600, 720, 840 and 960 s. They are all planned at the start, and the
// 120 s between them leave room to change mode and switches for one without touching the next.
test('nobody leaves for a recalled attack, in a dry mode, or when the game does not go along', async () => {
  const WAVES: Wave[] = [
    { recalledAfterSeconds: 150, ends: ['cancelled', 'cancelled'] },
    { mode: 'prepare-only', ends: ['executed', 'prepared'] },
    { mode: 'confirm-dry-run', ends: ['executed', 'confirmed'] },
    // Tried again until it is too late.
    {
      states: { countLinks: 'dead' },
      ends: [expect.stringMatching('failed|late'), expect.any(String)],
      alert: 'No troops could be filled',
    },
    { states: { confirming: 'ignored' }, ends: ['failed', 'confirmation'], alert: 'the troops are still at home' },
  ];
  await using bot = await startDodging({
    incoming: WAVES.map(({ recalledAfterSeconds }, index) =>
      attackOn(OAKFORD, 480 + 120 * index, { ...WEAK, recalledAfterSeconds }),
    ),
  });
  await bot.until(() => bot.jobs().length === WAVES.length);

  for (const [index, { mode = 'live', states, ends, alert }] of WAVES.entries()) {
    // Or the attack before would still be dodged in the new mode; the first one was recalled.
    await bot.hurryUntil(() => bot.changes('attack landed').length >= index - 1);
    const alertsBefore = bot.dodgeAlerts().length;
    await bot.commands.setAttackProtectionSettings({ autoDodgeMode: mode });
    // The count links work again unless the wave says otherwise, so the dead links of one wave
    // don't reach the next.
    bot.world.switches.set({ rallyPoint: { countLinks: 'work', ...states } });
    const { status, result } = await bot.untilEnded(index);
    expect([status, result?.step]).toEqual(ends);
    if (alert) expect(await bot.until(() => bot.dodgeAlerts()[alertsBefore])).toContain(alert);
  }
  expect(bot.changes('troops recalled')).toHaveLength(1);
  // Two waves get as far as Continue: the one that stops before Confirm as a dry run, and the one
  // whose Confirm the game ignores. Only the latter presses Confirm, which gives the 1 below, and
  // the 2 alerts belong to the two waves in which the game doesn't go along.
  expect(bot.presses().filter(({ element }) => element === 'button#ok')).toHaveLength(2);
  expect([bot.confirms().length, bot.dodgeAlerts().length]).toEqual([1, 2]);
  expect([bot.raids(), await bot.activity('troopsDodged')]).toEqual([[], []]);
});

test('a dodge stops when its attack is gone or the owner calls it off at the last moment, and tells who stayed', async () => {
  await using bot = await startDodging({
    incoming: [240, 340, 440, 540].map((seconds) => attackOn(OAKFORD, seconds, WEAK)),
  });
  await bot.until(() => bot.jobs().length === 4);
  // The page is held while the attack is called back, so the bot can't scan in between, and it
  // takes over with a page that was loaded after the recall.
  await bot.withPage(async () => {
    const world = bot.world.state();
    for (const attack of world.movements.slice(0, 1)) recall(world, attack);
    // Only the resource view counts the attacks, and so proves the rally point's list complete.
    await bot.tab.goto(`${bot.world.worldUrl}/dorf1.php`);
  });
  expect(await bot.untilEnded(0)).toMatchObject({ status: 'cancelled', result: { step: 'attack-not-listed' } });

  // Both changes of mind fall on the press of Continue, after the form is filled and before
  // Confirm, which is the last moment at which the dodge can still be stopped.
  const callOff = [
    {
      changeMind: () => letGo(bot.commands.setAttackProtectionSettings({ autoDodgeMode: 'confirm-dry-run' })),
      // In the new mode it begins once more.
      ends: { status: expect.stringContaining('executed'), result: { step: 'confirmed' } },
    },
    {
      changeMind: () => bot.backEnd.foundation.switches.toggle('autoDodge'),
      ends: { status: 'failed', result: { step: 'disabled' } },
    },
  ];
  for (const [index, { changeMind, ends }] of callOff.entries()) {
    // The first attack was recalled and never lands. So the first round needs no landing and the
    // second needs one, because an earlier return to live would still dodge the attack before.
    await bot.hurryUntil(() => bot.changes('attack landed').length >= index);
    await bot.commands.setAttackProtectionSettings({ autoDodgeMode: 'live' });
    const stopWatching = bot.world.ledger.onEntry((line) => {
      if (line.kind === 'press' && line.element === 'button#ok') changeMind();
    });
    expect(await bot.untilEnded(index + 1)).toMatchObject(ends);
    stopWatching();
  }
  expect(bot.confirms()).toEqual([]);

  await bot.run('autoDodge.toggle');
  // The link that fills in the first unit type is dead, so t1 stays behind and t3 leaves alone.
  // That is what the alert at the end must tell.
  bot.world.switches.set({ rallyPoint: { countLinks: 'firstDead' } });
  const soldiersAtHome = (soldiers: { t1: number; t3: number }) =>
    Object.assign(bot.world.state().villages[0]?.troops ?? {}, soldiers);
  // The village is empty while the dodge gets ready, and the soldiers are back 20 s before the
  // dispatch. The bot has to look again before it decides that there is nobody to send.
  soldiersAtHome({ t1: 0, t3: 0 });
  const { dispatchAt } = await bot.until(() => bot.jobs().find(({ status }) => status === 'executing'));
  await bot.hurryUntil(() => bot.now() >= dispatchAt - 20 * SECOND);
  // The page on which the dodge waits goes on showing nobody.
  soldiersAtHome({ t1: 1120, t3: 6 });
  const safer = { x: -18, y: 1 };
  const setTarget = (target: typeof safer) =>
    bot.commands.setAttackProtectionSettings({ targetsByVillageId: { [OAKFORD]: target } });
  await setTarget({ x: -16, y: 5 });
  // The target changes for the second time when the confirmation page for the earlier one is on
  // its way. The dodge must not confirm that page, and the one raid has to go to the last target.
  const stopWatching = bot.world.ledger.onEntry((line) => {
    if (line.kind === 'press' && line.element === 'button#ok') letGo(setTarget(safer));
  });
  await bot.untilEnded(3);
  stopWatching();
  expect(bot.raids().map(({ to, troops }) => [to, troops])).toEqual([[safer, { t3: 6 }]]);
  expect(await bot.until(() => bot.dodgeAlerts()[1])).toMatch(/some unit types stayed at home.*<code>t1</s);
});

// The bot is broken off at three points: with the job planned, during the wait for the dispatch,
// and right after the troops have left. The stored job must survive the first two without sending
// early.
test('restarts before the dispatch give one dodge, and a kill after Confirm no second one', async () => {
  await using bot = await startDodging({ leadSeconds: 200, incoming: [attackOn(OAKFORD, 420)] });
  const { dispatchAt } = await bot.until(() => bot.jobs()[0]);
  await bot.kill();
  await bot.restart();
  await bot.until(() => bot.jobs()[0]?.status === 'executing');
  await bot.restart({ stopped: true });
  // A start is over only when the restored dodge has given the page back.
  letGo(bot.start());
  await bot.hurryUntil(() => bot.now() >= dispatchAt - 2 * SECOND);
  expect(bot.raids()).toEqual([]);

  // The world has sent the troops, but the bot dies before it can note that down. After the
  // restart it can't know the outcome, so it must report that and not send again.
  await bot.killAt((line) => line.kind === 'change' && line.change === 'troops set out');
  // Soldiers that a second dodge would find.
  Object.assign(bot.world.state().villages[0]?.troops ?? {}, { t1: 10 });
  await bot.restart({ stopped: true });
  // Settings that are saved before the start meet an attack whose dodge the bot has not read yet.
  await bot.commands.setAttackProtectionSettings({ sendBeforeAttackSecondsMin: 59, sendBeforeAttackSecondsMax: 60 });
  await bot.start();
  await bot.until(() => bot.changes('attack landed')[0]);

  expect([bot.raids().length, bot.confirms().length]).toEqual([1, 1]);
  // The new lead of 60 s would put the dispatch about 140 s later than the old 200 s did. The job
  // keeps its old date, so saving didn't plan a second dodge over the one that was cut short.
  expect(bot.jobs()).toMatchObject([{ dispatchAt, status: 'failed' }]);
  expect(bot.dodgeAlerts()).toEqual([expect.stringContaining('AutoDodge outcome unknown')]);
});
