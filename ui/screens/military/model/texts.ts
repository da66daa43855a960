/*
 * Puts the state of villages, buildings and drafts into words for the military screen. The
 * functions read the status, the draft and the loaded editor data, change none of them, and leave
 * the drawing to their callers. Where a code has no text of its own, a general text or the code
 * itself takes its place.
 */
import type { MilitaryBuildingStateEntry } from '../../../../src/modules/military/state/buildingState.ts';
import { findText, translate } from '../../../i18n/translate.ts';
import { formatDateTime, joinFacts, NOT_AVAILABLE } from '../../../parts/format.ts';
import { switchWord } from '../../../parts/moduleSwitch.ts';
import { type MilitaryDraftExtra, type MilitaryDraftRow, targetOf, type Village } from './draft.ts';
import { type EditorContext, type EditorData, findBuildingState } from './editorData.ts';
import { type ErrorPlace, type MilitaryValidationError, VALIDATION_MESSAGE_KEYS } from './patch.ts';
import { unitLabel } from './units.ts';

/**
 * No villages give an empty string, which is why the fallback hangs on || and not on ??.
 */
export function summarizeVillages(villages: readonly Village[]): string {
  const parts = villages.map(({ id, name, military }) => `${name || id}: ${modeOf(military)}`);
  return parts.join(' | ') || translate('villages.noneKnown');
}

/** What its card says while it is folded. */
export function summarizeVillage({ military }: Village): string {
  // A village that is switched off names no buildings, even if some of its entries are enabled.
  const types = military.enabled ? military.trainingBuildings.filter(({ enabled }) => enabled) : [];
  return joinFacts(modeOf(military), [...new Set(types.map(({ type }) => typeName(type)))].join(', '));
}

/**
 * Doubles are dropped by message and not by code, since both target errors share one text. The
 * result is empty when the place has no error.
 */
export function describeErrors(errors: readonly MilitaryValidationError[], place: ErrorPlace): string {
  const keys = errors.filter((error) => error.place === place).map(({ code }) => VALIDATION_MESSAGE_KEYS[code]);
  return [...new Set(keys)].map((key) => translate(key)).join(' ');
}

/**
 * The checks run from what is least known to what is most: a building not saved yet, data not
 * loaded, data without building states, and only then the state itself.
 */
export function describeBuildingState(
  data: EditorData | null,
  villageId: string,
  row: MilitaryDraftRow,
  nowMs: number = Date.now(),
): { text: string; isPaused: boolean } {
  const plain = (text: string) => ({ text, isPaused: false });
  // Without a saved building id there is no state to look for; a row that is also switched off
  // says nothing.
  if (!row.source?.buildingId) return plain(row.enabled ? translate('military.editor.state.unsaved') : '');
  if (!data) return plain(translate('military.editor.state.loading'));
  if (!data.buildings) return plain(translate('military.editor.state.unavailable'));
  const state = findBuildingState(data, villageId, row);
  // A pause goes before the schedule, so a building that has both is shown as paused.
  if (state?.pausedAt) return { text: describePause(state, state.pausedAt), isPaused: true };
  if (!state?.schedule) return plain(translate('military.editor.state.none'));

  const { needVisitAt, queueEndAt, reason } = state.schedule;
  const why = findText(`military.editor.reason.${reason}`) ?? translate('military.editor.reason.other');
  const visit = translate('military.editor.state.nextVisit', { time: formatTime(needVisitAt), reason: why });
  // A queue that has already run out is left out. An end that can't be parsed compares as false
  // here and is shown as not available.
  if (!queueEndAt || Date.parse(queueEndAt) <= nowMs) return plain(visit);
  return plain(`${visit} · ${translate('military.editor.state.queueEnd', { time: formatTime(queueEndAt) })}`);
}

/**
 * Null means that there is nothing to warn of, or that the defaults to compare with are not there
 * yet. An empty target is judged by the default one: with a default of 600 and a minimum of 900
 * the warning appears.
 */
export function describeTargetWarning(row: MilitaryDraftRow, defaults: EditorData['defaults']): string | null {
  const target = targetOf(row);
  if (!row.enabled || !target.ok || !defaults) return null;
  const minimum = defaults.minTrainingBatchSeconds;
  if ((target.seconds ?? defaults.targetQueueSeconds) >= minimum) return null;
  return translate('military.editor.warning.belowMinimumBatch', { value: formatDuration(minimum) });
}

export function describeExtra(context: EditorContext, { source }: MilitaryDraftExtra): string {
  return [
    typeName(source.type),
    translate('military.editor.slotSummary', { slot: source.buildingId || NOT_AVAILABLE }),
    source.unitId ? unitLabel(context, source.unitId) : NOT_AVAILABLE,
    switchWord(source.enabled),
  ].join(' · ');
}

/** "1 h 30 min", without the part that is nought. */
export function formatDuration(seconds: number | undefined): string {
  if (seconds === undefined) return NOT_AVAILABLE;
  // Rounded to minutes before the split, so 3,590 seconds become 60 minutes and read as one hour,
  // not as "60 min".
  const total = Math.round(seconds / 60);
  const hours = `${Math.floor(total / 60)} ${translate('military.editor.hoursUnit')}`;
  const minutes = `${total % 60} ${translate('common.minutesUnit')}`;
  if (total < 60) return minutes;
  return total % 60 === 0 ? hours : `${hours} ${minutes}`;
}

/**
 * Any mode but 'live' is told as a dry run.
 */
function modeOf({ enabled, mode }: Village['military']): string {
  if (!enabled) return switchWord(false);
  return translate(mode === 'live' ? 'military.editor.modeLive' : 'military.editor.modeDryRun');
}

function typeName(type: string): string {
  return findText(`military.editor.type.${type}`) ?? type ?? NOT_AVAILABLE;
}

function describePause({ failedVisits, pauseReason }: MilitaryBuildingStateEntry, pausedAt: string): string {
  const reason = describePauseReason(pauseReason);
  return translate('military.editor.state.paused', { time: formatTime(pausedAt), count: failedVisits, reason });
}

/**
 * A code without a text is shown as it is; only a missing one is called unknown.
 */
function describePauseReason(reason: string | null): string {
  if (reason === 'order-not-confirmed') return translate('military.editor.pauseReason.notConfirmed');
  if (reason === 'order-unverifiable') return translate('military.editor.pauseReason.unverifiable');
  return reason ?? translate('military.editor.pauseReason.unknown');
}

/**
 * Guards formatDateTime against the NaN that Date.parse gives for text that is no date.
 */
function formatTime(iso: string): string {
  const time = Date.parse(iso);
  return Number.isNaN(time) ? NOT_AVAILABLE : formatDateTime(time);
}
