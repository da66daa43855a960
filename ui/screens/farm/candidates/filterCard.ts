/*
 * Ties the filter controls to one form object that the caller shares. An entry is written into
 * that object and then announced through onEdit; the card itself changes only when the caller runs
 * the returned draw function. That function reads choices and validity from the form, and options
 * and availability from the model.
 */
import { createChoices } from '../../../parts/choices.ts';
import { markInvalid, setAttribute, setDisabled, setHidden } from '../../../parts/draw.ts';
import { buttonById, byId, inputById, selectById } from '../../../parts/elements.ts';
import { type FarmCandidatesForm, getFarmCandidatesInvalidFields, MEASURE_CUSTOM } from './filterForm.ts';
import type { CandidatesModel } from './model.ts';

/** Writes what the owner enters into the form, and says so. Answers what draws the card. */
export function startFilterCard(form: FarmCandidatesForm, onEdit: () => void): (model: CandidatesModel) => void {
  const inputs = [
    ['distanceFrom', inputById('farmCandidatesDistanceFrom')],
    ['distanceTo', inputById('farmCandidatesDistanceTo')],
    ['populationFrom', inputById('farmCandidatesPopulationFrom')],
    ['populationTo', inputById('farmCandidatesPopulationTo')],
    ['customX', inputById('farmCandidatesCustomX')],
    ['customY', inputById('farmCandidatesCustomY')],
  ] as const;
  const scopes = [
    ['inactive', buttonById('farmCandidatesScopeInactive')],
    ['all', buttonById('farmCandidatesScopeAll')],
  ] as const;
  const minDays = selectById('farmCandidatesMinDays');
  const measure = selectById('farmCandidatesMeasureFrom');
  const selects = [
    ['minDays', minDays],
    ['measure', measure],
    ['sortBy', selectById('farmCandidatesSortBy')],
  ] as const;
  const withoutAlliance = inputById('farmCandidatesWithoutAlliance');
  const customFields = byId('farmCandidatesCustomFields');
  const daysNote = byId('farmCandidatesDaysNote');
  // These two selects have options that depend on the model, so each draw hands them their options
  // and the chosen value again.
  const drawMinDays = createChoices(minDays);
  const drawMeasure = createChoices(measure);
  // The form is changed in place before onEdit runs, so the callback already finds the new value
  // in it.
  const edit = (change: Partial<FarmCandidatesForm>) => {
    Object.assign(form, change);
    onEdit();
  };

  for (const [field, input] of inputs) {
    // Set once here and not in the draw function, so a redraw never overwrites what is being
    // typed.
    input.value = form[field];
    // A number field calls what it can't read empty, and that would take the bound away.
    input.addEventListener('input', () => edit({ [field]: input.validity.badInput ? '?' : input.value }));
  }
  for (const [field, select] of selects) select.addEventListener('change', () => edit({ [field]: select.value }));
  for (const [playerScope, button] of scopes) {
    // A press on the scope already chosen changes nothing and so does not call onEdit.
    button.addEventListener('click', () => playerScope !== form.playerScope && edit({ playerScope }));
  }
  withoutAlliance.checked = form.withoutAlliance;
  withoutAlliance.addEventListener('change', () => edit({ withoutAlliance: withoutAlliance.checked }));

  return (model) => {
    // Checked against the form as it is now, so the marks fit the latest entry even while the
    // model still rests on an older answer.
    const invalid = getFarmCandidatesInvalidFields(form);
    for (const [field, input] of inputs) markInvalid(input, invalid.includes(field));
    for (const [scope, button] of scopes) setAttribute(button, 'aria-pressed', String(scope === form.playerScope));
    drawMeasure(model.measureOptions, form.measure);
    drawMinDays(model.minDaysOptions, form.minDays);
    setDisabled(minDays, !model.daysFilterEnabled);
    setHidden(customFields, form.measure !== MEASURE_CUSTOM);
    setHidden(daysNote, !model.showDaysNote);
  };
}
