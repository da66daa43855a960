/*
 * Builds the table line in which the owner picks a mission and a number of scouts for an open
 * player. Its inputs write straight into the form object handed in, and whoever holds that same
 * object reads the entries from it later. Drawing renews the texts and the choice of mission, but
 * not the number.
 */
import { translate } from '../../../i18n/translate.ts';
import { createChoices } from '../../../parts/choices.ts';
import { setAttribute, setText } from '../../../parts/draw.ts';
import { make } from '../../../parts/elements.ts';
import type { Row } from '../../../parts/rows.ts';
import { FARM_SCOUT_MISSION_OPTIONS, type ScoutRowForm } from './scoutModel.ts';

/** The columns after the first that a table has besides those of growth. */
const FIXED_COLUMNS = 6;

/** Mission and number of scouts, for the villages of one player. What is entered goes into the form. */
export function createScoutControlsRow(uid: number, form: ScoutRowForm, growthColumns: number): Row<void> {
  const title = make('span', 'tl-label');
  const hint = make('span', 'tl-note');
  const mission = make('select', 'tl-input');
  // The number is filled in here only, from the form, so a redraw cannot disturb half-typed input.
  // The text is kept as typed and judged when the request is built.
  const count = Object.assign(make('input', 'tl-input tl-input--num'), { type: 'number', min: '1', value: form.count });
  const cell = make('td', '', make('div', '', title, mission, count, hint));
  const element = make('tr', 'tl-candidate-scouting', make('td'), cell);
  const drawMissions = createChoices(mission);
  // Together with the empty first cell this fills the whole line: with 3 growth columns it spans
  // 9.
  cell.colSpan = FIXED_COLUMNS + growthColumns;
  element.dataset.uid = String(uid);
  // The form is changed in place and must not be replaced by a copy, or the request would be built
  // from old entries.
  mission.addEventListener('change', () => Object.assign(form, { mission: mission.value }));
  count.addEventListener('input', () => Object.assign(form, { count: count.value }));

  return {
    element,
    draw() {
      const missions = FARM_SCOUT_MISSION_OPTIONS.map((value) => ({
        value,
        label: translate(`farm.scout.mission.${value}`),
      }));
      drawMissions(missions, form.mission);
      setText(title, translate('farm.scout.title'));
      setAttribute(mission, 'aria-label', translate('farm.scout.missionLabel'));
      setAttribute(count, 'aria-label', translate('farm.scout.countLabel'));
      setText(hint, translate('farm.scout.countHint'));
    },
  };
}
