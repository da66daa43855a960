/*
 * Runs the hero's raid checks and the simulator against handwritten pages in one real browser tab.
 * Each case changes a piece of a good page, loads it, lets the program's own readers collect what
 * they see, and compares the verdict with the expected reason. The unchanged page comes first in
 * the tables for the way to Confirm, to prove that a refusal comes from the change. The
 * simulator's form is also driven with real input, and there the number of presses on Simulate
 * matters as much as the reason. The cases share the tab, so they have to run one after another.
 */
import type { Browser, Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { readRaidLinksInPage } from '../src/modules/hero/send/raidLinks.page.ts';
import { proveConfirmPage, proveRaidLink, proveSendForm } from '../src/modules/hero/send/sendProofs.ts';
import { simulatorDetailText } from '../src/modules/hero/simulator/detailText.ts';
import { summarizeSimulatorEvidence } from '../src/modules/hero/simulator/evidenceSummary.ts';
import { SIMULATOR_SELECTORS } from '../src/modules/hero/simulator/form/simulatorSelectors.ts';
import { readSimulatorResultEvidenceInPage } from '../src/modules/hero/simulator/result/simulatorResult.page.ts';
import { parseSimulatorResultEvidence } from '../src/modules/hero/simulator/result/simulatorResult.ts';
import type { SimulationOptions } from '../src/modules/hero/simulator/simulationTypes.ts';
import { runOasisSimulation } from '../src/modules/hero/simulator/simulatorRun.ts';
import { TIMING } from '../src/modules/hero/state/hero.fixture.ts';
import { SEND_SELECTORS } from '../src/modules/rallyPoint/selectors.ts';
import { readConfirmPage, readSendForm } from '../src/modules/rallyPoint/sendPages.ts';
import { asGamePage } from '../src/utils/gamePage.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { launchBrowser } from './browser.fixture.ts';
import {
  type Change,
  CONFIRM_PAGE,
  changed,
  PREPARED_SIMULATOR,
  SEND_FORM,
  SIMULATOR_RESULT,
  TILE_DIALOG,
} from './heroSendMarkup.fixture.ts';

/**
 * Agrees with the fixture: 77 is the targetMapId of the dialog's links, and -3 and 4 are the
 * coordinates in both forms. The village is a string, like the data-did it is compared with.
 */
const EXPECTED = { target: { x: -3, y: 4, mapId: 77 }, expectedHomeVillageId: '7' };
const PATIENT = { timeoutMs: 30_000 };

let browser: Browser;
let tab: Page;

beforeAll(async () => {
  browser = await launchBrowser();
  tab = await browser.newPage();
  // The pace is state of the imported module, not of this tab, so it is put back to 1 at the end.
  setHumanPace(50);
  vi.spyOn(console, 'log').mockImplementation(() => {});
});
afterAll(async () => {
  setHumanPace(1);
  vi.restoreAllMocks();
  await browser.close();
});

/**
 * Loads a fresh document over the last case's page, so no typed value or handler carries over.
 * Without changes the markup goes in as it is.
 */
async function show(markup: string, ...changes: Change[]) {
  await tab.setContent(changed(markup, ...changes));
  return asGamePage(tab);
}

describe('the way to Confirm', () => {
  // The address cases hold the proof to exact values: a link to another host does not count as a
  // raid link, and map id 771 is not accepted for 77 although it begins with the same digits.
  test.each<[string | null, ...Change[]]>([
    [null],
    ['DIALOG_NOT_UNIQUE', [/$/, '<div id="tileDetails"></div>']],
    ['RAID_LINK_MISSING', [/"\/build/g, '"https://elsewhere.test/build']],
    ['RAID_LINK_NOT_UNIQUE', ['tt=2&target', 'tt=2&eventType=4&target']],
    ['RAID_LINK_TARGET_MISMATCH', ['4&targetMapId=77', '4&targetMapId=771']],
    ['RAID_LINK_TARGET_MISMATCH', [/gid=16/g, 'gid=17']],
  ])('the dialog: %s', async (reason, ...changes) => {
    await show(TILE_DIALOG, ...changes);
    // The function is sent into the page as source text, so it cannot reach this module's imports;
    // the selectors have to travel as its argument.
    const links = await tab.evaluate(readRaidLinksInPage, SEND_SELECTORS);
    // A null reason stays null here and means that the proof found nothing to object to. Any other
    // reason gets its prefix.
    expect(proveRaidLink(links, EXPECTED.target)).toBe(reason && `HERO_SEND_${reason}`);
  });

  // Some rows hold two changes to fix the order or the exact condition. A wrong x together with a
  // filled village name must give the target mismatch, so the target is judged before the
  // prefilled fields. Moving the check mark to value 3 is refused, and so is a raid choice that is
  // checked but disabled.
  test.each<[string | null, ...Change[]]>([
    [null],
    ['HERO_SEND_FORM_SHAPE_UNEXPECTED', [/$/, '<div id="tileDetails"></div>']],
    ['HERO_SEND_FORM_SHAPE_UNEXPECTED', ['tt=2', 'tt=99']],
    ['HERO_SEND_FORM_SHAPE_UNEXPECTED', ['</form>', '<button id="ok"></button></form>']],
    ['HERO_SEND_FORM_SHAPE_UNEXPECTED', ['id="enterVillageName"', '']],
    ['HERO_SEND_FORM_SHAPE_UNEXPECTED', ['unit u2', 'unit uhero']],
    ['HERO_SEND_FORM_TARGET_MISMATCH', ['"-3"', '"3"'], ['Name" value="', 'Name" value="Oak']],
    ['HERO_SEND_FORM_PREFILLED', ['Name" value="', 'Name" value="Oak']],
    ['HERO_SEND_FORM_PREFILLED', ['" 0 "', '"1"']],
    ['HERO_SEND_FORM_PREFILLED', ['t11]" value="', 't11]" value="1']],
    ['HERO_SEND_FORM_EVENT_TYPE_NOT_RAID', [' checked', ''], ['"3"', '"3" checked']],
    ['HERO_SEND_FORM_EVENT_TYPE_NOT_RAID', [' checked', ' checked disabled']],
    ['HERO_NOT_IN_VILLAGE', [/<td><img class="unit uhero".*?<\/td>/, '']],
    ['HERO_SEND_HERO_INPUT_DISABLED', ['t11]"', 't11]" class="disabled"']],
    ['HERO_SEND_HERO_NOT_AVAILABLE', [/<a href="#">\u202d1\u202c<\/a>/, '<span class="none">0</span>']],
    [
      'HERO_SEND_ACTIVE_VILLAGE_UNPROVEN',
      ['</div>', '</div><div class="listEntry village active" data-did="8"></div>'],
    ],
    ['HERO_SEND_ACTIVE_VILLAGE_MISMATCH', ['data-did="7"', 'data-did="8"']],
  ])('the form: %s %j', async (reason, ...changes) => {
    expect(proveSendForm(await readSendForm(await show(SEND_FORM, ...changes), PATIENT), EXPECTED)).toBe(reason);
  });

  // The second row passes: an action value that names no village is accepted, while one that names
  // village 8 is refused. A second troops group is refused even with a count of 0, and
  // redeployHero must be present and empty, so renaming the field fails just as filling it does. A
  // blank owner is not taken for nature.
  test.each<[string | null, ...Change[]]>([
    [null],
    [null, ['troopsSend/7/99', 'send-99']],
    ['SHAPE_UNEXPECTED', ['<table', '<input type="hidden" name="x" value="-3"><table']],
    ['SHAPE_UNEXPECTED', ['[t5]', '[t55]']],
    ['SHAPE_UNEXPECTED', ['</form>', '</form><table id="troops"></table>']],
    ['EVENT_TYPE_NOT_RAID', ['Type" value="4', 'Type" value="3']],
    ['TARGET_MISMATCH', ['"y" value="4', '"y" value="5']],
    ['TARGET_MISMATCH', ['php?x=-3', 'php?x=3']],
    ['NOT_HERO_ONLY', ['<table', '<input type="hidden" name="troops[1][t1]" value="0"><table']],
    ['NOT_HERO_ONLY', ['<table', '<input type="hidden" name="troops[0][t12]" value="1"><table']],
    ['HERO_COUNT_NOT_ONE', ['t11]" value="1', 't11]" value="2']],
    ['VILLAGE_MISMATCH', ['Id]" value="7', 'Id]" value="8']],
    ['VILLAGE_MISMATCH', ['troopsSend/7', 'troopsSend/8']],
    ['REDEPLOYS_HERO', ['Hero" value="', 'Hero" value="1']],
    ['REDEPLOYS_HERO', ['redeployHero', 'other']],
    ['TARGET_NOT_NATURE', ['Natur', '<a href="/profile/5">Osric</a>']],
    ['TARGET_NOT_NATURE', ['Natur', ' ']],
    ['BUTTON_NOT_UNIQUE', ['</form>', '<button id="confirmSendTroops"></button></form>']],
  ])('the confirmation: %s %j', async (reason, ...changes) => {
    const confirm = await readConfirmPage(await show(CONFIRM_PAGE, ...changes), PATIENT);
    expect(proveConfirmPage(confirm, EXPECTED)).toBe(reason && `HERO_SEND_CONFIRM_${reason}`);
  });
});

describe("the simulator's result", () => {
  // Both cells change together, so the hero's column still adds up: 1 at the start less 1 lost
  // leaves 0.
  const HERO_FALLS: Change[] = [
    ['LossHero"><span>0', 'LossHero"><span>1'],
    ['ResultHero"><span>1', 'ResultHero"><span>0'],
  ];

  // Reading happens in the page and judging happens here, so the evidence crosses between them as
  // plain data.
  async function parse(changes: Change[]) {
    await show(SIMULATOR_RESULT, ...changes);
    return parseSimulatorResultEvidence(await tab.evaluate(readSimulatorResultEvidenceInPage, SIMULATOR_SELECTORS));
  }

  // These reasons discard the whole result. The Simulate button tells whether the result belongs
  // to the present inputs: enabled means stale, and a missing button leaves it unproven. An input
  // of 2501 contradicts the reported 2.500, while 2.50 is no properly grouped number and cannot be
  // compared at all.
  test.each<[string, ...Change[]]>([
    ['page-markers-missing', ['combatSimulatorForm', 'other']],
    ['results-missing', ['result defence', 'other']],
    ['freshness-unproven', ['id="simulate"', '']],
    ['stale', [' disabled', '']],
    ['inputs-mismatch', ['value="2500"', 'value="2501"']],
    ['inputs-unverifiable', ['2.500', '2.50']],
    ['movement-unreadable', ['"raid" checked', '"raid"']],
    ['event-type-unreadable', ['Type" value="4', 'Type" value="']],
    ['movement-not-raid', ['Type" value="4', 'Type" value="3']],
  ])('is refused: %s', async (reason, ...changes) => {
    expect(await parse(changes)).toMatchObject({ ok: false, reason: `simulator-result-${reason}` });
  });

  // Here the result is kept and only the doubtful fields become null, each with its reason under
  // its own name. The third column also pins what else must fall or survive: with the health line
  // unreadable, 90 still comes from the form, but the health afterwards is null. A fall to 91 from
  // 90 is implausible, and a fall to 0 contradicts a hero whose row says it lived.
  test.each<[field: string, reason: string, reading: object, ...Change[]]>([
    ['attackerUnits.wounded', 'unit-row-missing', { heroHealthLoss: 12, defenderLossFraction: 0.4, rewardTotal: 100 }],
    ['heroHealthLoss', 'language-dependent', { heroHealthBefore: 90, heroHealthAfter: null }, ['lowered', 'sank']],
    ['heroHealthBefore', 'sources-disagree', { heroHealthAfter: null }, ['value="90"', 'value="85"']],
    ['heroHealthAfter', 'implausible', { heroHealthLoss: null }, ['to 78', 'to 91']],
    ['heroSurvived', 'contradicted', { heroHealthBefore: 90, heroHealthAfter: null }, ['to 78', 'to 0']],
    ['heroHealthLoss', 'contradicted', { heroSurvived: null }, ...HERO_FALLS],
    ['heroHealthAfter', 'line-missing', { heroSurvived: false }, ['hero_health', 'other'], ...HERO_FALLS],
    ['heroSurvived', 'column-unproven', { heroHealthBefore: null }, ['uhero', 'u11']],
    ['heroSurvived', 'not-in-attack', { heroHealthLoss: null }, ['InitialHero"><span>1', 'InitialHero"><span>0']],
    ['defenderKilled', 'rows-inconsistent', { defenderKilledTotal: null }, ['1,500', '1,499']],
    ['defenderLossFraction', 'loss-sign-unexpected', { defenderInitial: { u31: 2_500 } }, ['\u2212 ', '']],
    ['defenderInitial', 'icons-unreadable', { defenderKilled: null }, [/unit u40/g, 'unit']],
    ['attackerStrength', 'strength-unreadable', { defenderStrength: null }, ['defence_medium', 'offence_medium']],
    ['rewardPerResource.clay', 'reward-unreadable', { rewardTotal: null }, ['"r1"', '"r2"']],
    ['rewardPerResource', 'rewards-absent', { rewardPerResource: { crop: null } }, ['additionalRewards', '']],
    ['attackerTribe', 'tribe-unreadable', { defenderTribe: 4 }, [' tribe3', '']],
  ])('leaves %s open: %s', async (field, reason, result, ...changes) => {
    // The field is used as one literal key, dots included, so rewardPerResource.clay is not a path
    // into a nested object.
    expect(await parse(changes)).toMatchObject({ result, unknown: { [field]: expect.stringContaining(reason) } });
  });
});

describe("the simulator's form", () => {
  // Text in the attacker's first field makes the run clear it, and that gives the page input
  // events before the prepared form is checked.
  const WITH_TROOPS: Change = ['"t1" value=""', '"t1" value="many"'];
  // An empty defender field forces the run to type the animals, which the good page makes
  // needless.
  const NO_RATS: Change = ['value="2500"', 'value=""'];
  // Cancelling the click keeps the browser from ticking the box or choosing the radio, so the
  // control looks usable but never changes.
  const DEAD = 'onclick="return false"';
  // Input events bubble up to the form, so the handler runs on each of them, not just the first.
  // Inside it, bare names such as movement, hero and querySelector resolve on the form itself.
  const onFirstKey = (spoil: string): Change => ['<form', `<form oninput="${spoil}"`];

  // The given options are spread last and replace whole entries. A case that passes its own
  // timings therefore loses the waits set here, which the two exact time limits below depend on.
  async function simulate(changes: Change[], options: Partial<SimulationOptions> = {}) {
    // Short waits for the page, its inputs and the result let the cases that wait in vain end
    // within seconds; the adapter's own limits stay wide.
    const waits = { simulatorPageTimeoutMs: 2_000, simulatorInputTimeoutMs: 2_000, simulatorResultTimeoutMs: 3_000 };
    return runOasisSimulation(await show(PREPARED_SIMULATOR, ...changes), {
      animals: { u31: 2_500 },
      shouldStop: () => null,
      remainingMs: () => 600_000,
      timings: { ...TIMING, ...waits, adapterReadTimeoutMs: 20_000, adapterClickDeadlineMs: 20_000 },
      openRallyPoint: async () => ({ success: true, tab: 'simulator', url: '' }),
      ...options,
    });
  }

  // The form already holds 2500 rats, the ticked hero and the raid choice, so every action but the
  // press must stay at zero.
  test('that is prepared already gets one press, and none of its texts reaches the summary', async () => {
    const run = await simulate([]);
    expect(run.evidence).toMatchObject({
      simulatorHeroInputs: { equipmentSlots: ['item7'], equipmentSelected: ['Sword of Ada'] },
      simulatorContext: { allyBonus: '2', artefactSpy: '5', brewery: '3', celebration: false, troopLevels: ['20'] },
    });
    const summary = summarizeSimulatorEvidence(run);
    expect(summary).toMatchObject({
      ok: true,
      simulatorHero: null,
      simulatorHeroInputs: { horse: false, offBonusPercent: 12.4 },
      actions: { raidClicked: false, natureClicked: false, heroClicked: false, defenderTyped: 0, simulateClicks: 1 },
    });
    // The evidence does hold the item's class and name, as shown above, so their absence here
    // proves that the summary drops them.
    expect(JSON.stringify(summary)).not.toMatch(/Sword|item7/);
  });

  // Ordered roughly by how far the run gets. The stages that begin with prepared catch a page that
  // changes while it is being filled: the handler removes the nature icon, puts troops back,
  // switches to attack or unticks the hero after that part was already in order. With maxlength 3
  // a typed 2500 cannot fit. The label Nature does not make up for a wrong unit icon.
  test.each<[string, string, ...Change[]]>([
    ['FORM_NOT_REACHED', 'combat-form', ['combatSimulatorForm', 'other']],
    ['FORM_SHAPE_UNEXPECTED', 'arrival', ['data-t="t3"', 'data-t="t2"']],
    ['FORM_SHAPE_UNEXPECTED', 'arrival', ['value="attack"', 'value="siege"']],
    ['RAID_NOT_SELECTED', 'raid', ['"raid" checked', `"raid" ${DEAD}`]],
    ['DEFENDER_NOT_NATURE', 'nature', ['bigTribe4', 'bigTribe1']],
    ['DEFENDER_NOT_NATURE', 'nature', ['unit u31', 'unit u1'], ['bigTribe4">', 'bigTribe4">Nature']],
    ['DEFENDER_TYPE_FAILED', 'defender-type', ['value="2500"', 'onfocus="this.blur()"']],
    ['HERO_CHECKBOX_DISABLED', 'hero', ['"hero" checked', '"hero" disabled']],
    ['HERO_NOT_TICKED', 'hero', ['"hero" checked', `"hero" ${DEAD}`]],
    ['HERO_ATTRIBUTES_MISSING', 'hero', ['name="health"', '']],
    ['ATTACKER_CLEAR_FAILED', 'attacker-clear', ['"t1" value=""', '"t1" value="5" onfocus="this.blur()"']],
    ['DEFENDER_NOT_NATURE', 'prepared-nature', NO_RATS, onFirstKey("querySelector('.bigTribe4')?.remove()")],
    ['ATTACKER_PREFILLED', 'prepared-attacker', NO_RATS, onFirstKey("querySelector('[data-t]').value = 5")],
    ['DEFENDER_MISMATCH', 'prepared-defender', ['value="2500"', 'maxlength="3"']],
    ['RAID_NOT_SELECTED', 'prepared-raid', WITH_TROOPS, onFirstKey("movement.value = 'attack'")],
    ['HERO_NOT_TICKED', 'prepared-hero', WITH_TROOPS, onFirstKey('hero.checked = false')],
    ['HERO_ATTRIBUTES_MISSING', 'prepared-hero', ['value="100"', 'value=""']],
    ['SIMULATE_NOT_READY', 'simulate-ready', ['id="simulate"', 'id="simulate" disabled']],
    ['CLICK_POINT_NOT_ON_TARGET', 'simulate', [/$/, '<div style="position:fixed;inset:0"></div>']],
    ['RESULT_NOT_REACHED', 'simulate', ['simulate.disabled = true;', '']],
    ['RESULT_REFUSED', 'result', ['2.500', '2.400']],
    ['DEFENDER_NOT_NATURE', 'result', [' tribe4', '']],
  ])('is refused with %s at %s', async (reason, stage, ...changes) => {
    // The simulate stage covers two endings: a covered button is never pressed, while a page that
    // keeps its button enabled was pressed and gave no finished result. The stage alone cannot
    // tell them apart, so the reason decides.
    const simulateClicks = reason === 'RESULT_NOT_REACHED' || stage === 'result' ? 1 : 0;
    expect(await simulate(changes)).toMatchObject({
      reasonCode: `HERO_SIM_${reason}`,
      stage,
      reading: null,
      evidence: { actions: { simulateClicks } },
    });
  });

  // Full codes are given because not all of them share the simulator's prefix. A stop reason of
  // OASIS_YIELDED comes back unchanged, while the plain word stop becomes STOP_REQUESTED. The
  // animal counts mark both ends of the range: 0 is too few and 10,000,000 too many.
  test.each<[string, string, Partial<SimulationOptions>, ...Change[]]>([
    ['HERO_SIM_ANIMALS_INVALID', 'input', { animals: { u31: 0 } }],
    ['HERO_SIM_ANIMALS_INVALID', 'input', { animals: { u31: 10_000_000 } }],
    ['HERO_SIM_TIMING_INVALID', 'input', { timings: { ...TIMING, adapterReadTimeoutMs: 0 } }],
    ['OASIS_YIELDED', 'navigation', { shouldStop: () => 'OASIS_YIELDED' }],
    ['STOP_REQUESTED', 'navigation', { shouldStop: () => 'stop' }],
    ['HERO_SIM_PAGE_ERROR', 'navigation', { openRallyPoint: () => Promise.reject(new TypeError('Oakford')) }],
    ['OASIS_SESSION_CAP', 'arrival', { remainingMs: () => -1 }, WITH_TROOPS],
    ['OASIS_SESSION_CAP', 'lock-cap', { timings: TIMING, remainingMs: () => 14_619 }],
  ])('is left alone with %s at %s', async (reasonCode, stage, options, ...changes) => {
    const run = await simulate(changes, options);
    // No press and no cleared field: the run has to end before it alters the attacker's troops.
    expect(run).toMatchObject({ reasonCode, stage, evidence: { actions: { simulateClicks: 0, attackerCleared: [] } } });
  });

  // Half a millisecond short of the 22370 that one clear and the rest of the run need. The text
  // shows 22369, since rounding up would print two equal numbers beside a refusal. The field's
  // word many is no count and reads N.A., and u31 appears as t1 because it is the first of the
  // defender's ten columns.
  test('is not begun when the hold is too short for its clears, and says how far it got', async () => {
    const run = await simulate([WITH_TROOPS], { timings: TIMING, remainingMs: () => 22_369.5 });
    expect(run.reasonCode).toBe('HERO_SIM_ATTACKER_TOO_MANY');
    expect(simulatorDetailText(summarizeSimulatorEvidence(run))).toBe(
      'stage=arrival | attacker arrival t1=N.A. | to clear 1 cleared - | attacker prepared N.A. | ' +
        'defender expected t1=2500 seen N.A. | village selected none | nav ok | lock left 22369 ms need 22370 ms',
    );
  });
});
