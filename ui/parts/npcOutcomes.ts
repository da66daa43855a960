/*
 * Turns the end of an automatic check or of an exchange into one translated line. Both kinds of
 * outcome share a single table of text keys, which describeNpcStatus looks up directly. For a run,
 * describeNpcRun first looks at the check that failed and falls back on the step, so a disabled
 * button gets its own text whatever the step was.
 */
import type { NpcCheckStatus } from '../../src/modules/npcExchange/automatic/workerState.ts';
import type { NpcExchangeResult, NpcExchangeStep } from '../../src/modules/npcExchange/exchange/exchangeResult.ts';
import type { TextKey } from '../i18n/dictionaries.ts';
import { translate } from '../i18n/translate.ts';

/** How an automatic check ended, or the step at which an exchange did. */
type NpcOutcome = NpcCheckStatus | NpcExchangeStep;

/** The filled dialog stands as it should, but the game doesn't let anybody press. */
const BUTTON_DISABLED = 'redeem-button-disabled';

/**
 * The Record over both unions demands a text for every outcome, so a status or step added to
 * either one fails the type check until it has an entry here. Several outcomes may share a text:
 * 'management-tab' and 'open-dialog' both say that the dialog wasn't opened, so the step can't be
 * told from the text.
 */
const OUTCOME_KEYS: Readonly<Record<NpcOutcome, TextKey>> = {
  executed: 'npc.status.executed',
  redeemed: 'npc.status.executed',
  'prepared-unconfirmed': 'npc.status.preparedUnconfirmed',
  verified: 'npc.status.preparedUnconfirmed',
  'skipped-below-threshold': 'npc.status.skippedBelowThreshold',
  'nothing-to-exchange': 'npc.status.nothingToExchange',

  disabled: 'common.disabled',
  'auto-disabled': 'common.disabled',
  'invalid-config': 'npc.status.invalidConfig',
  'already-running': 'reason.alreadyRunning',
  'villages-not-ready': 'npc.status.villagesNotReady',
  'capital-not-found': 'npc.status.capitalNotFound',
  'capital-not-unique': 'npc.status.capitalNotUnique',
  'daily-limit-reached': 'npc.status.dailyLimitReached',
  'confirmation-required': 'reason.confirmationRequired',
  'not-allowed': 'npc.status.notAllowed',

  auth: 'reason.sessionInvalid',
  'session-lost': 'reason.sessionInvalid',
  'switch-village': 'npc.status.capitalNotOpened',
  'verify-active-village': 'npc.status.capitalNotOpened',
  'read-warehouse-capacity': 'npc.status.storageUnread',
  'marketplace-quick-link': 'npc.status.dialogNotOpened',
  'management-tab': 'npc.status.dialogNotOpened',
  'open-dialog': 'npc.status.dialogNotOpened',
  'dialog-village-mismatch': 'npc.status.dialogNotOpened',
  'calculate-target-failed': 'npc.status.targetImpossible',
  'target-requires-positive-lumber-clay-iron': 'npc.status.targetImpossible',
  'leaves-too-little-crop': 'npc.status.leavesTooLittleCrop',
  'select-resources': 'npc.status.formNotFilled',
  distribute: 'npc.status.formNotFilled',
  'apply-target-failed': 'npc.status.formNotFilled',
  verify: 'npc.status.formNotFilled',
  'ledger-write-failed': 'npc.status.ledgerWriteFailed',
  'redeem-confirmation-unknown': 'npc.status.redeemConfirmationUnknown',
  redeem: 'npc.status.failed',
  failed: 'npc.status.failed',
  'unexpected-error': 'npc.status.failed',
};

/**
 * There is no fallback for an outcome outside the table; the parameter's type is what keeps the
 * look-up from giving undefined.
 */
export function describeNpcStatus(outcome: NpcOutcome): string {
  return translate(OUTCOME_KEYS[outcome]);
}

export function describeNpcRun({ step, failedCheck }: Pick<NpcExchangeResult, 'step' | 'failedCheck'>): string {
  // With step 'redeem', a failedCheck of 'redeem-button-disabled' gives
  // 'npc.status.refusedByGame'; any other failedCheck gives 'npc.status.failed'.
  return failedCheck === BUTTON_DISABLED ? translate('npc.status.refusedByGame') : describeNpcStatus(step);
}
