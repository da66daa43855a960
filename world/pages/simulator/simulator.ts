/*
 * Builds the simulator's page part: a combat form, a table of travel times, and the script call
 * that hands over the same hero and troops as data. One screen is shown and the other is kept in a
 * template, depending on the state opensOn. Form and script data both read the world, so they
 * agree unless the heroInputs state makes them differ. The fight itself is worked out by simulate,
 * which is called here just for a result that already stands on the page.
 */
import { amount, type Html, html, json } from '../../html.ts';
import { OFF_PERCENT_A_POINT, STRENGTH_A_POINT, STRENGTH_OF_ANY_HERO } from '../../model/hero.ts';
import type { Tribe, Village, World } from '../../model/types.ts';
import { HERO, SOLDIERS, UNIT_KEYS, type UnitKey, unitClass, unitOf } from '../../model/units.ts';
import type { Visit } from '../../visit.ts';
import { simulate } from './results.ts';

/**
 * Tribes offered for the defender. The first is marked active, and the form draws its defence
 * icons for tribe 1, so the two have to stay in step.
 */
const DEFENDERS: readonly Tribe[] = [1, 2, 3, 4];
/**
 * Added to the hero's strength points in the form under the differing state. gameData keeps the
 * true number: with 10 points the form says 30 and the script data 10.
 */
const EXTRA_POINTS = 20;

/** Both screens of the simulator: one stands in the page, the other waits in a template behind its sub-tab. */
export function simulator(visit: Visit): Html {
  const { opensOn, results } = visit.states.simulator;
  // The left-over result comes from a form with just a hero at health 90. It names no troops,
  // movement or defender, so simulate takes it as a raid by the hero alone against an empty side
  // of tribe 4.
  const combat = html`
  ${combatForm(visit)}
  <button type="button" id="simulate" disabled>Simulate</button>
  <div class="results">${results === 'leftOver' && simulate(visit.world, new URLSearchParams({ hero: 'true', health: '90' }))}</div>
`;
  const times = travelTimes(visit.world);
  // The order in the pair decides: the first is rendered in place, the second goes into the
  // template, where the browser keeps it inert.
  const [shown, waiting] = opensOn === 'combat' ? [combat, times] : [times, combat];
  const active = (screen: string) => opensOn === screen && html` class="active"`;
  return html`<div id="rallyPointSimulators">
  <div class="subTabs"><div class="subTabs_tabs"><a${active('combat')}>Combat simulator</a><a${active('travelTimes')}>Travel times</a></div></div>${shown}<template>${waiting}</template></div>
<script>
RallyPointSimulators.render({ combatSimulator: ${json(gameData(visit.world))} });
</script>`;
}

function combatForm({ world, village, states }: Visit): Html {
  const { tribe } = world.player;
  // A count of 0 or a missing one leaves the field blank. The inputs carry their unit key in
  // data-t and have no name, so the browser would not include them if it submitted the form by
  // itself.
  const inputs = (countOf: (key: UnitKey) => number | undefined) => html`
        <tr class="troopUnits">${SOLDIERS.map(
          (key) => html`
          <td><input type="text" data-t="${key}" value="${countOf(key) || ''}"></td>`,
        )}
        </tr>`;
  const icons = (of: Tribe) => html`
        <tr class="troopIcons">${SOLDIERS.map((key) => html`<td><i class="unit ${unitClass(of, key)}"></i></td>`)}</tr>`;
  // The attacker's fields start with the troops of the active village, the defender's blank. The
  // hero can be ticked if he is at home in that village. His inputs wait in a template and take no
  // part in the form until a script puts them there.
  return html`<form id="combatSimulatorForm">
    <div class="role attacker">
      <label><input type="radio" name="movement" value="attack" checked> Attack</label>
      <label><input type="radio" name="movement" value="raid"> Raid</label>
      <select name="village">${world.villages.map(
        ({ id, name }) => html`<option value="${id}" ${id === village.id && 'selected'}>${name}</option>`,
      )}</select>
      <div class="tribeSelection"><span class="active"><i class="tribeIcon bigTribe${tribe}"></i></span></div>
      <table class="troops attack"><tbody>${icons(tribe)}${inputs((key) => village.troops[key])}
      </tbody></table>
      <label><input type="checkbox" class="hero" name="hero" ${!village.troops[HERO] && 'disabled'}> Hero</label>
      <div class="heroAttributes"></div>
      <template class="heroInputs">${heroInputs(world, states.simulator.heroInputs === 'differing' ? EXTRA_POINTS : 0)}</template>
    </div>
    <div class="role defender">
      <div class="tribeSelection defender">${DEFENDERS.map(
        (of, index) => html`
        <span${index === 0 && html` class="active"`}><i class="tribeIcon bigTribe${of}"></i></span>`,
      )}
      </div>
      <table class="troops defence"><tbody>${icons(1)}${inputs(() => 0)}
      </tbody></table>
    </div>
  </form>`;
}

/** What the form shows once the hero is ticked. */
function heroInputs({ hero }: World, extraPoints: number): Html {
  // The points field and the strength calculated beside it both use the raised number, so the form
  // is consistent in itself even when it differs from the script data.
  const points = hero.strengthPoints + extraPoints;
  const strength = STRENGTH_OF_ANY_HERO + points * STRENGTH_A_POINT;
  return html`
        <label>Health <input type="text" name="health" value="${hero.health}"></label>
        <label>Fighting strength <input type="text" name="strength" value="${points}"><span class="calculated">${strength}</span></label>
        <label>Off bonus <input type="text" name="offPoints" value="${hero.offPoints}"><span class="calculated">${(hero.offPoints * OFF_PERCENT_A_POINT).toFixed(1)}%</span></label>
        <label><input type="checkbox" name="horse" ${hero.mounted && 'checked'}> Horse</label>`;
}

/** The same hero and troops as script data. */
function gameData({ player, hero, villages }: World) {
  // An effect without value gives an empty list, and selectedItemEffects leaves out slots with an
  // empty list. A hero whose item strength is 0 therefore has no rightHand entry at all.
  const effect = (effectType: string, value: number) =>
    value > 0 ? [{ effectType, sign: true, value, unit: null, tribeId: null, unitId: null }] : [];
  const items = {
    rightHand: effect('MORE_FIGHTING_STRENGTH', hero.itemStrength),
    body: effect('LESS_DAMAGE', hero.damageReduction),
  };
  // All unit keys are written out, with 0 for those the village lacks, so a reader of the data
  // need not handle gaps.
  const own = ({ troops }: Village) => ({
    amounts: Object.fromEntries(UNIT_KEYS.map((key) => [key, troops[key] ?? 0])),
  });
  return {
    playerData: {
      tribe: player.tribe,
      hero: {
        health: hero.health,
        strength: hero.strengthPoints,
        offPoints: hero.offPoints,
        defPoints: hero.defPoints,
        horse: hero.mounted,
        selectedItemEffects: Object.fromEntries(Object.entries(items).filter(([, effects]) => effects.length > 0)),
      },
      troops: Object.fromEntries(villages.map((village) => [village.id, { own: own(village) }])),
      villages: villages.map(({ id, name }) => ({ did: id, name })),
    },
    gameData: { bonus: { power: { default: STRENGTH_A_POINT } } },
  };
}

function travelTimes({ player, speed }: World): Html {
  // The unit's own speed is multiplied by the world's: a unit of speed 6 covers 18 fields an hour
  // in a world of speed 3.
  const row = (key: UnitKey) => {
    const unit = unitOf(player.tribe, key);
    return html`
    <tr><td><i class="unit ${unitClass(player.tribe, key)}"></i> ${unit.name}</td><td>${amount(unit.speed * speed)}</td></tr>`;
  };
  return html`
  <table class="travelTimes"><tbody>
    <tr><th>Troops</th><th>Fields an hour</th></tr>${SOLDIERS.map(row)}
  </tbody></table>
`;
}
