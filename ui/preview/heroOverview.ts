/*
 * Builds a full hero overview around one story: a raid that was decided on and simulated but not
 * sent, because the mode is a dry run. Shared constants and local objects are spread into the
 * decision, the simulator run, the oasis list and the last runs, so the same fight shows the same
 * figures in each place. All times are offsets from the now passed in. unreadHeroOverview starts
 * from this overview and blanks what would have come from reading the game.
 */
import type { HeroOverview } from '../../src/control/hero/heroAnswers.ts';
import type { OasisOverview } from '../../src/modules/hero/overviews/overviewTypes.ts';
import type { OasisDecision } from '../../src/modules/hero/state/oasisDecision.ts';

/**
 * Only the variant with available: true is sure to carry an oases list, so it is extracted before
 * the element type is taken.
 */
type Oasis = Extract<OasisOverview, { available: true }>['oases'][number];

/**
 * These serve as the defaults. The overview's current settings copy them with radiusFields raised
 * from 7 to 9, so exactly one setting differs from its default, and 9 is also the radius of the
 * finished scan.
 */
const SETTINGS = {
  excludeFarmListOases: true,
  skipRecentOwnRaidHours: 12,
  minExpectedRewardResources: 2000,
  radiusFields: 7,
  minHealthPercent: 60,
  maxPredictedLossPoints: 20,
  minHealthAfterPercent: 40,
  minWinMargin: 1.5,
  maxSendsPerDay: 6,
  avoidAutoDodgeWindows: true,
};
/**
 * Spread into the decision and into the first oasis's model. The arrays are shared by reference,
 * so they must not be changed in place.
 */
const NO_OBJECTIONS = { reasons: [], preferenceReasons: [], reasonDetails: [] };
const TARGET = { mapId: 55_508, x: -31, y: 62 };
/**
 * The const assertion keeps type as the literal 'integer', not a plain string, which the check
 * against HeroOverview relies on.
 */
const whole = (min: number, max: number) => ({ type: 'integer', min, max }) as const;

/** A hero in a dry run who has just found an oasis worth a raid. */
export function heroOverview(now: number) {
  // Negative minutes lie in the past, positive ones ahead, and fractions work: iso(1.5) is 90
  // seconds after now.
  const iso = (minutes: number) => new Date(now + minutes * 60_000).toISOString();
  // Used by the decision's target, the simulator run and the first oasis. The counts add up to 11
  // + 4 + 0 = 15, the animalsTotal given there, so change both together.
  const animals = { u35: 11, u31: 4, u36: 0 };
  // The simulator's result, shared by the decision and the simulator run. The numbers depend on
  // each other: 2900 / 870 gives the margin of 3.33, and 86 health less 9 lost points leaves 77.
  // The decision's estimate and the predicted values of the last run repeat them by hand.
  const game = {
    attack: 2900,
    defence: 870,
    margin: 3.33,
    healthBefore: 86,
    lossPoints: 9,
    healthAfter: 77,
    survived: true,
    kills: { u31: 3, u35: 10 },
    rewardTotal: 3680,
    unknownCode: null,
  };
  // The fields common to the hero as the decision saw him and as the attributes show him. Both
  // places add homeVillageId and the same observation time. healthPercent is the 86 from which the
  // fight's losses are subtracted.
  const hero = { status: 'home', healthPercent: 86, fightingStrength: 2900, mounted: true, homeMapId: 55_100 } as const;
  // The times follow the course of a cycle: hero and animals observed 13 minutes ago, decision 12
  // minutes ago, simulation 11 minutes ago. cycleId is the decision time and equals the one in the
  // simulator run, which links the two. The verdict is would-send while liveGate stays closed with
  // the same blocker that the live section's staticGate shows.
  const lastDecision: OasisDecision = {
    ...NO_OBJECTIONS,
    version: 1,
    decidedAt: iso(-12),
    mode: 'dry-run',
    verdict: 'would-send',
    warnings: ['REWARD_ASSUMED'],
    warningDetails: [],
    liveBlockers: [],
    world: { mapIdProven: true },
    hero: { ...hero, offBonusFraction: 0, damageReduction: 0, homeVillageId: '1', observedAt: iso(-13) },
    target: {
      ...TARGET,
      distanceFields: 2.2,
      animals,
      animalsAt: iso(-13),
      fresh: true,
      linkMapId: 1,
      farmListed: false,
    },
    estimate: {
      attack: 2900,
      defenceUsed: 870,
      margin: 3.3333,
      attackerWins: true,
      expectedHealthLossPoints: 9,
      healthAfter: 77,
      rewardTotal: 3680,
      assumed: false,
      source: 'game',
    },
    ranking: { candidates: 1, evaluated: [] },
    simulation: { approved: true, code: null, cycleId: iso(-12), simulatedAt: iso(-11), game },
    liveGate: { allowed: false, blockers: ['HERO_LIVE_MODE_OFF'] },
  };
  // Gives an oasis about which nothing is known beyond its place and the time of its last check.
  // Since more is spread last, it overrides these blanks. The map id is x * 401 + y, so (-27, 58)
  // gives -10,827 + 58 = -10,769, and ids stay distinct while the y values span fewer than 401
  // fields.
  const oasis = (x: number, y: number, distanceFields: number, more: Partial<Oasis>): Oasis => ({
    mapId: x * 401 + y,
    x,
    y,
    distanceFields,
    animals: null,
    animalsTotal: null,
    animalsUnknownReason: null,
    animalsAt: null,
    animalsStale: false,
    farmListed: false,
    bonus: null,
    lastRaidText: null,
    model: null,
    lastCheckedAt: iso(-130),
    reasons: [],
    lastRaidAgeHours: null,
    expectedReward: null,
    ...more,
  });
  // Sets the simulator's result beside the model's own. The model has 2900 / 868 = 3.34 and a loss
  // of 8 points, close to the game's 3.33 and 9, and the run is marked as agreeing. The first
  // oasis repeats the model's side: 86 - 8 leaves 78 health.
  const simulated = {
    ...TARGET,
    at: iso(-11),
    cycleId: iso(-12),
    animals,
    fightKey: null,
    inputs: null,
    game,
    details: [],
    model: { attack: 2900, defence: 868, lossPoints: 8, kills: { u31: 4, u35: 10 }, margin: 3.34 },
    agree: true,
    agreeReason: null,
    verdict: 'pass' as const,
    reasons: [],
    preferenceReasons: [],
  };
  // What both adventures share. The two differ on purpose in what a display must cope with: 3,725
  // seconds is 62 minutes and 5 seconds, just over the 60-minute limit in the settings, while 59
  // seconds is under a minute and comes with a blank place label.
  const adventure = { difficultyRaw: null, exploreEnabled: true, durationText: '' };

  // Checked with satisfies instead of a return type, so callers keep the exact shape:
  // unreadHeroOverview can spread oases and adventures without first testing available. Some
  // figures appear twice and have to match, such as 6 of 20 moves and 31 of 120 clicks in both
  // mapBudget and the oases section. The second oasis shows an objection: its loss of 58 exceeds
  // the limit of 20, and 86 - 58 leaves 28 health.
  return {
    enabled: true,
    mode: 'dry-run',
    settingsError: null,
    settingsFieldsReset: [],
    oasesEnabled: true,
    sharedControlActive: false,
    serverSupportsModule: null,
    decisionSettings: { ...SETTINGS, radiusFields: 9 },
    decisionSettingDefaults: SETTINGS,
    decisionSettingLimits: {
      skipRecentOwnRaidHours: whole(0, 168),
      minExpectedRewardResources: whole(0, 1e6),
      minHealthPercent: whole(1, 100),
      maxPredictedLossPoints: whole(0, 100),
      maxSendsPerDay: whole(0, 50),
      minHealthAfterPercent: whole(1, 100),
      radiusFields: whole(1, 20),
      minWinMargin: { type: 'number', min: 0.3, max: 5, step: 0.1 },
    },
    pacing: {
      values: { decisionIntervalMinutes: [45, 75], discoveryIntervalMinutes: [30, 60] },
      defaults: { decisionIntervalMinutes: [45, 75], discoveryIntervalMinutes: [30, 60] },
      limits: { decisionIntervalMinutes: { min: 5, max: 720 }, discoveryIntervalMinutes: { min: 5, max: 720 } },
    },
    schedule: {
      running: true,
      busy: false,
      paused: false,
      pauseReason: null,
      resumeAt: null,
      heroAway: false,
      dayResetAt: iso(420),
      nextCycleAt: iso(30),
      nextDecisionAt: iso(30),
      nextDiscoveryAt: null,
      discoveryAfterDecision: false,
      decisionWait: null,
      discoveryWait: { code: 'complete' },
      mapBudget: { moves: 6, movesPerDay: 20, clicks: 31, clicksPerDay: 120, spent: false },
    },
    live: {
      available: true,
      mode: 'dry-run',
      otherServer: false,
      armBlockers: [],
      homeName: 'Oakford',
      staticGate: { allowed: false, blockers: ['HERO_LIVE_MODE_OFF'] },
      simulator: { available: true, cycle: null, runs: [simulated] },
    },
    decision: {
      decision: { available: true, lastDecision, lastFullDecision: null, lastStop: null, lastSend: null },
      attributes: {
        available: true,
        hero: { ...hero, homeVillageId: '1', observedAt: iso(-13), sourceCode: 'attributes' },
      },
      lastRuns: {
        available: true,
        runs: [
          {
            ...TARGET,
            id: '1',
            outcome: 'dry-run',
            verdict: 'would-send',
            decidedAt: iso(-12),
            sentAt: null,
            predicted: {
              lossPct: 9,
              healthAfter: 77,
              margin: 3.33,
              rewardTotal: 3680,
              attackerWins: true,
              defenderLossFraction: null,
              xp: null,
              assumed: true,
              source: 'game',
            },
          },
        ],
      },
    },
    oases: {
      available: true,
      error: null,
      halted: null,
      unoccupiedCount: 3,
      scan: {
        villageId: '1',
        x: -31,
        y: 60,
        radiusFields: 9,
        planned: 252,
        done: 252,
        updatedAt: iso(-130),
        completedAt: iso(-130),
      },
      moves: { today: 6, perDay: 20, perSession: 4 },
      clicks: { today: 31, perDay: 120, perSession: 15 },
      lastStop: { code: 'OASIS_DISCOVERY_COMPLETE', at: iso(-130) },
      discoveryCentre: { source: 'home', homeVillageId: '1' },
      methodB: { lastBodyAt: iso(-130) },
      estimates: { available: true, reason: null, heroObservedAt: iso(-13) },
      oases: [
        oasis(-31, 62, 2.2, {
          animals,
          animalsTotal: 15,
          animalsAt: iso(-13),
          model: { ...NO_OBJECTIONS, loss: 8, healthAfter: 78, margin: 3.34, reward: 3840 },
        }),
        oasis(-27, 58, 4.1, {
          animals: { u37: 14, u39: 6, u40: 3 },
          animalsTotal: 23,
          model: {
            reasons: ['OASIS_LOSS_CAP'],
            preferenceReasons: ['OASIS_LOSS_CAP'],
            reasonDetails: [{ code: 'OASIS_LOSS_CAP', value: 58, limit: 20, estimate: true }],
            loss: 58,
            healthAfter: 28,
            margin: 1.6,
            reward: 6100,
          },
        }),
        oasis(-35, 57, 6.4, { farmListed: true, animalsUnknownReason: 'farm-list', reasons: ['farm-list'] }),
      ],
    },
    adventures: {
      available: true,
      staleAfterHours: 3,
      sharedMinHealthPercent: 60,
      orderOptions: ['list', 'shortest'],
      lastAttempt: null,
      lastTask: null,
      lastPress: null,
      away: null,
      settings: { enabled: true, minHealthHardPercent: 80, maxDurationMinutes: 60, order: 'list' },
      settingDefaults: { minHealthHardPercent: 80, maxDurationMinutes: 60, order: 'list' },
      settingLimits: {
        minHealthHardPercent: { type: 'integer', min: 1, max: 100 },
        maxDurationMinutes: { type: 'integer', min: 1, max: 600 },
      },
      plan: { due: false, code: 'interval', nextAt: iso(1.5) },
      lastRead: {
        state: 'LIST',
        started: null,
        observedAt: iso(-47),
        hero: {
          status: 100,
          homeIconShown: true,
          isRegenerating: false,
          regenerationTimeLeft: null,
          arrivalIn: null,
          arrivalAt: null,
          homeVillage: null,
        },
        adventures: [
          {
            ...adventure,
            number: 41,
            place: 'forest',
            placeLabel: 'Forest',
            danger: 'normal',
            distance: 12.25,
            travelingDurationSeconds: 3725,
          },
          {
            ...adventure,
            number: 42,
            place: 'lake',
            placeLabel: ' ',
            danger: 'hard',
            distance: 3,
            travelingDurationSeconds: 59,
          },
        ],
      },
    },
  } satisfies HeroOverview;
}

/** Before anything of the game was read. */
export function unreadHeroOverview(now: number): HeroOverview {
  // The rest object still holds the filled decision section. It is spread first so that the empty
  // decision below replaces it; spread last, it would bring the old readings back. Settings,
  // limits and pacing pass through unchanged, since they don't depend on a reading.
  const { live, oases, adventures, schedule, ...settings } = heroOverview(now);
  return {
    ...settings,
    schedule: { ...schedule, running: false, paused: true, pauseReason: 'bot-stopped', mapBudget: null },
    live: {
      ...live,
      homeName: null,
      armBlockers: ['HERO_HOME_UNRESOLVED'],
      simulator: { available: true, cycle: null, runs: [] },
    },
    decision: {
      decision: { available: true, lastDecision: null, lastFullDecision: null, lastStop: null, lastSend: null },
      attributes: { available: true, hero: null },
      lastRuns: { available: true, runs: [] },
    },
    oases: { ...oases, oases: [], unoccupiedCount: 0, scan: null, lastStop: null },
    adventures: { ...adventures, lastRead: null },
  };
}
