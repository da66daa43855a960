/*
 * Checks the projected hero page and its forms through the English texts that a user would read. A
 * fixed clock and a sample overview built from it feed all cases, and each case overrides just the
 * fields it is about. The expected strings therefore depend on the sample data as well as on the
 * projectors: a change to the sample can break tests whose logic is untouched.
 */
import { describe, expect, test } from 'vitest';
import type { HeroOverview } from '../../../../src/control/hero/heroAnswers.ts';
import type { AdventurePress } from '../../../../src/modules/hero/state/adventureState.ts';
import { heroOverview } from '../../../preview/heroOverview.ts';
import { readAdventureForm, readDecisionForm, refusedFieldMessages } from './forms.ts';
import { type HeroPageSources, projectHeroPage } from './heroPage.ts';
import { formatHeroAge, heroCodesText, timeTo } from './texts.ts';

/**
 * Fixed, so that ages and countdowns come out the same on each run.
 */
const NOW = Date.parse('2026-03-01T12:00:00Z');
const BASE = heroOverview(NOW);
/**
 * Seconds relative to NOW: negative is past, positive is future.
 */
const iso = (seconds: number) => new Date(NOW + seconds * 1000).toISOString();

/**
 * The merge is shallow. A case that changes one field of a section has to spread that section of
 * BASE itself, or the section's other fields are lost.
 */
function project(changes: Partial<HeroOverview> = {}, sources: Partial<HeroPageSources> = {}) {
  const overview = { ...BASE, ...changes };
  return projectHeroPage({ isEnabled: false, overview, refusalReason: null, nowMs: NOW, ...sources });
}

test('ages, countdowns and codes', () => {
  // Both sides of each change of unit: a time 5 minutes ahead is clamped to 0, 60 minutes turn
  // into hours, and days begin at 2880 minutes, so 2879 is still 47 h.
  const ages = [-5, 59, 60, 2879, 2880].map((minutes) => formatHeroAge(iso(-60 * minutes), NOW));
  expect(ages).toEqual(['0 min ago', '59 min ago', '1 h ago', '47 h ago', '2 d ago']);
  // A passed time stays at 0:00, and just one leading zero is dropped, so 600 seconds read 10:00
  // and not 0:00.
  const left = [-1, 5, 65, 600, 3725, 36_000].map((seconds) => timeTo(iso(seconds), NOW));
  expect(left).toEqual(['0:00', '0:05', '1:05', '10:00', '1:02:05', '10:00:00']);
  // The third detail has no limit, which makes its text fall back to words without numbers.
  const details = ['HERO_LOW_HEALTH', 'OASIS_LOW_REWARD', 'OASIS_LOSS_CAP'].map((code, index) => {
    return { code, value: 1, limit: index === 2 ? null : 2, estimate: false, source: 'game' as const };
  });
  // 'no code' fails the pattern for codes and vanishes, while NOBODY_KNOWS passes it but has no
  // text, so the bare code is shown.
  expect(heroCodesText([...details.map(({ code }) => code), 'no code', 'NOBODY_KNOWS'], details)).toBe(
    'health 1 % < minimum 2 %; reward in the game 1 < minimum 2; health loss too high; NOBODY_KNOWS',
  );
});

test('without an overview nothing is claimed and nothing can be armed', () => {
  const shown = project({}, { overview: null });
  // Gathers the values and notes of all panels. After N.A. and empty notes are taken out, the list
  // must match exactly, so a new text that appears without an overview fails here.
  const said = Object.values(shown).flatMap(({ values = {}, notes = {} }) => Object.values({ ...values, ...notes }));
  expect(said.filter((text) => text && text !== 'N.A.')).toEqual([
    'worker not running',
    'Decision (dry run)',
    'No adventure list has been read yet.',
  ]);
  expect(shown.live).toMatchObject({ canArm: false, offersArming: false, isLive: false });
});

// The settings error is set as well, which proves that the notice about the unsupported server
// comes first.
test('a server without the module locks the switch only while it is off', () => {
  const refusalReason = 'shared-operational-state-module-unsupported';
  expect(project({ settingsError: 'torn' }, { refusalReason }).module).toMatchObject({
    armingBlocked: true,
    notes: { Notice: expect.stringContaining('does not support') },
  });
  // The same refusal with the switch on: it must stay usable, so that the module can be switched
  // off.
  expect(project({}, { refusalReason, isEnabled: true }).module.armingBlocked).toBe(false);
});

// The columns are the changes to the live section, canArm, offersArming and the LiveBlocked note.
// A blank home name prevents arming without giving a reason, hence the empty string. Once armed
// for this world the note is null even with a blocker present, and live mode for another world can
// be armed anew.
test.each([
  [{}, true, true, ''],
  [{ homeName: '  ' }, false, true, ''],
  [{ armBlockers: ['HERO_HOME_UNRESOLVED'] }, false, true, 'Live is not available: home village not identified'],
  [
    { armBlockers: ['HERO_HOME_UNRESOLVED', 'HERO_LIVE_OTHER_SERVER'] },
    false,
    true,
    'Live is not available: home village not identified; no game world selected yet',
  ],
  [{ mode: 'live' as const, armBlockers: ['HERO_HOME_UNRESOLVED'] }, false, false, null],
  [{ mode: 'live' as const, otherServer: true }, true, true, expect.stringContaining('another game world')],
])('arming with %o', (live, canArm, offersArming, LiveBlocked) => {
  const shown = project({ live: { ...BASE.live, ...live } }).live;
  expect(shown).toMatchObject({ canArm, offersArming, notes: { LiveBlocked } });
});

// After the changes come the texts for worker, decision and discovery. A pause or a missing next
// cycle gives all three the same words. In the third case discovery is 0.4 seconds overdue, which
// rounds to 0 and reads 'now', while the decision falls back to its wait code with the numbers 3
// and 3.
test.each<[Partial<HeroOverview['schedule']>, string, string, string]>([
  [{ running: false, pauseReason: 'bot-stopped' }, 'bot not running', 'bot not running', 'bot not running'],
  [{ busy: true, nextCycleAt: null }, 'running now', 'running now', 'running now'],
  [
    { nextDecisionAt: null, decisionWait: { code: 'daily-cap', value: 3, limit: 3 }, nextDiscoveryAt: iso(-0.4) },
    'in 30:00',
    'raid limit for today reached (3/3), resets in 7:00:00',
    'now',
  ],
  [
    { nextDecisionAt: null, discoveryWait: null, discoveryAfterDecision: true },
    'in 30:00',
    'not planned',
    'after the hero decision',
  ],
])('the next steps with %o', (schedule, ScheduleWorker, ScheduleDecision, ScheduleDiscovery) => {
  const { values } = project({ schedule: { ...BASE.schedule, ...schedule } }).schedule;
  expect(values).toMatchObject({ ScheduleWorker, ScheduleDecision, ScheduleDiscovery });
});

test('the oases, and why a send did not leave', () => {
  const lastSend = {
    at: iso(-120),
    code: 'HERO_SEND_BLOCKED',
    mapId: 1,
    x: 1,
    y: 1,
    outcome: null,
    reasonCode: null,
    blockers: ['OASIS_FARM_LIST_UNKNOWN'],
  };
  const shown = project({ decision: { ...BASE.decision, decision: { ...BASE.decision.decision, lastSend } } });
  // The cells of a row are joined to compare it as one string. The animals follow the order of
  // their unit keys, not of their names, which is why Elephant stands after Tiger. The third row
  // has unknown animals and no estimates, so those cells say N.A. but the reason remains.
  expect(shown.registry.rows.map(({ text }) => text.join(' ¦ '))).toEqual([
    '(-31|62) ¦ Rat 4, Wild Boar 11 · Σ 15 ¦ 2.2 fields ¦ no ¦ 13 min ago ¦ no skip reason ¦ 8 ¦ 3840',
    '(-27|58) ¦ Bear 14, Tiger 6, Elephant 3 · Σ 23 ¦ 4.1 fields ¦ no ¦ 2 h ago ¦ loss cap: estimate 58 > limit 20 ¦ 58 ¦ 6100',
    '(-35|57) ¦ N.A. · on a farm list, not clicked ¦ 6.4 fields ¦ yes ¦ 2 h ago ¦ on a farm list ¦ N.A. ¦ N.A.',
  ]);
  expect(shown.decision.notes?.DecisionSendBlocked).toBe(
    'The last send did not leave (2 min ago): farm-list membership not proven by the fresh check',
  );
});

// The newer of the press and the task is told. Both are 60 seconds old in the first case, and the
// tie goes to the press; in the second the task is newer. 'two words' is no code and must not
// appear.
test.each([
  [-60, 'Started #41 forest, arrival 1:30 (1 min ago)'],
  [0, 'Skipped: hero is not at home (0 min ago)'],
])('the last adventure, with a task %i s from now', (taskAt, text) => {
  const lastPress: AdventurePress = {
    at: iso(-60),
    outcome: 'started',
    number: 41,
    rowIndex: 0,
    place: 'forest',
    danger: 'normal',
    durationSeconds: 150,
    durationText: '',
    arrivalAt: iso(90),
  };
  const reasons = ['HERO_NOT_HOME', 'two words'];
  const lastTask = { at: iso(taskAt), outcome: 'skipped' as const, code: '', reasons, number: null };
  const shown = project({ adventures: { ...BASE.adventures, lastPress, lastTask } });
  expect(shown.adventures.values?.AdventuresLastOutcome).toBe(text);
});

describe('the forms', () => {
  // Strings as a user may type them: a leading zero, a leading blank and a decimal comma all have
  // to be read as numbers.
  const TYPED = {
    excludeFarmListOases: true,
    avoidAutoDodgeWindows: false,
    radiusFields: '07',
    minWinMargin: ' 1,3',
    skipRecentOwnRaidHours: '0',
    minExpectedRewardResources: '1000000',
    minHealthPercent: '60',
    maxPredictedLossPoints: '20',
    minHealthAfterPercent: '40',
    maxSendsPerDay: '0',
  };
  // The discovery pair sits exactly on both limits, 5 and 720, and the decision pair has equal
  // ends, so either would show up as an extra message if the bounds became strict.
  const read = (changes: object, pair: [string, string] = ['20', '20']) =>
    readDecisionForm(
      { ...TYPED, ...changes },
      { decisionIntervalMinutes: pair, discoveryIntervalMinutes: ['5', '720'] },
      BASE,
    );

  test('send numbers', () => {
    // Checks the converted types too: '07' becomes 7, ' 1,3' becomes 1.3, and '0' stays a valid 0
    // rather than counting as empty.
    expect(read({})).toMatchObject({
      value: { radiusFields: 7, minWinMargin: 1.3, maxSendsPerDay: 0, avoidAutoDodgeWindows: false },
    });
  });

  // Each row breaks one rule: a step finer than 0.1, a whole number written with decimals, an
  // empty field, a pair in the wrong order, and one minute above the maximum.
  test.each([
    [read({ minWinMargin: '1.25' }), 'Win margin: from 0.3 to 5 in steps of 0.1.'],
    [read({ radiusFields: '7.0' }), 'Scan radius: a whole number from 1 to 20.'],
    [read({ maxSendsPerDay: '' }), 'Raids per day: a whole number from 0 to 50.'],
    [read({}, ['30', '20']), 'Decision pause: whole minutes from 5 to 720, and from must not exceed to.'],
    [
      readAdventureForm(
        { enabled: true, minHealthHardPercent: '80', maxDurationMinutes: '601', order: 'list' },
        BASE.adventures.settingLimits,
      ),
      'Longest adventure: a whole number of minutes from 1 to 600.',
    ],
  ])('refuse %#', (answer, message) => {
    // Compares the whole answer, so a second message for a field that was fine would fail as well.
    expect(answer).toEqual({ ok: false, messages: [message] });
  });

  test('name each field that the back end refused once, the pacing last', () => {
    // The pacing comes first and the minimum health twice on purpose, to prove the reordering and
    // the removal of duplicates. The refused check box yields no message.
    const errors = ['decisionIntervalMinutes', 'minHealthPercent', 'excludeFarmListOases', 'minHealthPercent'].map(
      (field) => ({ field: `features.oases.${field}`, code: 'invalid-value' }),
    );
    const messages = refusedFieldMessages(errors, BASE);
    expect(messages.map((message) => message.split(':')[0])).toEqual(['Minimum health', 'Decision pause']);
  });
});
