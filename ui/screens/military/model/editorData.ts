import type { MilitaryEditorData } from '../../../../src/control/militaryEditorData.ts';
import type { MilitaryBuildingStateEntry } from '../../../../src/modules/military/state/buildingState.ts';
import { translate } from '../../../i18n/translate.ts';
import { fieldsOf } from '../../../parts/fields.ts';
import { buildingKeyOf, type MilitaryDraftRow, type Village } from './draft.ts';

/** The editor works without it, and with any part of it. */
export type EditorData = Partial<Pick<MilitaryEditorData, 'defaults' | 'unitNames' | 'accountTribe'>> & {
  buildings: MilitaryEditorData['buildings'];
  error?: string;
};

/** What all cards are drawn with; the data are null until they have come. */
export type EditorContext = {
  data: EditorData | null;
  tribeId: number | null;
  isReadOnly: boolean;
  /** Whether the bot plays and trains: only then a visit comes nearer. */
  isAtWork: boolean;
};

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

/** Whether one of its buildings waits for the owner. */
export function isTrainingPaused(data: EditorData | null, { id, military }: Village): boolean {
  return military.trainingBuildings.some(
    ({ type, buildingId }) => data?.buildings?.[[id, type, buildingId].join('|')]?.pausedAt,
  );
}

/** When the bot wants to be at a building again; null while nothing leads it there. */
export function findNextVisit({ data, isAtWork }: EditorContext, { id, military }: Village, row: MilitaryDraftRow) {
  const state = isAtWork && military.enabled && row.source?.enabled ? findBuildingState(data, id, row) : undefined;
  const at = Date.parse((!state?.pausedAt && state?.schedule?.needVisitAt) || '');
  return Number.isNaN(at) ? null : at;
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
