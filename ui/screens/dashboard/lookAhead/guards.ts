/*
 * Foretells the next attack scan and the next dodge, each as a list of one item or none. Both read
 * their section of the status as it is and compare nothing with the clock, so a time may already
 * have passed.
 */
import type { AttackDetectionSection } from '../../../../src/control/status/attackStatus.ts';
import { translate } from '../../../i18n/translate.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import { isDryMode, tellDodge } from '../../../parts/dryRun.ts';
import type { Moment } from '../modules.ts';
import type { AheadItem } from './item.ts';

export function lookAheadAttackDetection({ status: { attackDetection } }: Moment): AheadItem[] {
  const { nextCheckAt: at, blind } = attackDetection;
  const row = { module: 'attackDetection', at, task: translate('dashboard.next.attackScan') } as const;
  // Blindness is told even without a planned check, which is why it is tested before the time.
  if (blind) return [{ ...row, verdict: 'wait', reason: translate('activity.attackDetection.blind') }];
  return at === null ? [] : [{ ...row, verdict: 'scheduled', reason: describeScan(attackDetection) }];
}

/**
 * Just the nearest job is listed. One whose status is 'late' shows as blocked, and a blank village
 * name becomes null.
 */
export function lookAheadAutoDodge({ status: { autoDodge } }: Moment): AheadItem[] {
  if (!autoDodge.nearestJob) return [];
  const { dispatchAt, villageName, status } = autoDodge.nearestJob;
  return [
    {
      module: 'autoDodge',
      at: dispatchAt,
      task: tellDodge(translate('dashboard.next.autoDodge'), isDryMode(autoDodge)),
      village: villageName?.trim() || null,
      verdict: status === 'late' ? 'blocked' : 'scheduled',
    },
  ];
}

function describeScan({
  monitoringMode,
  nextCheckRetryCause,
  nextCheckDeferredForDodge,
}: AttackDetectionSection): string {
  const isIncomplete = monitoringMode === 'retry' && nextCheckRetryCause === 'incomplete';
  // Parts that don't apply are falsy and are filtered out, so no stray separator is left.
  return [
    findCodeText('attackProtection.monitoringMode.', monitoringMode),
    isIncomplete && translate('dashboard.warning.attackScanIncomplete'),
    nextCheckDeferredForDodge && translate('hero.code.HERO_AUTODODGE_WINDOW'),
  ]
    .filter(Boolean)
    .join(' · ');
}
