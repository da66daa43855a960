/*
 * Brings the combat form from whatever state it arrives in to the one wanted fight, then proves
 * the outcome from a fresh reading. The stages run in a fixed order: open the simulator, reach the
 * form, choose raid and nature, type the animals, tick the hero, clear the attacker's troops,
 * prove. Each stage writes its name into the shared evidence before it acts, so a refusal can be
 * traced to its place. Forms that have passed their proof are handed from step to step, and a
 * click is followed by a new reading.
 */
import { refuseUnless } from '../gate/stepRefusal.ts';
import {
  differingKeys,
  isNature,
  type ProvenForm,
  proveHeroReady,
  proveRaidOnly,
  proveShape,
} from './form/formProofs.ts';
import type { SideEvidence } from './simulationTypes.ts';
import { HERO_SIMULATOR_REASON as REASON, SIMULATOR_STAGE as STAGE } from './simulatorCodes.ts';
import { recordSides } from './simulatorEvidence.ts';
import { checkStop, press, proveClearsBudget, readForm, retype, type SimulatorRun } from './simulatorSteps.ts';

/** Leaves the combat form proven to hold the hero alone, raiding exactly these animals. Only what differs is touched. */
export async function prepareFight(run: SimulatorRun): Promise<void> {
  const { adapter, evidence } = run;
  await openSimulator(run);
  await reachCombatForm(run);

  evidence.stage = STAGE.ARRIVAL;
  const arrival = await recordForm(run, 'arrival');
  // The game fills the attacker's side with all the troops of the village.
  const toClear = differingKeys(arrival.attacker);
  evidence.attackerToClear = toClear;
  // Asked before the form's fields are touched, so that a run with too many fields to clear is
  // refused while the form is still as it arrived.
  proveClearsBudget(run, toClear.length);

  // Reads from the inside out: raid, then nature, then the animals. Each step returns the newest
  // proven form, so the animals are compared with the page as it stands after the clicks and not
  // with the arrival reading.
  await typeAnimals(run, await chooseNature(run, await chooseRaid(run, arrival)));
  await tickHero(run);

  // Asked again because the steps in between have taken time of their own.
  evidence.stage = STAGE.ATTACKER_BUDGET;
  proveClearsBudget(run, toClear.length);
  evidence.stage = STAGE.ATTACKER_CLEAR;
  for (const key of toClear) {
    await retype(run, () => adapter.clearAttackerUnit(key), REASON.ATTACKER_CLEAR_FAILED);
    // Noted only after the field is done, so that after a failure the list holds just the fields
    // that were really cleared.
    evidence.actions.attackerCleared.push(key);
  }
  await provePrepared(run);
}

async function openSimulator(run: SimulatorRun): Promise<void> {
  run.evidence.stage = STAGE.NAVIGATION;
  checkStop(run);
  const opening = await run.adapter.openSimulatorTab();
  // Recorded before the refusal below, so that the evidence keeps the code of a failed opening.
  run.evidence.navigation = { ok: opening.success, code: opening.success ? null : opening.code };
  refuseUnless(opening.success, REASON.SIMULATOR_NOT_OPENED);
  checkStop(run);
}

async function reachCombatForm(run: SimulatorRun): Promise<void> {
  const { adapter, evidence } = run;
  evidence.stage = STAGE.COMBAT_FORM;
  if (!(await adapter.waitForSimulatorForm())) {
    // The form may be absent because another sub-tab is open. Only a tab that is there and
    // inactive justifies a click: null means there is no such tab, and true means it is already
    // open, so clicking would bring nothing new.
    const { content } = await adapter.readSimulatorForm();
    refuseUnless(content?.combatSubTabActive === false, REASON.FORM_NOT_REACHED);
    await press(run, 'combatTabClicked', adapter.clickCombatSubTab, REASON.COMBAT_TAB_CLICK_FAILED);
    refuseUnless(await adapter.waitForSimulatorForm(), REASON.FORM_NOT_REACHED);
  }
  checkStop(run);
}

/**
 * A form that already stands on raid is passed on without a second reading, but the raid proof
 * runs in both cases.
 */
async function chooseRaid(run: SimulatorRun, before: ProvenForm): Promise<ProvenForm> {
  run.evidence.stage = STAGE.RAID;
  let form = before;
  if (!form.raidChecked) {
    await press(run, 'raidClicked', run.adapter.clickRaidRadio, REASON.RAID_CLICK_FAILED);
    form = await readForm(run);
  }
  proveRaidOnly(form);
  checkStop(run);
  return form;
}

async function chooseNature(run: SimulatorRun, before: ProvenForm): Promise<ProvenForm> {
  run.evidence.stage = STAGE.NATURE;
  let form = before;
  if (!isNature(form)) {
    // With no nature icon, or with two, there is no single element to click, so the step refuses
    // beforehand.
    refuseUnless(form.content.defenderNatureOptions === 1, REASON.DEFENDER_NOT_NATURE);
    await press(run, 'natureClicked', run.adapter.clickDefenderNature, REASON.NATURE_CLICK_FAILED);
    form = await readForm(run);
    refuseUnless(isNature(form), REASON.DEFENDER_NOT_NATURE);
  }
  checkStop(run);
  return form;
}

async function typeAnimals(run: SimulatorRun, form: ProvenForm): Promise<void> {
  const { adapter, evidence, expected } = run;
  evidence.stage = STAGE.DEFENDER_TYPE;
  // Fields that already hold the expected amount are left alone. A differing key without an
  // expected amount is set to 0.
  for (const key of differingKeys(form.defender, expected)) {
    await retype(run, () => adapter.typeDefenderUnit(key, expected[key] ?? 0), REASON.DEFENDER_TYPE_FAILED);
    evidence.actions.defenderTyped.push(key);
  }
  checkStop(run);
}

async function tickHero(run: SimulatorRun): Promise<void> {
  run.evidence.stage = STAGE.HERO;
  // Read afresh, because the form handed along the earlier steps dates from before the typing.
  const { heroChecked, heroEnabled } = await readForm(run);
  if (!heroChecked) {
    refuseUnless(heroEnabled, REASON.HERO_CHECKBOX_DISABLED);
    await press(run, 'heroClicked', run.adapter.clickHeroCheckbox, REASON.HERO_CLICK_FAILED);
    refuseUnless((await readForm(run)).heroChecked, REASON.HERO_NOT_TICKED);
  }
  // Waited for even when the box was ticked on arrival, since the final proof needs the hero's
  // fields.
  refuseUnless(await run.adapter.waitForHeroAttributes(), REASON.HERO_ATTRIBUTES_MISSING);
}

/**
 * All proofs look at one and the same snapshot, and the stage changes before each, so that a
 * refusal names the exact part that failed. No field is touched after this reading, which leaves
 * it as the last one read before a send.
 */
async function provePrepared(run: SimulatorRun): Promise<void> {
  const { evidence, expected } = run;
  evidence.stage = STAGE.PREPARED_FORM;
  const form = await recordForm(run, 'prepared');
  evidence.stage = STAGE.PREPARED_NATURE;
  refuseUnless(isNature(form), REASON.DEFENDER_NOT_NATURE);
  evidence.stage = STAGE.PREPARED_ATTACKER;
  refuseUnless(differingKeys(form.attacker).length === 0, REASON.ATTACKER_PREFILLED);
  evidence.stage = STAGE.PREPARED_DEFENDER;
  refuseUnless(differingKeys(form.defender, expected).length === 0, REASON.DEFENDER_MISMATCH);
  evidence.stage = STAGE.PREPARED_RAID;
  proveRaidOnly(form);
  evidence.stage = STAGE.PREPARED_HERO;
  proveHeroReady(form);
  evidence.stage = STAGE.SIMULATE_READY;
  refuseUnless(form.simulateEnabled, REASON.SIMULATE_NOT_READY);
  checkStop(run);
}

async function recordForm(run: SimulatorRun, moment: keyof SideEvidence): Promise<ProvenForm> {
  const reading = await run.adapter.readSimulatorForm();
  // The raw reading is stored before its shape is proven, so a form that fails the proof can still
  // be seen in the evidence.
  run.evidence.form[moment] = reading;
  const form = proveShape(reading);
  recordSides(run.evidence, moment, form, run.expected);
  return form;
}
