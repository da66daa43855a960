/*
 * Checks the value and tooltip lines of header readings against a preview scene. Each case copies
 * the live status of the scene, may change one part of it, and reads a single stat. The tooltip is
 * compared by its keys in order, so a line added or moved in `liveStats.ts` shows up here.
 */
import { expect, test } from 'vitest';
import type { LiveStatus } from '../../../src/control/status/liveStatus.ts';
import { SCENES } from '../../preview/scenes.ts';
import { getLiveStatusHeaderDescriptors, type LiveStatKey } from './liveStats.ts';

/**
 * The scene gets a fixed time, so its data doesn't depend on the day of the run.
 */
const SCENE = SCENES.one({ now: Date.parse('2026-12-26T13:42:00Z') });
const SEEN = SCENE.status.liveStatus;
/**
 * The village the scene is read for; the changes below look up its entry under this id.
 */
const ID = '20418';

/**
 * `about` leaves out the prefix `shell.`, which the assertion puts back. `change` alters the copy
 * in place.
 */
type Case = { why: string; key: LiveStatKey; shows: unknown; about: string[]; change?: (status: LiveStatus) => void };

test.each<Case>([
  { why: 'an amount', key: 'gold', shows: '312', about: ['stat.observedAt'] },
  {
    why: 'an amount of long ago',
    key: 'silver',
    shows: '1 204',
    about: ['stat.observedAt', 'stat.staleNote'],
    // A stale amount keeps its value and gains a note after the time.
    change: ({ account }) => Object.assign(account.silver, { stale: true }),
  },
  {
    why: 'the stock of the selected village',
    key: 'crop',
    shows: '16 000',
    about: ['resources.granaryCapacity', 'resources.production', 'stat.observedAt'],
  },
  {
    why: 'another village’s stock is never shown',
    key: 'wood',
    shows: null,
    about: ['stat.unavailable'],
    // The entry stays under the selected id but says it belongs to village 13, so it must not be
    // taken for the selected one.
    change: ({ villages }) => Object.assign(villages[ID] ?? {}, { villageId: '13' }),
  },
  { why: 'a known tribe', key: 'tribe', shows: { key: 'shell.tribe.3' }, about: ['stat.observedAt'] },
  {
    why: 'a tribe without a name',
    key: 'tribe',
    shows: '#5',
    about: ['stat.observedAt'],
    // Id 5 has no entry in the table of tribe names, so the number itself is shown.
    change: ({ account }) => Object.assign(account.tribe, { value: { id: 5, name: null } }),
  },
  {
    why: 'no proof of Plus is no proof of its absence',
    key: 'plus',
    shows: null,
    about: ['stat.unavailable', 'account.plusUnproven'],
    // The overview is null in these cases, so nothing else can prove Plus.
    change: ({ account }) => Object.assign(account.plusActive, { value: null }),
  },
  {
    why: 'no break is planned yet',
    key: 'timeLeft',
    shows: null,
    about: ['stat.unavailable', 'session.timeLeftUnknown'],
    change: ({ session }) => Object.assign(session, { timeLeft: null }),
  },
  {
    why: 'breaks are off',
    key: 'timeLeft',
    shows: null,
    about: ['stat.unavailable', 'session.breaksDisabled'],
    // The same missing time as in the case before, but with breaks switched off the tooltip gives
    // another reason.
    change: ({ session }) => Object.assign(session, { timeLeft: null, longBreakEnabled: false }),
  },
])('$why', ({ key, shows, about, change }) => {
  // A deep copy, because the changes reach into nested objects and would otherwise carry over to
  // later cases.
  const liveStatus = structuredClone(SEEN);
  if (liveStatus) change?.(liveStatus);
  const stat = getLiveStatusHeaderDescriptors({ liveStatus, villageId: ID, overview: null })[key];
  expect(stat.value).toEqual(shows);
  expect(stat.about.map((line) => line.key)).toEqual(about.map((name) => `shell.${name}`));
});

// The live value is removed, which leaves the account overview as the single proof. The result is
// not stale.
test('statistics that open only with Plus prove it where the game page does not', () => {
  const liveStatus = structuredClone(SEEN);
  Object.assign(liveStatus?.account.plusActive ?? {}, { value: null });
  const { plus } = getLiveStatusHeaderDescriptors({ liveStatus, villageId: ID, overview: SCENE.accountOverview });
  expect(plus).toMatchObject({ value: { key: 'shell.account.plusActive' }, isStale: false });
});

test('crop is kept in the granary, everything else in the warehouse', () => {
  const liveStatus = structuredClone(SEEN);
  // Two different capacities, so a mix-up of granary and warehouse would show.
  Object.assign(liveStatus?.villages[ID]?.capacity ?? {}, { granary: 1_700, warehouse: 2_300 });
  const { crop, clay } = getLiveStatusHeaderDescriptors({ liveStatus, villageId: ID, overview: null });
  // The capacity is the first tooltip line of a resource, before production and time.
  expect([crop, clay].map(({ about }) => about[0]?.values?.value)).toEqual(['1 700', '2 300']);
});

// Covers each reading at once: null values, and none of them marked stale.
test('without a live status nothing is known', () => {
  const stats = getLiveStatusHeaderDescriptors({ liveStatus: null, villageId: null, overview: null });
  expect(Object.values(stats).every(({ value, isStale }) => value === null && !isStale)).toBe(true);
});
