/*
 * Checks the one-line texts of activity entries and the village name shown with them. The tables
 * go through the real English dictionary rather than a stub, so rewording an English text can fail
 * a row here. One test switches to Ukrainian, and the language is put back after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { setLanguage } from '../i18n/translate.ts';
import { describeActivityText, resolveActivityVillage } from './activityText.ts';
import { formatTimeOfDay } from './format.ts';

// The language is shared by all tests of this module. Resetting it here rather than at the end of
// the Ukrainian test also works when that test fails halfway.
afterEach(() => void setLanguage('en'));

const UNTIL = '2026-12-26T14:05:00.000Z';
/**
 * Made with the formatter that the code under test uses, so the expected break text doesn't depend
 * on the time zone of the machine.
 */
const CLOCK = formatTimeOfDay(Date.parse(UNTIL));

// Several rows pin the fallbacks. The reason "lost-way" has no words and appears as it is, and
// "soon" is no date and stays unformatted. Without params, breakEnded switches to its short text,
// listsSent gets N.A. for its count, and an unknown kind shows its own key. The two troops-stayed
// rows differ only in the dry-run suffix.
test.each<Parameters<typeof describeActivityText>[0] & { text: string }>([
  { module: 'farm', kind: 'listsSent', params: { count: 3 }, text: 'Farm Lists sent: 3' },
  {
    module: 'farm',
    kind: 'listSkippedUnnamed',
    params: { reason: 'resources' },
    text: 'A farm list was skipped: not enough resources',
  },
  {
    module: 'farm',
    kind: 'listSkippedUnnamed',
    params: { reason: 'lost-way' },
    text: 'A farm list was skipped: lost-way',
  },
  {
    module: 'market',
    kind: 'offerCreated',
    params: { giveAmount: 100, give: 'lumber', wantAmount: 90, want: 'crop' },
    text: 'Offer created: 100 wood for 90 crop',
  },
  {
    module: 'system',
    kind: 'moduleBreakStarted',
    params: { breakModule: 'hero', minutes: 20, until: UNTIL },
    text: `Hero break · 20 min by its own schedule (back at ${CLOCK})`,
  },
  {
    module: 'build',
    kind: 'taskWaiting',
    params: { building: 'all', level: 5, reason: 'queueBusy' },
    text: 'All fields level 5 waits: construction queue busy',
  },
  {
    module: 'build',
    kind: 'goldFinishUnproven',
    params: { gold: 2, reason: 'queue-not-finished-in-time' },
    text: 'Gold finish not confirmed (the queue did not show completion in time): 2 gold counted as spent',
  },
  {
    module: 'hero',
    kind: 'oasisSkipped',
    params: { x: 3, y: 4, heroReason: 'HERO_SIM_FORM_NOT_REACHED' },
    text: 'Hero skipped the oasis (3|4): the combat simulator could not be run',
  },
  {
    module: 'hero',
    kind: 'oasisSkipped',
    params: { x: 3, y: 4, heroReason: 'HERO_SEND_FORM_NOT_REACHED' },
    text: 'Hero skipped the oasis (3|4): the form for sending the hero was not as expected',
  },
  {
    module: 'autoDodge',
    kind: 'dodgeFailed',
    params: { reason: 'troops-stayed' },
    text: 'Dodge not completed: the game did not send the troops',
  },
  {
    module: 'autoDodge',
    kind: 'dodgeFailed',
    params: { reason: 'troops-stayed', isDryRun: true },
    text: 'Dodge not completed: the game did not send the troops · dry run',
  },
  { module: 'system', kind: 'breakEnded', params: { next: 'soon' }, text: 'Break over · next break at soon' },
  { module: 'system', kind: 'breakEnded', params: {}, text: 'Break over' },
  { module: 'farm', kind: 'listsSent', params: {}, text: 'Farm Lists sent: N.A.' },
  { module: 'farm', kind: 'unheardOf', params: {}, text: 'activity.farm.unheardOf' },
])('says "$text"', ({ text, ...entry }) => {
  expect(describeActivityText(entry)).toBe(text);
});

test('speaks the language of the page', () => {
  setLanguage('uk');
  // Looks only for the number and for the absence of the English words, so the Ukrainian sentence
  // can be reworded without breaking this test.
  expect(describeActivityText({ module: 'farm', kind: 'listsSent', params: { count: 3 } })).toContain('3');
  expect(describeActivityText({ module: 'farm', kind: 'listsSent', params: { count: 3 } })).not.toContain('Farm Lists');
});

// `why` serves only the title of the test. The first two rows share id 12 to show that the entry's
// own name wins over the account's.
test.each([
  { villageId: '12', villageName: 'Holt', named: 'Holt', why: 'as the entry calls it' },
  { villageId: '12', villageName: null, named: 'Ironmere', why: 'as the account calls it' },
  { villageId: '99', villageName: null, named: null, why: 'a village that is gone' },
  { villageId: null, villageName: null, named: null, why: 'the whole account' },
])('names the village: $why', ({ named, ...entry }) => {
  // The spaces around the account's name are deliberate: the expected "Ironmere" proves that they
  // are trimmed.
  expect(resolveActivityVillage(entry, [{ id: '12', name: ' Ironmere ' }])).toBe(named);
});
