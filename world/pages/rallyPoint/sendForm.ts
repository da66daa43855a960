/*
 * Renders the first form of sending troops: a cell for each unit, the target and the kind of
 * sending. One function covers the blank form, the one aimed from the map and the one handed back
 * with a refusal, because posted entries win over the address, and the address over the defaults.
 * EVENT_TYPES links the form's numbers to the kinds of sending, and the confirmation form reads it
 * too.
 */
import { amount, type Html, html } from '../../html.ts';
import { pointOf } from '../../model/map.ts';
import { HERO, presentUnits, UNIT_KEYS, type UnitKey, unitClass, unitOf } from '../../model/units.ts';
import type { Visit } from '../../visit.ts';

export const SEND_ADDRESS = '/build.php?gid=16&tt=2';
export const EVENT_TYPES = [
  { value: '5', kind: 'support', name: 'Reinforcement' },
  { value: '3', kind: 'attack', name: 'Attack' },
  { value: '4', kind: 'raid', name: 'Raid' },
] as const;
const ROWS = [UNIT_KEYS.slice(0, 6), UNIT_KEYS.slice(6)];

/** Empty, aimed from the map, or with the entries of a refused form. */
export function sendForm({ world, village, query, form, states }: Visit, refusal?: string): Html {
  const aim = query.has('targetMapId') ? pointOf(Number(query.get('targetMapId'))) : null;
  // With neither a posted nor a linked value the first entry, Reinforcement, is ticked.
  const eventType = form.get('eventType') ?? query.get('eventType') ?? EVENT_TYPES[0].value;
  const { tribe } = world.player;
  const offered = presentUnits(village.troops).map(([key]) => key);
  // The units whose count link is marked dead: none, the first one present, or all that are
  // present.
  const dead = { work: [], firstDead: offered.slice(0, 1), dead: offered }[states.rallyPoint.countLinks];
  const isDead = (key: UnitKey) => dead.some((other) => other === key);
  const cell = (key: UnitKey) => {
    const count = village.troops[key] ?? 0;
    // Only the hero's cell disappears at 0; other units that are away keep a disabled input.
    if (key === HERO && count === 0) return null;
    const name = `troop[${key}]`;
    // A refused entry comes first, even an empty one. Otherwise prefilled puts the full count into
    // the first unit present and leaves the others blank.
    const entry = form.get(name) ?? (states.rallyPoint.sendForm === 'prefilled' && key === offered[0] ? count : null);
    return html`
        <td><img class="unit ${unitClass(tribe, key)}" alt="" title="${unitOf(tribe, key).name}">${
          count > 0
            ? html`<input type="text" name="${name}" value="${entry}" maxlength="${key === HERO ? 1 : 7}"> / <a href="#"${isDead(key) && ' data-dead'}>${key === HERO ? count : amount(count)}</a>`
            : html`<input type="text" name="${name}" value="" class="disabled" disabled> / <span class="none">0</span>`
        }</td>`;
  };
  // A coordinate posted empty stays empty, since the aim steps in only where the field was not
  // posted at all.
  return html`<div class="a2b">
  <form method="post" action="${SEND_ADDRESS}">
    <table id="troops"><tbody>${ROWS.map(
      (keys) => html`
      <tr>${keys.map(cell)}
      </tr>`,
    )}
    </tbody></table>
    <input type="text" id="enterVillageName" name="villageName" placeholder="Village" value="${form.get('villageName')}">
    <input type="text" id="xCoordInput" name="x" placeholder="x" value="${form.get('x') ?? aim?.x}" maxlength="4">
    <input type="text" id="yCoordInput" name="y" placeholder="y" value="${form.get('y') ?? aim?.y}" maxlength="4">${EVENT_TYPES.map(
      ({ value, name }) => html`
    <label><input type="radio" name="eventType" value="${value}" ${value === eventType && 'checked'}> ${name}</label>`,
    )}
    <button type="submit" id="ok">Send</button>
    ${refusal && html`<p class="error">${refusal}</p>`}
  </form>
</div>`;
}
