/*
 * Feeds built page scripts to the simulator parser and checks the state, the details and the
 * reasons for refusal. Each case overrides parts of a default hero and player, which `script`
 * writes into one render call and `parse` wraps as evidence.
 */
import { expect, test } from 'vitest';
import { parseCombatSimulatorHeroEvidence } from './simulatorHero.ts';

const effect = (effectType: string, value: number, changes = {}) => {
  return { effectType, sign: true, value, unit: null, tribeId: null, unitId: null, ...changes };
};
const holding = (t11: unknown) => ({ own: { amounts: { t11 } } });
const items = (...effects: object[]) => ({ selectedItemEffects: { rightHand: effects } });

function parse(scriptTexts: string[]) {
  return parseCombatSimulatorHeroEvidence({ observedAtMs: 1, simulatorPresent: true, scriptTexts });
}

/**
 * `hero` is set after the spread of `player`, so a case changes the hero through the first
 * argument only. The quotes and brace in the village name check that the object's end is not
 * sought inside a string.
 */
function script(hero: object, player: object): string {
  const playerData = {
    tribe: 1,
    troops: { 7: holding(1), 8: holding(0) },
    villages: [{ did: 7, name: 'A "}" b' }],
    ...player,
    hero: { health: 90, strength: 100, horse: false, ...items(), ...hero },
  };
  const gameData = { bonus: { power: { 1: 100, default: 80 } } };
  return `RallyPointSimulators.render({ other: {}, combatSimulator : ${JSON.stringify({ playerData, gameData })} });`;
}

// Tribe 1 has its own rate: 100 + 100 × 100 = 10,100. Tribe 3 takes the default: 100 + 100 × 80 +
// 250 = 8,350.
test.each<[object, object, object, object]>([
  [
    {},
    {},
    { fightingStrength: 10_100, mounted: false, homeVillageId: '7' },
    { damageReduction: 0, homeVillageName: 'A "}" b' },
  ],
  [items(effect('MORE_FIGHTING_STRENGTH', 250)), { tribe: 3 }, { fightingStrength: 8_350 }, {}],
  [
    items(effect('MORE_FIGHTING_STRENGTH', 3, { unitId: 1 }), effect('LESS_DAMAGE', 4)),
    {},
    { fightingStrength: null },
    { damageReduction: 4 },
  ],
  [
    { selectedItemEffects: { horse: {} } },
    {},
    { fightingStrength: null },
    { damageReduction: null, itemEffects: null },
  ],
  [
    { health: 90.5, horse: 1 },
    { troops: { 7: holding(1), 8: holding(1) } },
    { healthPercent: null, mounted: null, homeVillageId: null },
    {},
  ],
])('the hero %j of the player %j', (hero, player, heroState, details) => {
  expect(parse([script(hero, player)])).toMatchObject({ heroState: { status: 'unknown', ...heroState }, details });
});

// Two render calls are as bad as none, the cut removes the closing braces, and an empty player has
// no hero.
test.each([
  [[script({}, {}), script({}, {})], 'simulator-script-missing'],
  [[script({}, {}).slice(0, -10)], 'simulator-json-unreadable'],
  [['RallyPointSimulators.render({combatSimulator: {"playerData": {}}})'], 'simulator-hero-missing'],
])('refuses script %#', (scripts, reason) => {
  expect(parse(scripts)).toMatchObject({ ok: false, reason });
});
