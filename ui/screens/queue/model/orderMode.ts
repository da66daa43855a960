/*
 * Describes the switch between strict and flexible queue order for one village, using the stored
 * mode or the error met in reading it. A requested mode changes what is shown, but whether the
 * switch can be used still depends on the stored mode, the error and the lock.
 */
import type { BuildStatus } from '../../../../src/control/build/buildStatusTypes.ts';
import type { BuildQueueOrderMode } from '../../../../src/modules/economy/tasks/queueOrderMode.ts';
import { translate } from '../../../i18n/translate.ts';

export type OrderRequest = { villageId: string; mode: BuildQueueOrderMode };

/** Choosing a mode replaces a file that is damaged, never one that can't be read. */
const QUEUE_ORDER_MODE_REPLACEABLE_ERROR_CODES = [
  'bot-build-task-store-malformed-json',
  'bot-build-task-store-queue-settings-invalid',
];

export function getQueueOrderModeDescriptor(
  build: BuildStatus,
  villageId: string,
  { isLocked = false, requested = null }: { isLocked?: boolean; requested?: OrderRequest | null } = {},
) {
  const error = build.orderModeErrorsByVillageId[villageId];
  const isReplaceable = QUEUE_ORDER_MODE_REPLACEABLE_ERROR_CODES.includes(error?.code ?? '');
  // An error outranks any mode listed beside it. The order then counts as unknown, and the switch
  // stays usable only if the error is replaceable.
  const mode = error ? undefined : build.orderModeByVillageId[villageId];
  // A request for another village is ignored, so switching villages doesn't carry its mode along.
  const shown = requested?.villageId === villageId ? requested.mode : mode;
  return {
    checked: shown === 'flexible',
    indeterminate: !shown,
    disabled: (!mode && !isReplaceable) || isLocked,
    stateLabel: shown ? describeOrderMode(shown) : translate('queue.orderMode.stateUnavailable'),
    errorMessage: error ? translate(`queue.orderMode.${isReplaceable ? 'settingsError' : 'readError'}`) : null,
  };
}

export function describeOrderMode(mode: BuildQueueOrderMode): string {
  return translate(mode === 'flexible' ? 'queue.orderMode.stateFlexible' : 'queue.orderMode.stateStrict');
}
