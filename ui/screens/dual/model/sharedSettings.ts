/*
 * Describes the state of the shared settings in one line, with the device's local time, a conflict
 * text and whether the viewer has a decision to make. The settings come from the screen's state,
 * and the overview supplies the author's name and the viewer's role.
 */
import type { DualOverview } from '../../../../src/application/workspace/account/terms.ts';
import type { SharedSettingsOverview } from '../../../../src/application/workspace/settings/terms.ts';
import { translate } from '../../../i18n/translate.ts';
import { dualProblemKey } from '../../../parts/dualProblems.ts';
import { isOwnerView } from './control.ts';
import { dualShortId, nameOfMember } from './names.ts';
import type { DualUi } from './state.ts';
import { dualTimestamp, localTimestamps } from './times.ts';

export type SharedSettingsModel = { line: string; localTime: string; conflict: string | null; decision: boolean };

/** What was loaded once stays, also when a later load fails. */
export function buildDualSharedSettingsModel(
  { settings, errorCode }: DualUi['shared'],
  overview: DualOverview,
): SharedSettingsModel {
  // Until something has been loaded, the line carries the load error, or the loading text if there
  // is none.
  if (!settings) {
    return {
      line: translate(dualProblemKey(errorCode) ?? 'dual.loading'),
      localTime: '',
      conflict: null,
      decision: false,
    };
  }
  const { conflict, notice } = settings;
  // A decision is asked of the owner alone; other members get false even when the notice is there.
  // A conflict without a known current revision shows "-" in its place.
  return {
    line: describeRevision(settings, overview),
    localTime: localTimestamps(settings.updatedAt),
    conflict:
      conflict &&
      translate('dual.settings.conflict', {
        current: conflict.currentRevision ?? '-',
        attempted: conflict.attemptedRevision,
      }),
    decision: isOwnerView(overview) && notice?.kind === 'decision-required',
  };
}

function describeRevision(settings: SharedSettingsOverview, { members }: DualOverview): string {
  const { status, revision, updatedAt, updatedByMemberId } = settings;
  // Revision 0 counts as empty whatever the status says, so no author or time is shown for it.
  if (status === 'EMPTY' || revision === 0) return translate('dual.settings.status.EMPTY');
  // An author who isn't in the member list is shown by the short id. With no author id the whole
  // "updated by" part drops out.
  const author = members.find(({ memberId }) => memberId === updatedByMemberId);
  const member = author ? nameOfMember(author) : dualShortId(updatedByMemberId);
  return [
    translate('dual.settings.line', { revision }),
    updatedAt && translate('dual.settings.updated', { time: dualTimestamp(updatedAt) }),
    updatedByMemberId && translate('dual.settings.updatedBy', { member }),
  ]
    .filter(Boolean)
    .join(' · ');
}
