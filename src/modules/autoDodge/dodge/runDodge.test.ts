import { expect, onTestFinished, test, vi } from 'vitest';
import { autoDodgeDefaults } from '../../../config/protection.ts';
import { PAGE_STATES } from '../../../game/pageState.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { clickWithProvenEffect } from '../../navigation/provenClick.ts';
import { readTroopTablesInPage } from '../../rallyPoint/ownTroops.page.ts';
import { at, NOON } from '../dodge.fixture.ts';
import { verifyConfirmationPage } from '../form/confirmationCheck.ts';
import { confirmSendTroopsRaid } from '../form/confirmRaid.ts';
import { prepareSendTroopsRaid } from '../form/sendTroopsForm.ts';
import { verifyAttackStillListed } from './attackListing.ts';
import { createRunDodge } from './runDodge.ts';

vi.mock(import('../../navigation/provenClick.ts'), () => ({ clickWithProvenEffect: vi.fn() }));
// The rest of the module stays real, so readMovementCount runs its own code on the fake page.
vi.mock(import('./attackListing.ts'), async (original) => ({
  ...(await original()),
  verifyAttackStillListed: vi.fn(),
}));
vi.mock(import('../form/sendTroopsForm.ts'), () => ({ prepareSendTroopsRaid: vi.fn() }));
vi.mock(import('../form/confirmRaid.ts'), async (original) => ({
  ...(await original()),
  confirmSendTroopsRaid: vi.fn(),
}));

const VILLAGE = '20001';
const OLD = { x: -13, y: 3 };
const SAFER = { x: -18, y: 1 };

/** A live dodge of an attack that lands in 100 s; its troops leave 60 s before. */
function setUp() {
  vi.useFakeTimers({ now: NOON });
  vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => {
    vi.useRealTimers();
    vi.restoreAllMocks();
  });
  const autoDodge = { ...autoDodgeDefaults(), mode: 'live' as const, targetsByVillageId: { [VILLAGE]: OLD } };
  const villages = [{ x: -12, y: 7 }];
  // soldiers is who is at home in truth, shown is what the open page says; the two meet only at a
  // load. This lets a test bring troops home unseen.
  const village = { soldiers: 0, shown: 0, loads: 0, formSeconds: 10, travels: '0:30:00', active: VILLAGE };
  const load = () => {
    village.loads += 1;
    village.shown = village.soldiers;
  };
  const forms: { soldiers: number | undefined; target: typeof OLD }[] = [];
  // The object has no prototype, so using a member that is not given here fails at once.
  const page: GamePage = Object.assign(Object.create(null), {
    locator: () => ({ count: async () => 1 }),
    $$eval: async () => village.active,
    // The troop reader is recognised by identity and gets a table with the soldiers shown; other
    // scripts get the frame of the attacked village.
    evaluate: async (read: unknown) =>
      read === readTroopTablesInPage
        ? [{ did: VILLAGE, ort: VILLAGE, unitCellTexts: [`${village.shown}`] }]
        : { timeOrigin: NOON, activeVillageId: VILLAGE },
  });

  vi.mocked(clickWithProvenEffect).mockImplementation(async () => {
    // A click on the tab counts as a fresh load of the page.
    load();
    return { clicked: true, effective: true, urlBefore: '', urlAfter: '' };
  });
  vi.mocked(verifyAttackStillListed).mockResolvedValue({ status: 'listed', arrival: {} });
  vi.mocked(prepareSendTroopsRaid).mockImplementation(async (_page, { troops, target }) => {
    // Noted before the filling time passes, so a form that is later given up appears in the list
    // too.
    forms.push({ soldiers: troops.t1, target });
    // Runs on the fake clock: the form is done only when the test advances it far enough.
    await new Promise((done) => setTimeout(done, village.formSeconds * 1000));
    const filled = { filledTroops: troops, totalFilled: 1, targetCoords: target, troopSelection: null };
    return { success: true, reason: null, verification: null, clickedContinue: true, ...filled };
  });
  vi.mocked(confirmSendTroopsRaid).mockImplementation(async (_page, { expected, canPressConfirm }) => {
    // The dodge itself decides here, on seeing the travel time, whether Confirm may be pressed;
    // the mock presses exactly when it agrees.
    const success = canPressConfirm(village.travels);
    return { ...verifyConfirmationPage(null, expected), reason: null, success, clickedConfirm: success };
  });
  const session = {
    leaveOtherWorld: async () => true,
    detectAuthRequired: async () => null,
    classifyPage: async () => ({ state: PAGE_STATES.GAME_READY, url: '' }),
    ensureAuthenticatedGameWorld: vi.fn(),
    runLoginFlow: vi.fn(),
  };
  const runDodge = createRunDodge({
    config: { autoDodge, villages },
    session,
    navigation: {
      ensureSafePage: async () => ({ success: true, url: '' }),
      switchVillage: async () => ({
        success: true,
        clicked: false,
        villageId: VILLAGE,
        reason: 'already-active',
        presses: 0,
      }),
      async openRallyPoint(_page, { tab }) {
        load();
        return { success: true, tab, url: '' };
      },
    },
  });
  const attack = {
    attackKey: 'A',
    movementId: '70411',
    targetVillageDid: VILLAGE,
    targetVillageId: null,
    targetVillageName: 'Oakford',
  };
  // Departure at second 40, landing at second 100, hence the lead of 60 s.
  const timing = { dispatchAt: at(40), dueToleranceSeconds: 15, attackArrivalAt: at(100) };
  const hooks = {
    checkInterruption: () => null,
    hurryIfNeeded() {},
    onAttackListed() {},
    onTooEarly: vi.fn(),
    onConfirmPress: vi.fn(),
    onConfirmSpared: vi.fn(),
  };
  return {
    autoDodge,
    villages,
    village,
    session,
    forms,
    hooks,
    timing,
    dodge: () => runDodge(page, attack, timing, hooks),
  };
}

// The departure at second 40 lies between the two returns. Two loads are expected in both rows:
// one on opening the rally point, and one because the page showed nobody at home after the wait.
test.each([
  { returnsAt: 30, soldiers: 5 },
  { returnsAt: 50, soldiers: 0 },
])('of 5 raiders who come home at second $returnsAt, $soldiers leave', async ({ returnsAt, soldiers }) => {
  const { village, forms, dodge } = setUp();
  setTimeout(() => {
    village.soldiers = 5;
  }, returnsAt * 1000);
  const result = dodge();
  // The dodge waits on the fake clock, so its promise is awaited only after the time has been
  // moved on.
  await vi.advanceTimersByTimeAsync(60_000);
  await result;
  expect([forms, village.loads]).toEqual([[{ soldiers, target: OLD }], 2]);
});

// The new target arrives at second 45, while the first form is under way. One second more of
// filling time, 21 instead of 20, tips the choice towards keeping the old target.
test.each([
  { formSeconds: 20, targets: [OLD, SAFER] },
  { formSeconds: 21, targets: [OLD] },
])(
  'a target named while a form of $formSeconds s is filled gets one of its own if time allows: $targets',
  async ({ formSeconds, targets }) => {
    const { autoDodge, village, forms, hooks, dodge } = setUp();
    Object.assign(village, { soldiers: 5, formSeconds });
    setTimeout(() => {
      autoDodge.targetsByVillageId = { [VILLAGE]: SAFER };
    }, 45_000);
    const result = dodge();
    await vi.advanceTimersByTimeAsync(90_000);
    expect(await result).toMatchObject({ step: 'confirmed', target: targets.at(-1) });
    expect(forms.map(({ target }) => target)).toEqual(targets);
    // Filling two forms must still send the troops once.
    expect(hooks.onConfirmPress).toHaveBeenCalledOnce();
  },
);

test('no form is filled for a target that becomes an own village while the troops wait', async () => {
  const { villages, forms, dodge } = setUp();
  // The config is read live: the target's coordinates join the own villages while the dodge is
  // waiting.
  setTimeout(() => villages.push(OLD), 20_000);
  const result = dodge();
  await vi.advanceTimersByTimeAsync(60_000);
  expect([(await result).step, forms]).toEqual(['missing-target', []]);
});

// Five minutes each way make 600 s, so troops leaving 600 s before the landing are home just as it
// happens. With a lead of 540 s they come home 60 s after it. At 5:30 each way they need 660 s and
// may go at once; an unknown travel time does not hold them back either.
test.each([
  { travels: '0:05:00', lead: 540, why: 'home 9 minutes after they leave, and a minute after the landing' },
  { travels: '0:00:20', lead: 60, why: 'with time for another form' },
  { travels: '0:05:30', lead: null, why: 'home after the landing already' },
  { travels: null, lead: null, why: 'of an unknown way' },
])('10 minutes before the landing, troops who travel $travels are put off to $lead s: $why', async (row) => {
  const { village, timing, hooks, dodge } = setUp();
  Object.assign(village, { soldiers: 5, travels: row.travels });
  // The form takes 10 s, so 600 s are left of the 610 when Confirm comes up.
  Object.assign(timing, { dispatchAt: NOON, attackArrivalAt: at(610) });
  const result = dodge();
  await vi.advanceTimersByTimeAsync(60_000);
  // For rows without a lead this gives null, which is also the reason expected of a dodge that
  // went through.
  expect((await result).reason).toBe(row.lead && 'home-too-early');
  expect(hooks.onTooEarly.mock.calls).toEqual(row.lead ? [[row.lead]] : []);
  expect(hooks.onConfirmPress).toHaveBeenCalledTimes(row.lead ? 0 : 1);
});

// A second form is allowed only if the page was led away and Confirm was not pressed. After a
// press the troops may be gone, and another form could send what is left.
test.each([
  { fails: 'form', active: '20002', forms: 2, why: 'the owner has opened another village elsewhere' },
  { fails: 'form', active: VILLAGE, forms: 1, why: 'nobody led the page away' },
  { fails: 'departure', active: '20002', forms: 1, why: 'Confirm was pressed' },
])('after a failed $fails, $forms form(s) in all: $why', async ({ fails, active, forms: count }) => {
  const { village, forms, dodge } = setUp();
  Object.assign(village, { soldiers: 5, active });
  const reason = 'failed';
  if (fails === 'form') {
    // Only the first form fails; a second one meets the mock from setUp and succeeds.
    vi.mocked(prepareSendTroopsRaid).mockImplementationOnce(async (_page, { troops, target }) => {
      forms.push({ soldiers: troops.t1, target });
      const filled = { filledTroops: troops, totalFilled: 0, targetCoords: target, troopSelection: null };
      return { success: false, reason, verification: null, clickedContinue: false, ...filled };
    });
  } else {
    vi.mocked(confirmSendTroopsRaid).mockImplementation(async (_page, { expected }) => {
      // The failure comes after the press, which is what forbids another try.
      return { ...verifyConfirmationPage(null, expected), reason, success: false, clickedConfirm: true };
    });
  }
  const result = dodge();
  await vi.advanceTimersByTimeAsync(80_000);
  // Just the row with two forms ends well.
  expect((await result).success).toBe(count === 2);
  expect(forms).toHaveLength(count);
});

// With the landing at second 100, second 90 is the last that still counts as in time. Up to then a
// missing attack means that it was called off; from 91 on it may simply have landed, so the dodge
// ends as late.
test.each([
  { second: 90, ending: { step: 'attack-not-listed', dispatchLateness: null } },
  { second: 91, ending: { step: 'late-after-prepare', dispatchLateness: 'too-late' } },
])('an attack that is gone from the list at second $second ends the dodge as $ending.step', async (row) => {
  const { dodge } = setUp();
  vi.mocked(verifyAttackStillListed).mockImplementation(async () => {
    // Sets the clock forward without firing timers, as if the check itself had taken that long.
    vi.setSystemTime(at(row.second));
    return { status: 'absent', listedCount: 0 };
  });
  expect(await dodge()).toMatchObject(row.ending);
});

test('the time that the way back into the game takes is not held against the village', async () => {
  const { session, dodge } = setUp();
  session.leaveOtherWorld = async () => {
    // The 30 s pass inside enterGame and are booked as login time, so 30 s elapsed less 30 s of
    // login leave 0.
    vi.setSystemTime(at(30));
    return false;
  };
  expect(await dodge()).toMatchObject({ step: 'session-lost', activeDurationMs: 0 });
});
