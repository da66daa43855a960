/*
 * Pins the combat modules to worked numbers, from the single fight up to the verdict, the reward
 * and the comparison with the game. The tables start from one base case and override a few fields
 * per row, so their expectations rest on HERD and RAID. Since toMatchObject looks at the named
 * fields alone, a result may carry more than a row lists.
 */
import { expect, test } from 'vitest';
import { fightHeroOfRead } from './fightHero.ts';
import { createHeroCombat, heroCombatInputs } from './heroCombat.ts';
import { agreesWithModel, type ComparedReading } from './modelAgreement.ts';
import { assessOasisRaid } from './raidAssessment.ts';
import { massExponent, type RaidInput, simulateRaid } from './raidSimulation.ts';
import { conservativeRewardEstimator, estimateReward } from './reward.ts';
import { calibrateRewardFromReport } from './rewardCalibration.ts';

/**
 * Seven animals with 17 upkeep together, so killing all gives 17 experience and 17 * 40 = 680 of
 * each resource. They defend with 896 against a rider and 1210 against a hero on foot.
 */
const HERD = { u35: 2, u36: 2, u37: 1, u38: 2 };
const RAID: RaidInput = { heroStrength: 2_000, mounted: true, animals: HERD, eventType: 'raid' };
const each = (amount: number) => ({ lumber: amount, clay: amount, iron: amount, crop: amount });

// First row: 896 / 2000 = 0.448 and 0.448 ** 1.5 is about 0.30, so the hero loses 0.30 / 1.30,
// about 23 %, and the animals 77 %. Equal strength counts as a defeat that costs each side half.
// Code 4 means a raid and code 3 a fight to the end, where damage reduction does not help a beaten
// hero.
test.each<[Partial<RaidInput>, object]>([
  [{}, { defenceUsed: 896, expectedHealthLossPoints: 23, animalsKilled: HERD, expectedXp: 17 }],
  [
    { mounted: false, eventType: 4 },
    { defenceUsed: 1_210, expectedHealthLossPoints: 32, expectedXp: 10 },
  ],
  [
    { heroStrength: 1_210, mounted: false },
    { attackerWins: false, expectedHealthLossPoints: 50, expectedXp: 10 },
  ],
  [
    { heroStrength: 500, mounted: false },
    { heroDies: false, expectedHealthLossPoints: 79, expectedXp: 0 },
  ],
  [
    { heroStrength: 500, mounted: false, eventType: '3', damageReduction: 10 },
    { heroDies: true, expectedHealthLossPoints: 100, expectedXp: 7 },
  ],
  [
    { heroStrength: 100, animals: {} },
    { defenceUsed: 10, expectedHealthLossPoints: 3 },
  ],
  [
    { offBonus: 0.5, damageReduction: 30 },
    { attack: 3_000, expectedHealthLossPoints: 0 },
  ],
  [{ animals: { u31: 1.5 } }, { reason: 'animal-count-invalid', defence: { infantry: null } }],
  [{ mounted: null }, { reason: 'mounted-unknown', attack: null, defence: { cavalry: 896 } }],
  [{ eventType: 'attack' }, { reason: 'event-type-invalid' }],
])('the fight with %j', (changes, expected) => {
  expect(simulateRaid({ ...RAID, ...changes })).toMatchObject(expected);
});

test('the exponent falls only beyond a thousand animals', () => {
  // At 1001 the formula still lies just above 1.5 and is capped. map also hands over the index, so
  // a second parameter on massExponent would change this result.
  expect([1_001, 1_002, 1e7].map(massExponent)).toEqual([1.5, expect.closeTo(1.49998, 5), 1.2578]);
});

// The unchanged hero keeps 100 - 23 = 77 points, too few for a minimum of 80. With strength 500 he
// would lose 71 of his 60.
test.each([
  [{}, []],
  [{ minHealthAfter: 80 }, ['health-after-below-minimum']],
  [{ fightingStrength: 500, health: 60 }, ['defence-not-below-attack', 'health-after-not-positive']],
  [{ health: null }, ['hero-health-unknown']],
])('assessing a hero with %j', (changes, reasons) => {
  const hero = { fightingStrength: 2_000, mounted: true, health: 100, ...changes };
  const verdict = reasons.length > 0 ? 'skip' : 'candidate';
  expect(assessOasisRaid({ hero, animals: HERD, eventType: 'raid' })).toMatchObject({ verdict, reasons });
});

// Half of three u31 rounds to 2 kills, worth 80, while the preview takes 3 * 40 * 0.5 = 60. The
// report's mean bounty is (3 * 680 + 340) / 4 = 595, and 595 / 17 = 35.
test('rewards: the estimate rounds each kind, the preview once, and a report is measured against them', () => {
  expect(estimateReward({ animals: { u31: 3 }, killedFraction: 0.5 })).toMatchObject({ resources: 80, total: 320 });
  expect(conservativeRewardEstimator.estimate({ u31: 3 })).toMatchObject({ resources: 60, total: 240 });
  expect(calibrateRewardFromReport({ killed: HERD, bounty: { ...each(680), crop: 340 } })).toMatchObject({
    perResource: { lumber: { deviation: 0 }, crop: { perUpkeep: 20, deviation: -0.5 } },
    rewardPerUpkeep: 35,
  });
});

// The model expects a loss of 23, so readings from 21 to 23 pass. The row with wrong kills and no
// attack strength shows a mismatch outranking a missing value.
test.each<[Partial<ComparedReading>, boolean | null, string]>([
  [{}, true, 'AGREES'],
  [{ heroHealthLoss: 21, rewardPerResource: null }, true, 'AGREES'],
  [{ heroHealthLoss: 20 }, false, 'HEALTH_LOSS_OUT_OF_TOLERANCE'],
  [{ heroHealthLoss: 24 }, false, 'HEALTH_LOSS_OUT_OF_TOLERANCE'],
  [{ heroHealthLoss: null }, null, 'READING_HEALTH_UNKNOWN'],
  [{ defenderStrength: 1_792 }, false, 'DEFENCE_MISMATCH'],
  [{ defenderKilled: { u35: 2 }, attackerStrength: null }, false, 'KILLS_MISMATCH'],
  [{ defenderLossFraction: 0.75 }, false, 'LOSS_FRACTION_OUT_OF_TOLERANCE'],
  [{ rewardPerResource: each(640) }, false, 'REWARD_MISMATCH'],
])("the game's reading with %j", (changes, agree, reason) => {
  const reading = {
    attackerStrength: 2_000,
    defenderStrength: 896,
    defenderInitial: HERD,
    defenderKilled: HERD,
    heroSurvived: true,
    heroHealthLoss: 23,
    defenderLossFraction: 0.77,
    rewardPerResource: each(680),
  };
  expect(agreesWithModel(simulateRaid(RAID), { ...reading, ...changes })).toMatchObject({ agree, reason });
});

const state = { fightingStrength: 2_000, mounted: null, healthPercent: 90 };
const details = { fightingStrengthPoints: 20, offBonus: { points: 0, percent: 0 }, items: { damageReduction: null } };

test('what the page left open is reckoned at its worst, or stops the estimate', () => {
  const { simulate, rewardTotal } = createHeroCombat();
  const inputs = heroCombatInputs(state, details);
  expect(inputs.warnings).toEqual(['DAMAGE_REDUCTION_WORST_CASE', 'MOUNTED_WORST_CASE']);
  expect([HERD, { u33: 10 }].map((herd) => simulate(inputs, herd)?.defenceUsed)).toEqual([1_210, 610]);
  // On foot he kills about 68 %, which rounds to one of each kind: 10 upkeep * 40 * 4 = 1600.
  // Without his health the assessment stops before it reaches the reward.
  expect([rewardTotal(inputs, HERD), rewardTotal({ ...inputs, healthPercent: null }, HERD)]).toEqual([1_600, null]);
  // An unread bonus stays null and stops the simulation, whereas an unread damage reduction
  // becomes 0 and lets it run.
  expect(simulate(heroCombatInputs(state, { ...details, offBonus: { points: 0, percent: null } }), HERD)).toBeNull();
});

test('a hero of whom no horse is said names the same fight as the simulator does on foot', () => {
  expect(fightHeroOfRead(state, details)).toEqual({ health: 90, strengthPoints: 20, offPoints: 0, horse: false });
});
