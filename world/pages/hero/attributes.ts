/*
 * Draws the attributes tab: the hero's state, his figures, the points spent with their effect, and
 * the benefits of his equipment. `benefitsOf` is separate from the markup because the inventory
 * tab words its list with it too.
 */
import { amount, type Html, html } from '../../html.ts';
import { fighterOf, OFF_PERCENT_A_POINT } from '../../model/hero.ts';
import type { Hero } from '../../model/types.ts';
import type { Visit } from '../../visit.ts';
import { heroState } from './heroState.ts';

/**
 * Percent for one point, so 10 points show as `2.0%`.
 */
const DEF_PERCENT_A_POINT = 0.2;
const RESOURCES_A_POINT = 6;

/** The hero as he is, his attribute points and what his equipment adds. */
export function attributes(visit: Visit): Html {
  const { world, states } = visit;
  const { hero } = world;
  const stat = (icon: string, name: string, value: Html) => html`
      <div class="name"><i class="attribute${icon}_medium"></i>${name}</div>
      <div class="value">${value}</div>`;
  // The input holds the points spent, and the `denominator` beside it what they amount to, already
  // formatted by the caller.
  const ratio = (name: string, points: number, effect: string) => html`
    <div class="inputRatio">
      <input type="text" name="${name}" value="${points}"><span class="denominator"><span class="value">${effect}</span></span>
    </div>`;
  return html`<div class="heroAttributes">
    ${heroState(visit)}
    <div class="stats">${[
      stat('Health', 'Health', html`<strong>\u202D${hero.health}%\u202C</strong>`),
      stat('Experience', 'Experience', html`${amount(hero.experience)}`),
      stat('Speed', 'Speed', html`<strong>${hero.speed}</strong> fields per hour`),
    ]}
    </div>${[
      ratio('power', hero.strengthPoints, amount(fighterOf(world).strength)),
      ratio('offBonus', hero.offPoints, `${(hero.offPoints * OFF_PERCENT_A_POINT).toFixed(1)}%`),
      ratio('defBonus', hero.defPoints, `${(hero.defPoints * DEF_PERCENT_A_POINT).toFixed(1)}%`),
      ratio('productionPoints', hero.productionPoints, amount(hero.productionPoints * RESOURCES_A_POINT)),
    ]}
    <div class="pointsAvailable">${hero.freePoints}</div>
    <label><input type="checkbox" name="attackBehaviour" checked> Hide when attacked</label>
    <ul class="heroEquipmentBenefits">${benefitsOf(hero, states.hero.benefits === 'english').map(
      (text) => html`
      <li><span class="benefit">${text}</span></li>`,
    )}
    </ul>
  </div>`;
}

/**
 * Words the equipment as plain strings. The language defaults to English, so the `benefits` switch
 * matters just where a caller passes it on, as `attributes` does.
 */
export function benefitsOf(hero: Hero, inEnglish = true): string[] {
  // The texts bring their own leading space or percent sign, because they are joined straight to
  // the number: 15 gives `+15% experience`. The order here is the order on the page.
  const benefits: [value: number, english: string, german: string][] = [
    [hero.itemStrength, ' fighting strength', ' Kampfkraft'],
    [hero.damageReduction, ' damage reduction', ' Schadensreduktion'],
    [hero.itemHealth, ' health regeneration per day', ' Gesundheit pro Tag'],
    [hero.itemExperience, '% experience', '% Erfahrung'],
    [hero.itemReturnSpeed, '% return speed', '% schnellere Rückkehr'],
    [hero.itemMountedSpeed, ' speed for mounted hero', ' Tempo für berittene Helden'],
  ];
  // A value of 0 means no line at all, not `+0`.
  const given = benefits.filter(([value]) => value > 0);
  const mount = inEnglish ? 'Mounts hero' : 'Held ist beritten';
  // The mount has no number and comes last; a hero with no items and no mount gives an empty list.
  return [
    ...given.map(([value, english, german]) => `+${value}${inEnglish ? english : german}`),
    ...(hero.mounted ? [mount] : []),
  ];
}
