import type { MilitaryEditorData } from '../../../../src/control/militaryEditorData.ts';
import type { MilitaryBuildingStateEntry } from '../../../../src/modules/military/state/buildingState.ts';
import { translate } from '../../../i18n/translate.ts';
import { fieldsOf } from '../../../parts/fields.ts';
import { buildingKeyOf, type MilitaryDraftRow } from './draft.ts';

/** The editor works without it, and with any part of it. */
export type EditorData = Partial<Pick<MilitaryEditorData, 'defaults' | 'unitNames' | 'accountTribe'>> & {
  buildings: MilitaryEditorData['buildings'];
  error?: string;
};

/** What all cards are drawn with; the data are null until they have come. */
export type EditorContext = { data: EditorData | null; tribeId: number | null; isReadOnly: boolean };

/** Whatever is no answer of the operation, a refusal too, brings nothing. */
export function acceptEditorData(answer: MilitaryEditorData | null): EditorData {
  return answer && 'buildings' in fieldsOf(answer) ? answer : { buildings: null, error: 'unavailable' };
}

export function findBuildingState(
  data: EditorData | null,
  villageId: string,
  row: MilitaryDraftRow,
): MilitaryBuildingStateEntry | undefined {
  return data?.buildings?.[[villageId, row.type, buildingKeyOf(row)].join('|')];
}

export function areUnitNamesUnknown({ data, tribeId }: EditorContext): boolean {
  return data !== null && tribeId === null && !Object.values(data.buildings ?? {}).some(({ units }) => units);
}

export function describeDataProblem(data: EditorData | null): string | null {
  if (!data || data.buildings) return null;
  return translate('military.editor.dataUnavailable', { reason: describeDataError(data.error) });
}

function describeDataError(error: string | undefined): string {
  if (error === 'military-state-world-not-selected') return translate('military.editor.dataError.worldNotSelected');
  return translate(`military.editor.dataError.${error === 'military-state-unreadable' ? 'unreadable' : 'other'}`);
}
