/** The game's forms written by hand, with what the practice world never shows. A case changes one piece of them. */

const TEN = Array.from({ length: 10 }, (_, index) => index + 1);
/**
 * Joins with an empty string, because the array inside a template literal would otherwise put
 * commas between the cells.
 */
const each = (write: (column: number) => string) => TEN.map(write).join('');
const hidden = (name: string, value: string | number) => `<input type="hidden" name="${name}" value="${value}">`;

/**
 * Two links to the same tile that differ only in eventType=4, so a reader has to tell the raid
 * from the plain send by that parameter. Adding it to the first link makes two raid links.
 */
export const TILE_DIALOG = `<div id="tileDetails"><a href="/build.php?gid=16&tt=2&targetMapId=77">Send</a>
  <a href="/build.php?gid=16&tt=2&eventType=4&targetMapId=77">Raid</a></div>`;

/**
 * Carries the awkward values that a clean form must still pass with: a count of " 0 " with spaces,
 * a disabled unit without a link, and a hero count wrapped in invisible direction marks. Village 7
 * is the active one and raid is already chosen.
 */
export const SEND_FORM = `<div class="villageList"><div class="listEntry village active" data-did="7"></div></div>
<div class="a2b"><form action="/build.php?gid=16&tt=2"><table id="troops"><tr>
  <td><img class="unit u1"><input name="troop[t1]" value=" 0 "><a href="#">1.120</a></td>
  <td><img class="unit u2"><input name="troop[t2]" class="disabled"><span class="none">0</span></td>
  <td><img class="unit uhero"><input name="troop[t11]" value=""><a href="#">\u202d1\u202c</a></td></tr></table>
  <input id="enterVillageName" value=""><input id="xCoordInput" value="-3"><input id="yCoordInput" value="4">
  <input type="radio" name="eventType" value="3"><input type="radio" name="eventType" value="4" checked>
  <button id="ok"></button></form></div>`;

/**
 * The target stands here twice, in the hidden x and y and in the map link, and the village twice,
 * in the action value and in villageId. A case can therefore make one copy disagree with the
 * other. Columns t1 to t10 are 0 and t11, the hero, is 1.
 */
export const CONFIRM_PAGE = `<div class="a2b"><form id="troopSendForm">${hidden('action', 'troopsSend/7/99')}
  ${hidden('eventType', 4)}${hidden('x', -3)}${hidden('y', 4)}${hidden('redeployHero', '')}
  ${hidden('troops[0][villageId]', 7)}${each((unit) => hidden(`troops[0][t${unit}]`, 0))}${hidden('troops[0][t11]', 1)}
  <table id="short_info"><tr><td><a href="karte.php?x=-3&y=4">Oase</a></td></tr>
  <tr><th>Spieler</th><td><strong>Natur</strong></td></tr></table>
  <button id="confirmSendTroops"></button></form></div>`;

/**
 * Fills the first column alone. Attacker and defender both use data-t="t1" to "t10", and the
 * attacker's table comes first in the page, so a change written as text reaches the attacker's
 * field.
 */
const counts = (first: string) =>
  `<tr class="troopUnits">${each((unit) => `<td><input data-t="t${unit}" value="${unit === 1 ? first : ''}"></td>`)}</tr>`;
/**
 * The columns count on from the given number: 20 gives u21 to u30, 30 gives u31 to u40. The extra
 * markup becomes an eleventh cell.
 */
const icons = (from: number, more = '') =>
  `<tr class="troopIcons">${each((unit) => `<td><i class="unit u${from + unit}"></i></td>`)}${more}</tr>`;
/**
 * A hero of '0' still gets its cell, since a string that is not empty counts as true. The cell's
 * class joins the row's name with Hero, as in troopsLossHero, which lets a case address one hero
 * cell by text.
 */
const row = (name: string, first: string, hero?: string) =>
  `<tr class="${name}">${each((unit) => `<td class="unit${unit}"><span>${unit === 1 ? first : 0}</span></td>`)}${
    hero ? `<td class="unit11 ${name}Hero"><span>${hero}</span></td>` : ''
  }</tr>`;

/**
 * The numbers agree with each other, so one changed number is enough to break a rule: 2500 less
 * 1000 leaves 1500, a loss of 0.4, health falls from 90 to 78, and the rewards 10, 20, 30 and 40
 * make 100. The thousands are grouped in three ways, with a point, a narrow space and a comma.
 */
const RESULTS = `<div class="resultActionWrapper">${hidden('eventType', 4)}</div>
<table class="result attack tribe3">${icons(20, '<td><i class="unit uhero"></i></td>')}
  ${row('troopsInitial', '0', '1')}${row('troopsLoss', '0', '0')}${row('troopsResult', '0', '1')}
  <tr class="combatReportLine"><td><i class="hero_health"></i>Hero\u2019s health lowered\u00a0from \u202d90\u202c to 78</td></tr></table>
<table class="result defence tribe4">${icons(30)}
  ${row('troopsInitial', '2.500')}${row('troopsLoss', '\u2212 1\u202f000')}${row('troopsResult', '1,500')}</table>
<table class="combatStatistics"><tr><th>Strength</th><td><i class="offence_medium"></i><b class="value">8,350</b></td>
  <td><i class="defence_medium"></i><b class="value">2140</b></td></tr></table>
<div class="additionalRewards">${[1, 2, 3, 4].map((resource) => `<p class="inlineIcon"><i class="r${resource}"></i><b class="value">${resource}0</b></p>`).join('')}</div>`;

/**
 * Results that are not empty also disable the button, which is how the page looks after a press.
 * An empty string leaves the button enabled and the results box empty.
 */
const simulator = (results: string) => `<div id="rallyPointSimulators"><form id="combatSimulatorForm">
<div class="role attacker">
  <input type="radio" name="movement" value="attack"><input type="radio" name="movement" value="raid" checked>
  <select name="village"><option value="">none</select><select name="allyBonus"><option value="2">2 %</select>
  <select name="artefact_spy"><option value="5"></select><input name="brewery" value=" 3 "><input type="checkbox" name="celebration">
  <table class="troops attack">${counts('')}<tr class="troopLevels"><td><input type="text" value="20"></td></tr></table>
  <input type="checkbox" class="hero" name="hero" checked>
  <div class="heroAttributes"><input name="health" value="90"><label><input name="strength" value="100"><span class="calculated">8100</span></label>
    <label><input name="offPoints" value="62"><span class="calculated">\u202d12.4 %\u202c</span></label><input type="checkbox" name="horse">
    <div class="equipment"><div class="slot"><i class="item7"></i></div><div class="dropdown"><p class="entry selected">Sword of Ada</p></div></div></div></div>
<div class="role defender"><div class="tribeSelection defender"><span class="active"><i class="tribeIcon bigTribe4"></i></span></div>
  <table class="troops defence">${icons(30)}${counts('2500')}</table></div></form>
<button id="simulate"${results && ' disabled'}>Simulate</button><div class="results">${results}</div></div>`;

export const SIMULATOR_RESULT = simulator(RESULTS);

/** Holds 2,500 rats against the hero already, and shows the result above when Simulate is pressed. */
export const PREPARED_SIMULATOR = `${simulator('')}<template>${RESULTS}</template><script>
simulate.onclick = () => {
  document.querySelector('.results').innerHTML = document.querySelector('template').innerHTML;
  simulate.disabled = true;
};</script>`;

export type Change = [from: string | RegExp, to: string];

/**
 * Applies the changes in order, each to the text the one before it left. A string replaces its
 * first occurrence only; a pattern with the g flag replaces all of them, and /$/ appends to the
 * end.
 */
export function changed(markup: string, ...changes: Change[]): string {
  return changes.reduce((text, [from, to]) => {
    // A change that no longer fits the markup would leave the good page in place, and its case
    // would test nothing. Throwing names the piece that was not found.
    if (text.replace(from, to) === text) throw new Error(`Nothing to change: ${from}`);
    return text.replace(from, to);
  }, markup);
}
