/*
 * Works out which units a building row offers and how each is labelled. Units from the building's
 * state come first, a list by tribe and building type fills in when there are none, and every
 * option gets its label from unitLabel.
 */
import type { TrainingBuildingType } from '../../../../src/config/village.ts';
import { translate } from '../../../i18n/translate.ts';
import type { Choice } from '../../../parts/choices.ts';
import type { MilitaryDraftRow } from './draft.ts';
import { type EditorContext, findBuildingState } from './editorData.ts';

/** How many of a tribe's first six units go on foot; the others ride. */
const INFANTRY_BY_TRIBE: Readonly<Record<number, number>> = { 1: 3, 2: 4, 3: 2, 6: 3, 7: 2 };
const SOLDIERS = ['1', '2', '3', '4', '5', '6'];
const SIEGE_WEAPONS = ['7', '8'];

/** What the building's page has shown, else what the tribe trains there; never without the unit that is chosen. */
export function getUnitOptions(context: EditorContext, villageId: string, row: MilitaryDraftRow): Choice[] {
  const observed = findBuildingState(context.data, villageId, row)?.units;
  // Only a missing list falls back on the tribe; an observed list that is empty stays empty.
  const offered = observed ?? unitIdsFor(context.tribeId, row.type).map((unitId) => ({ unitId, name: null }));
  const current = row.unitId.trim();
  // The chosen unit is added at the end if nobody offers it, so that the select has an option to
  // show for it.
  const isOffered = current === '' || offered.some(({ unitId }) => unitId === current);
  return [...offered, ...(isOffered ? [] : [{ unitId: current, name: null }])].map(({ unitId, name }) => {
    return { value: unitId, label: unitLabel(context, unitId, name) };
  });
}

export function unitLabel(
  { data, tribeId }: EditorContext,
  unitId: string,
  observedName: string | null = null,
): string {
  const name = observedName ?? data?.unitNames?.[String(tribeId)]?.[unitId];
  return name ? `${unitId} · ${name}` : translate('military.editor.unitFallback', { number: unitId });
}

function unitIdsFor(tribeId: number | null, type: TrainingBuildingType): string[] {
  if (type === 'workshop') return SIEGE_WEAPONS;
  // A tribe that is null or not in the table gets all six soldiers, whatever the building,
  // workshops aside.
  const infantry = INFANTRY_BY_TRIBE[tribeId ?? 0];
  if (infantry === undefined) return SOLDIERS;
  // For tribe 2 the barracks get 1 to 4 and the other buildings 5 and 6.
  return type === 'barracks' || type === 'greatBarracks' ? SOLDIERS.slice(0, infantry) : SOLDIERS.slice(infantry);
}
