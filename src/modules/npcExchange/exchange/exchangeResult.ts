import type { Config } from '../../../config/config.ts';
import type { ResourceAmounts } from '../../../config/npcExchange.ts';
import type { NpcDialogState } from '../dialog/reading.ts';
import type { DialogDiagnostics } from '../dialog/verification.ts';
import type { ActivationStep, UnresolvedCapital } from './capital.ts';
import type { NpcBudgetDecision } from './goldBudget.ts';

export type NpcExchangeMode = Config['npcExchange']['mode'];

/** Where a run ended, in the order in which it gets there. */
export type NpcExchangeStep =
  | 'disabled'
  | UnresolvedCapital['status']
  | ActivationStep
  | 'read-warehouse-capacity'
  | 'session-lost'
  | 'marketplace-quick-link'
  | 'management-tab'
  | 'open-dialog'
  | 'dialog-village-mismatch'
  | 'select-resources'
  | 'distribute'
  | 'calculate-target-failed'
  | 'target-requires-positive-lumber-clay-iron'
  | 'nothing-to-exchange'
  | 'apply-target-failed'
  | 'verify'
  | 'verified'
  | 'skipped-below-threshold'
  | 'leaves-too-little-crop'
  | 'daily-limit-reached'
  | 'confirmation-required'
  | 'ledger-write-failed'
  | 'not-allowed'
  | 'redeem'
  | 'redeem-confirmation-unknown'
  | 'redeemed'
  | 'unexpected-error';

/** How a run ended and what it had found by then; the rest is null. */
export type NpcExchangeResult = {
  success: boolean;
  step: NpcExchangeStep;
  mode: NpcExchangeMode;
  /** Only where the page has proven it. */
  redeemed: boolean;
  capitalVillageDid: string | null;
  dialogVillageDid: string | null;
  originalResources: NpcDialogState['original'] | null;
  originalSum: number | null;
  desiredResources: NpcDialogState['desired'] | null;
  newSum: number | null;
  remaining: number | null;
  goldCost: number | null;
  /** What this run has left counted in the ledger. */
  goldCharged: number | null;
  budgetDecision: NpcBudgetDecision | null;
  warehouseCapacity: number | null;
  target: ResourceAmounts | null;
  failedCheck: string | null;
  diagnostics: DialogDiagnostics | null;
  reason: string | null;
  /** Where a dialog had to be closed. */
  dialogClosed?: boolean;
};

export type Findings = Partial<Omit<NpcExchangeResult, 'success' | 'step' | 'mode' | 'redeemed'>>;

/** A step and what was found on the way to it. */
export type Ending = Findings & { step: NpcExchangeStep };

const GOOD_STEPS: readonly NpcExchangeStep[] = [
  'nothing-to-exchange',
  'verified',
  'skipped-below-threshold',
  'daily-limit-reached',
  'confirmation-required',
  'redeemed',
];

export function toResult(mode: NpcExchangeMode, ending: Ending): NpcExchangeResult {
  return {
    success: GOOD_STEPS.includes(ending.step),
    mode,
    redeemed: ending.step === 'redeemed',
    capitalVillageDid: null,
    dialogVillageDid: null,
    originalResources: null,
    originalSum: null,
    desiredResources: null,
    newSum: null,
    remaining: null,
    goldCost: null,
    goldCharged: null,
    budgetDecision: null,
    warehouseCapacity: null,
    target: null,
    failedCheck: null,
    diagnostics: null,
    reason: null,
    ...ending,
  };
}
