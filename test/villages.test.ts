/*
 * Plays a bot against a simulated game world and checks how the village list, the stored village
 * records and the settings tied to a village follow what the game's page shows. A test starts with
 * beginRun, which returns once the bot is at rest with its first list. It then edits the world's
 * own village array and calls look, which loads the page again and lets live status judge it. The
 * verdict, 'applied' or a reason for disbelief, is read next to the configuration and the stored
 * file, so a change has to be made in the world before the look that should find it.
 */
import { expect, test } from 'vitest';
import type { VillageRecord } from '../src/config/village.ts';
import type { HeroSettings } from '../src/modules/hero/settings/heroSettingsTypes.ts';
import type { StatePatch } from '../world/switches.ts';
import { startBot } from './rig/rig.ts';

const OAKFORD = '20001';
const MILLBROOK = '20002';
const STONEHILL = '20003';
const HOST = 'ts1.practice.travian.com';

/**
 * The hero's arming and the proven tribe are both tied to the host. A new round at the same
 * address would still match them by host alone, which is the case the second test is about.
 */
const ARMED_HERO = { mode: 'live', liveArmedServerKey: HOST };
const PROVEN_GAULS = { version: 1, worlds: { [HOST]: { tribeId: 3, source: 'units', observedAt: null } } };

/** What a page may show for a moment, by the reason why its village list is not believed. */
const DOUBTFUL: Readonly<Record<string, StatePatch['frame']>> = {
  'sitter-session': { account: 'sitter' },
  'own-account-not-proven': { villageData: 'missing' },
  'sidebar-empty': { villageList: 'late' },
  'active-marker-missing': { activeVillage: 'unmarked' },
  'village-count-mismatch': { villageCounter: 'wrong' },
};

/** A run of the bot that has its first village list. */
async function beginRun(switches: StatePatch = {}, files: Record<string, object> = {}) {
  const bot = await startBot({ scenario: { switches }, files });
  await bot.atRest();
  const { world } = bot;
  const { config, inspectionMode } = bot.backEnd.foundation;
  // This is the world's own array, not a copy, so what a test does to it shows on the next page.
  // It has to be edited in place, since a new array would leave the world with the old one.
  const { villages } = world.state();
  return {
    bot,
    config,
    inspectionMode,
    villages,
    // Reads the file anew on each call, so a test compares what is stored at that moment. No file
    // counts as no villages.
    stored: () => bot.files.read<VillageRecord[]>('state/villages/WORLD/villages.json') ?? [],
    // Ids are numbers in the world and strings in the constants, hence the conversion. The village
    // has to be in the list: for an absent id findIndex gives -1, and splice would take the last
    // village.
    lose: (id: string) =>
      villages.splice(
        villages.findIndex((village) => String(village.id) === id),
        1,
      ),
    /** The next look of live status at the page, and what it made of the village list. */
    async look() {
      // The page is loaded first, because the refresh below judges the page as it stands and would
      // otherwise see the world from before the change.
      await bot.withPage(() => bot.tab.goto(`${world.worldUrl}/dorf1.php`), { priority: 'BACKGROUND' });
      const { villageList: outcome } = await bot.commands.refreshLiveStatus();
      return outcome?.applied ? 'applied' : outcome?.reason;
    },
    [Symbol.asyncDispose]: bot[Symbol.asyncDispose],
  };
}

const namesOf = (villages: readonly VillageRecord[]) => villages.map(({ name }) => name);

test('the village list follows the game: founded, renamed, lost, even the capital', async () => {
  await using run = await beginRun();
  const { bot, config, villages, stored, look, lose } = run;
  expect(bot.log).toContainEqual(expect.stringContaining('In the sidebar: Oakford, Millbrook, Stonehill.'));
  expect(config.villages).toMatchObject([
    { id: OAKFORD, name: 'Oakford', isCapital: true, enabled: true },
    { id: MILLBROOK, name: 'Millbrook', isCapital: false },
    { id: STONEHILL, name: 'Stonehill', isCapital: false },
  ]);
  // Two villages get settings so that the later steps can tell keeping from losing. Millbrook is
  // renamed and keeps its level 14 and its market entry, while Stonehill is lost and its market
  // entry goes with it.
  await bot.commands.updateVillageMilitarySettings(MILLBROOK, { maxFieldLevel: 14 });
  await bot.commands.setMarketSettings({ villages: { [MILLBROOK]: { give: false }, [STONEHILL]: { give: false } } });

  const [oakford, millbrook] = villages;
  if (!oakford || !millbrook) throw new Error('The world has no villages');
  // A deep clone shares no nested object with Oakford, so later changes to one leave the other
  // alone. The number 20004 comes out as the string '20004' in the configuration.
  villages.push({ ...structuredClone(oakford), id: 20_004, name: 'Ferndale', x: 31, y: -7, capital: false });
  millbrook.name = 'Ashford';
  expect(await look()).toBe('applied');
  expect(config.villages).toHaveLength(4);
  // The record is matched by id: 20002 keeps its place and its level 14 under the new name
  // Ashford.
  expect(config.villages[1]).toMatchObject({ id: MILLBROOK, name: 'Ashford', maxFieldLevel: 14 });
  expect(config.villages[3]).toMatchObject({ id: '20004', name: 'Ferndale', x: 31, y: -7, isCapital: false });
  expect(namesOf(stored())).toEqual(['Oakford', 'Ashford', 'Stonehill', 'Ferndale']);

  lose(STONEHILL);
  expect(await look()).toBe('applied');
  expect(namesOf(config.villages)).toEqual(['Oakford', 'Ashford', 'Ferndale']);
  expect(namesOf(stored())).toEqual(['Oakford', 'Ashford', 'Ferndale']);
  expect(stored()[1]?.maxFieldLevel).toBe(14);
  expect(Object.keys((await bot.commands.getMarketSettings()).settings.villages)).toEqual([MILLBROOK]);

  lose(OAKFORD);
  millbrook.capital = true;
  expect(await look()).toBe('applied');
  // The look can return before the new capital is known, so the flag is waited for before the list
  // is compared.
  await bot.until(() => config.villages.some(({ isCapital }) => isCapital));
  expect(config.villages).toMatchObject([{ name: 'Ashford', isCapital: true }, { name: 'Ferndale' }]);
});

test('a new round at the old address finds the hero disarmed and the account’s tribe open; a lost village does not', async () => {
  await using run = await beginRun({}, { 'config/hero.json': ARMED_HERO, 'config/accountTribes.json': PROVEN_GAULS });
  const { bot, villages, look, lose } = run;
  const known = () => [
    bot.files.read<HeroSettings>('config/hero.json')?.mode,
    bot.files.read<typeof PROVEN_GAULS>('config/accountTribes.json')?.worlds[HOST]?.tribeId,
  ];
  const [oakford] = villages;
  if (!oakford) throw new Error('The world has no villages');
  // The world now says tribe 1 while the file says 3, so the number read back tells whether the
  // stored tribe was kept or found out again.
  bot.world.state().player.tribe = 1;
  lose(MILLBROOK);
  await look();
  expect(known()).toEqual(['live', 3]);

  // One splice swaps the whole list for a single village with an id not seen before. Above, two of
  // the three known villages were still there, and that is the difference between a loss and a new
  // round.
  villages.splice(0, villages.length, { ...oakford, id: 24_001, name: 'Newhome' });
  await look();
  await look();
  expect(known()).toEqual(['dry-run', 1]);
});

test('a doubtful look costs no village and no setting', async () => {
  await using run = await beginRun();
  const { bot, config, stored, look, lose } = run;
  // The clone freezes both lists as they are now. Without it a change the bot makes to its own
  // list could show up in the expected value too, and the comparison would prove nothing.
  const before = structuredClone({ listed: config.villages, stored: stored() });
  // Millbrook really is gone during the whole loop, so a doubtful page that was believed after all
  // could cost its record.
  lose(MILLBROOK);
  for (const [reason, frame] of Object.entries(DOUBTFUL)) {
    // The frame lasts for one page, so each look meets one doubtful page and the look after the
    // loop meets a plain one and is applied.
    bot.world.switches.set({ frame }, { pages: 1 });
    expect(await look()).toBe(reason);
    expect({ listed: config.villages, stored: stored() }).toEqual(before);
  }
  expect(await look()).toBe('applied');
  expect(namesOf(stored())).toEqual(['Oakford', 'Stonehill']);
});

test('a run that begins in a sitter’s login plays no village of the other account', async () => {
  // Here the sitter's frame has no page limit, so the second look below meets it as well.
  await using run = await beginRun({ frame: { account: 'sitter' } });
  expect(run.bot.log).toContainEqual(expect.stringContaining('not used for the village list (sitter-session)'));
  expect(run.config.villages).toEqual([]);
  expect(await run.look()).toBe('sitter-session');
  expect(run.config.villages).toEqual([]);
});

test('while the owner only inspects, a lost village is hidden and keeps its settings until he is done', async () => {
  await using run = await beginRun();
  const { config, inspectionMode, stored, look, lose } = run;
  inspectionMode.activate({ reason: 'operator-request' });
  lose(MILLBROOK);
  await look();
  // Millbrook was second of three and now stands last, disabled, while the stored file still has
  // its three records.
  expect(config.villages.at(-1)).toMatchObject({ id: MILLBROOK, enabled: false, availableInSidebar: false });
  expect(stored()).toHaveLength(3);
  inspectionMode.deactivate();
  await look();
  // It takes the look after the inspection has ended to drop the village, and then both lists go
  // from three to two.
  expect(config.villages).toHaveLength(2);
  expect(stored()).toHaveLength(2);
});
