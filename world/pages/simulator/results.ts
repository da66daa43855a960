/*
 * Works out a simulated fight from form fields and renders its result as markup. simulate turns
 * the fields into two sides, lets the combat model fight them, and hands troops and losses of each
 * side to unitRows. The handler wraps that markup as data for the page, and the simulator's states
 * decide whether the answer comes late, empty or with a German health line. The world is read but
 * not changed.
 */
import { amount, type Html, html } from '../../html.ts';
import { fallen, fight } from '../../model/combat.ts';
import { fighterOf, rewardFor } from '../../model/hero.ts';
import type { Tribe, Troops, World } from '../../model/types.ts';
import { HERO, SOLDIERS, UNIT_KEYS, type UnitKey, unitClass } from '../../model/units.ts';
import { data, type Handler } from '../../visit.ts';

/**
 * What unitRows needs for one side. The keys set the columns and their order; a key without an
 * entry in troops or lost counts as 0.
 */
type Side = { tribe: Tribe; keys: readonly UnitKey[]; troops: Troops; lost: Troops };

const SLOW_MS = 6_000;
const NATURE = 4;
/**
 * Tribes accepted from the form. Anything else falls back to NATURE: 5 is not listed and a missing
 * field reads as 0, so both end up as 4.
 */
const TRIBES: readonly Tribe[] = [1, 2, 3, 4, 6, 7];

/** How the fight of a filled form would end, by the rules of a real one. */
export function simulate(world: World, form: URLSearchParams, isEnglish = true): Html {
  // Missing, unreadable and negative input becomes 0. Fractions stay, so "2.5" is 2.5.
  const numberOf = (field: string) => Math.max(0, Number(form.get(field)) || 0);
  const troopsOf = (side: string): Troops =>
    Object.fromEntries(SOLDIERS.map((key) => [key, numberOf(`${side}-${key}`)]));
  // A raid is the default: a form without a movement is fought as one.
  const kind = form.get('movement') === 'attack' ? 'attack' : 'raid';
  const troops = troopsOf('attack');
  const defenders = troopsOf('defence');
  const { tribe } = world.player;
  const defenderTribe = TRIBES.find((each) => each === numberOf('defenderTribe')) ?? NATURE;
  const entered = {
    strengthPoints: numberOf('strength'),
    offPoints: numberOf('offPoints'),
    mounted: form.get('horse') === 'true',
  };
  // The entered values are laid over a copy of the player's hero, so items and other values that
  // the form does not ask for still come from the world. The entered health is not among them; it
  // is used for the health line and the hero's survival.
  const hero = form.get('hero') === 'true' ? fighterOf({ ...world, hero: { ...world.hero, ...entered } }) : null;

  const defenceFactor = defenderTribe === NATURE ? world.animalsDefence : 1;
  const outcome = fight({ tribe, troops, hero }, [{ tribe: defenderTribe, troops: defenders, defenceFactor }], kind);
  const health = numberOf('health');
  // Health stops at 0: with 90 and a loss of 25 the hero keeps 65, with 20 and the same loss
  // nothing.
  const healthLeft = Math.max(0, health - outcome.healthLoss);
  const healthLine = isEnglish
    ? `Hero's health lowered from ${health} to ${healthLeft}`
    : `Die Gesundheit des Helden sank von ${health} auf ${healthLeft}`;
  const killed = fallen(defenders, outcome.defenderLoses);
  // The hero joins the table as one more unit, had once if he fights and lost once if no health is
  // left.
  const attackers = {
    tribe,
    keys: UNIT_KEYS,
    troops: { ...troops, [HERO]: hero ? 1 : 0 },
    lost: { ...fallen(troops, outcome.attackerLoses), [HERO]: hero && healthLeft === 0 ? 1 : 0 },
  };
  // Loot is worked out from the killed animals, and just for a fight that a hero took part in.
  const reward = hero && defenderTribe === NATURE ? rewardFor(killed) : null;
  return html`<div class="resultActionWrapper"><input type="hidden" name="eventType" value="${kind === 'raid' ? 4 : 3}"></div>
<table class="result attack tribe${tribe}"><tbody>${unitRows(attackers)}${
    hero &&
    outcome.healthLoss > 0 &&
    html`
  <tr class="combatReportLine"><td colspan="12"><i class="hero_health"></i>${healthLine}</td></tr>`
  }
</tbody></table>
<table class="result defence tribe${defenderTribe}"><tbody>${unitRows({ tribe: defenderTribe, keys: SOLDIERS, troops: defenders, lost: killed }, -1)}
</tbody></table>
<table class="combatStatistics"><tbody>
  <tr><th>Combat strength</th><td><i class="offence_medium"></i><span class="value">${amount(outcome.attack)}</span></td><td><i class="defence_medium"></i><span class="value">${amount(outcome.defence)}</span></td></tr>
</tbody></table>${
    reward &&
    html`
<div class="additionalRewards">${[1, 2, 3, 4].map((resource) => html`<div class="inlineIcon"><i class="r${resource}"></i><span class="value">${amount(reward.lootOfEachResource)}</span></div>`)}</div>`
  }`;
}

/** The attacker's losses are positive numbers, the defender's negative ones. */
function unitRows({ tribe, keys, troops, lost }: Side, sign: 1 | -1 = 1): Html {
  // Column classes count from 1, so the first key gets unit1.
  const row = (className: string, title: string, countOf: (key: UnitKey) => number) => html`
  <tr class="${className}"><th>${title}</th>${keys.map((key, index) => html`<td class="unit${index + 1}"><span>${amount(countOf(key))}</span></td>`)}</tr>`;
  const had = (key: UnitKey) => troops[key] ?? 0;
  const fell = (key: UnitKey) => lost[key] ?? 0;
  // The sign touches the losses row alone. With 10 troops, 3 fallen and sign -1 the rows read 10,
  // -3, 0 and 7.
  return html`
  <tr class="troopIcons"><th></th>${keys.map((key) => html`<td><i class="unit ${unitClass(tribe, key)}"></i></td>`)}</tr>${[
    row('troopsInitial', 'Troops', had),
    row('troopsLoss', 'Losses', (key) => sign * fell(key)),
    row('troopsWounded', 'Wounded', () => 0),
    row('troopsResult', 'Left', (key) => had(key) - fell(key)),
  ]}`;
}

export const simulation: Handler = ({ world, form, states }) => {
  const { simulate: answer, healthLine } = states.simulator;
  const results = answer === 'ignored' ? null : simulate(world, form, healthLine === 'english').markup;
  // Spreading false adds nothing, so delayMs is present just in the slow state.
  return { ...data({ results }), ...(answer === 'slow' && { delayMs: SLOW_MS }) };
};
