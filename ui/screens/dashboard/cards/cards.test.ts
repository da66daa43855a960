/*
 * Pins down what the dashboard cards say, by changing one section of a fixed moment at a time. The
 * first table checks state and timer of a module's card, the second checks single values by the id
 * of the element that shows them. Both send their changes through momentWith and projectCards, so
 * a row tests the projection from status to text without any page. The expected texts are the
 * translated words, so rewording a translation breaks rows here.
 */
import { expect, test } from 'vitest';
import type { StatusSnapshot } from '../../../../src/control/status/statusSnapshot.ts';
import type { ModuleKey } from '../modules.ts';
import { iso, MINUTE, momentWith, NOW, sectionWith, UNWATCHED } from '../moment.fixture.ts';
import { projectCards } from './cards.ts';

/**
 * Replaces the whole bot section. Rows that also need another change spread both objects into one,
 * which works because they touch different sections.
 */
const STOPPED = { bot: { state: 'stopped', lastError: null } } as const;

// The timer column tells four cases apart. A figure is counted from NOW: a wake at NOW + MINUTE
// reads 00:01:00, and iso(60) reads 01:00:00. "N.A." stands where a time is not known, as for a
// stopped bot's next build or an arrival at iso(-1), which is already past. "—" stands where none
// is to be expected, as for a farm that is off or a dead hero. Null is a card with no timer at
// all, as for autoDodge. The hero keeps 00:08:30 with the bot stopped, because his journey goes on
// without it.
test.each<{ module: ModuleKey; changes: Partial<StatusSnapshot>; state: string; timer: string | null; why: string }>([
  { module: 'farm', changes: {}, state: 'waiting', timer: '00:24:10', why: 'counts to its run' },
  {
    module: 'farm',
    changes: sectionWith('farm', { nextRunAt: NOW }),
    state: 'waiting',
    timer: 'now',
    why: 'is due',
  },
  {
    module: 'farm',
    changes: sectionWith('farm', { enabled: false }),
    state: 'switched off',
    timer: '—',
    why: 'is off',
  },
  { module: 'farm', changes: STOPPED, state: 'idle', timer: 'N.A.', why: 'the bot is stopped' },
  { module: 'build', changes: STOPPED, state: 'bot stopped', timer: 'N.A.', why: 'the bot is stopped' },
  { module: 'hero', changes: STOPPED, state: 'bot stopped', timer: '00:08:30', why: 'comes home without the bot' },
  {
    module: 'build',
    changes: sectionWith('build', { nextWake: null }),
    state: 'active',
    timer: 'N.A.',
    why: 'has no time yet',
  },
  { module: 'hero', changes: {}, state: 'active', timer: '00:08:30', why: 'counts to his arrival' },
  { module: 'hero', changes: sectionWith('hero', { status: 'dead' }), state: 'dead', timer: '—', why: 'is dead' },
  {
    module: 'hero',
    changes: sectionWith('hero', { status: 'home', pauseReason: 'long-break', resumeAt: iso(60) }),
    state: 'active',
    timer: '01:00:00',
    why: 'is on a break',
  },
  {
    module: 'hero',
    changes: sectionWith('hero', { away: { targetX: 1, targetY: 2, sentAt: null, arrivalAt: iso(-1) } }),
    state: 'active',
    timer: 'N.A.',
    why: 'should have arrived',
  },
  {
    module: 'market',
    changes: sectionWith('market', { enabled: true, state: 'not-allowed' }),
    state: 'not allowed now',
    timer: 'N.A.',
    why: 'may not run',
  },
  {
    module: 'market',
    changes: sectionWith('market', {
      enabled: true,
      state: 'running',
      nextWake: { at: NOW + MINUTE, reason: 'check', villageId: null, villageName: null },
    }),
    state: 'Working now',
    timer: '00:01:00',
    why: 'runs a cycle',
  },
  { module: 'attackDetection', changes: {}, state: 'Alert', timer: '00:01:12', why: 'a village is attacked' },
  {
    module: 'attackDetection',
    changes: sectionWith('attackGroups', { villages: [] }),
    state: 'Active',
    timer: '00:01:12',
    why: 'nobody attacks',
  },
  { module: 'attackDetection', changes: STOPPED, state: 'Alert', timer: 'N.A.', why: 'looks for nothing any more' },
  {
    module: 'attackDetection',
    changes: { ...STOPPED, ...sectionWith('attackGroups', { villages: [] }) },
    state: 'Bot stopped',
    timer: 'N.A.',
    why: 'would see no attack',
  },
  { module: 'autoDodge', changes: {}, state: 'Scheduled', timer: null, why: 'troops will leave' },
  { module: 'autoDodge', changes: STOPPED, state: 'Bot stopped', timer: null, why: 'sends nobody away' },
  {
    module: 'autoDodge',
    changes: UNWATCHED,
    state: 'Active',
    timer: null,
    why: 'is on, though it will hear of no attack',
  },
  {
    module: 'autoDodge',
    changes: sectionWith('attackDetection', { enabled: false }),
    state: 'Scheduled',
    timer: null,
    why: 'knows of an attack already',
  },
])('$module: $state, $timer when it $why', ({ module, changes, state, timer }) => {
  // All cards are projected for each row, so a change that makes another module's projection throw
  // fails the row as well.
  const card = projectCards(momentWith(changes))[module];
  expect(card.state.text).toBe(state);
  // An absent timer becomes null here, so a null in the table demands that the card has no timer,
  // not that its text is empty.
  expect(card.timer?.text ?? null).toBe(timer);
});

// Rows without changes read the unchanged moment, so their figures have to agree with each other:
// 5 live and 1 dry-run village make the 6 that train, out of 8. The rows for dashBuildNextReason
// take one element through its cases: the reason while on, "—" while the module is off and "N.A."
// while the bot is stopped.
test.each<{ id: string; changes?: Partial<StatusSnapshot>; text: string; why: string }>([
  { id: 'dashFarmListCount', text: '6', why: 'from the loaded settings' },
  { id: 'dashBuildNextReason', text: 'planned visit', why: 'why it wakes' },
  { id: 'dashBuildNextReason', changes: sectionWith('build', { enabled: false }), text: '—', why: 'nothing while off' },
  { id: 'dashBuildNextReason', changes: STOPPED, text: 'N.A.', why: 'nobody knows while the bot is stopped' },
  { id: 'dashMilitaryMode', text: 'live: 5 · dry-run: 1', why: 'since each village has its own' },
  { id: 'dashHeroMode', text: 'Dry-run', why: 'so he only practises' },
  { id: 'dashMilitaryVillages', text: '6 of 8', why: 'villages that train' },
  { id: 'dashMilitaryNextReason', text: 'Stable, Ravenstead', why: 'building and village' },
  { id: 'dashHeroStatus', text: 'on the way to (-31|62)', why: 'while he travels' },
  {
    id: 'dashHeroStatus',
    changes: sectionWith('hero', { away: { targetX: 1, targetY: 2, sentAt: null, arrivalAt: iso(-1) } }),
    text: 'on the way',
    why: 'once he has arrived',
  },
  { id: 'dashHeroHealth', text: '86 % · 12 min ago', why: 'with its age' },
  { id: 'dashHeroLastRaid', changes: sectionWith('hero', { lastSend: null }), text: '—', why: 'none yet' },
  { id: 'dashAttackDetectionAttackedVillages', text: '1', why: 'while attacks are on their way' },
  {
    id: 'dashAttackDetectionAttackedVillages',
    changes: sectionWith('attackGroups', { villages: [] }),
    text: '0',
    why: 'once they have landed, though nobody has scanned since',
  },
  { id: 'dashNpcUsage', text: '6 / 15', why: 'of the daily limit' },
])('$id: $text, $why', ({ id, changes = {}, text }) => {
  // Merges the values of all cards into one record, so a row needs no module name. This relies on
  // ids being unique across cards: for a shared id the later card would win and hide the earlier
  // one.
  const values = Object.assign({}, ...Object.values(projectCards(momentWith(changes))).map((card) => card.values));
  // An id that no card supplies gives undefined, so the row ends in a TypeError instead of a text
  // mismatch.
  expect(values[id].text).toBe(text);
});
