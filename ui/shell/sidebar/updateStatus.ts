/*
 * Turns loose answers of the update service into a checked status, and that status into what the
 * row shows. `readUpdateStatus` comes first and replaces doubtful values with cautious ones;
 * `getUpdateStatusDescriptor` then picks a function by phase, which chooses tone, text, hint and
 * action. Nothing here touches the page or keeps state, so the same status leads to the same
 * description. Texts remain keys, except in the confirmation question and the version value, which
 * are translated on the spot.
 */
import type { TextKey } from '../../i18n/dictionaries.ts';
import { type TextValues, translate } from '../../i18n/translate.ts';
import type { Question } from '../../parts/confirmDialog.ts';
import { fieldsOf, filledText } from '../../parts/fields.ts';

/** What the update service says of itself, as far as the page reads it. */
export type UpdateStatus = {
  /**
   * Any string is accepted here; whether the page knows the phase is decided when it is described.
   */
  phase: string;
  canCheck: boolean;
  canDownload: boolean;
  canInstall: boolean;
  version: string | null;
  /** False only where this build says that it can't install. */
  installSupported: boolean;
  /**
   * A whole number from 0 to 100; anything else has become 0.
   */
  percent: number;
  /** Null where the service doesn't say. */
  isBlockedByBot: boolean | null;
  errorCode: string | null;
};

/**
 * Derived from the key table, so a new action needs a label there before it can be used.
 */
type UpdateAction = keyof typeof UPDATE_STATUS_ACTION_KEYS;

export type UpdateRow = {
  tone: 'muted' | 'info' | 'success' | 'error';
  text: TextKey;
  values?: TextValues;
  hint?: TextKey | null;
  /**
   * Left out, the row has no button; with `isEnabled` false the button is there but can't be
   * pressed.
   */
  action?: { name: UpdateAction; isEnabled: boolean };
};

export const UPDATE_STATUS_ACTION_KEYS = {
  check: 'update.action.check',
  download: 'update.action.download',
  install: 'update.action.install',
} as const satisfies Record<string, TextKey>;

/** The first rule with a word that stands in the code between hyphens says what went wrong. */
const UPDATE_STATUS_FAILURE_HINT_RULES: readonly { words: readonly string[]; hint: TextKey }[] = [
  { words: ['artifact-integrity'], hint: 'update.hint.integrityFailed' },
  { words: ['install'], hint: 'update.hint.installFailed' },
  { words: ['engine', 'download'], hint: 'update.hint.downloadFailed' },
  { words: ['network', 'feed', 'not-found', 'redirect'], hint: 'update.hint.serverUnavailable' },
  {
    words: ['manifest', 'signature', 'signing', 'key', 'trust', 'target', 'version', 'downgrade'],
    hint: 'update.hint.verificationFailed',
  },
];

/**
 * One to 64 characters, the first a letter or digit, the rest also dots, pluses and hyphens.
 * '2.4.0-beta.1+b7' passes; '2.4; rm' doesn't and is shown as unknown.
 */
const SAFE_VERSION = /^[a-z0-9][a-z0-9.+-]{0,63}$/i;

type DescribePhase = (status: UpdateStatus) => UpdateRow;

/**
 * A phase needs an entry here to be shown. Phases in which work is going on have no action, so the
 * row offers no button until the next state.
 */
const UPDATE_STATUS_PHASE_DESCRIPTORS: Readonly<Record<string, DescribePhase>> = {
  disabled: () => ({ tone: 'muted', text: 'update.status.disabled' }),
  'configuration-error': () => ({ tone: 'error', text: 'update.status.configurationUnavailable' }),
  idle: (status) => ({ tone: 'muted', text: 'update.status.idle', action: check(status) }),
  checking: () => ({ tone: 'info', text: 'update.status.checking' }),
  'up-to-date': (status) => ({ tone: 'success', text: 'update.status.upToDate', action: check(status) }),
  available: (status) => ({
    tone: 'info',
    text: 'update.status.available',
    values: { version: versionText(status) },
    ...waysToGetIt(status),
  }),
  downloading: ({ percent }) => ({ tone: 'info', text: 'update.status.downloading', values: { percent } }),
  // A null for `isBlockedByBot` doesn't block: the button then depends on `canInstall` alone, and
  // no hint to stop the bot appears.
  ready: ({ isBlockedByBot, canInstall }) => ({
    tone: 'success',
    text: 'update.status.ready',
    hint: isBlockedByBot ? 'update.hint.stopBotFirst' : null,
    action: { name: 'install', isEnabled: !isBlockedByBot && canInstall },
  }),
  installing: () => ({ tone: 'info', text: 'update.status.installing' }),
  // The way on from a failure is a new check, whichever step failed.
  failed: (status) => ({
    tone: 'error',
    text: 'update.status.failed',
    hint: updateStatusFailureHintKey(status.errorCode),
    action: check(status),
  }),
};

/** Null for an answer without a phase, which says nothing new. */
export function readUpdateStatus(answer: unknown): UpdateStatus | null {
  const fields = fieldsOf(answer);
  const { phase, availableVersion, installSupported, progressPercent, installBlockedByAutomation } = fields;
  const { canCheck, canDownload, canInstall } = fieldsOf(fields.actions);
  if (typeof phase !== 'string') return null;
  // Permissions count only when they are exactly true, so a missing one disables.
  // `installSupported` works the other way round: a missing value counts as supported.
  return {
    phase,
    canCheck: canCheck === true,
    canDownload: canDownload === true,
    canInstall: canInstall === true,
    version: typeof availableVersion === 'string' && SAFE_VERSION.test(availableVersion) ? availableVersion : null,
    installSupported: installSupported !== false,
    percent: readPercent(progressPercent),
    isBlockedByBot: typeof installBlockedByAutomation === 'boolean' ? installBlockedByAutomation : null,
    errorCode: filledText(fields.lastErrorCode),
  };
}

/** Null for a phase the page doesn't know: the row then stays hidden. */
export function getUpdateStatusDescriptor(status: UpdateStatus | null): UpdateRow | null {
  // The own-key test keeps a phase named like an inherited member, such as 'toString', from being
  // called as a descriptor.
  if (!status || !Object.hasOwn(UPDATE_STATUS_PHASE_DESCRIPTORS, status.phase)) return null;
  return UPDATE_STATUS_PHASE_DESCRIPTORS[status.phase]?.(status) ?? null;
}

export function getUpdateInstallConfirmation(status: UpdateStatus): Question {
  return {
    title: translate('update.action.install'),
    body: translate('update.confirmInstall', { version: versionText(status) }),
    cancelLabel: translate('update.action.cancel'),
    confirmLabel: translate('update.action.install'),
  };
}

export function updateStatusFailureHintKey(code: string | null): TextKey | null {
  // Hyphens around both sides make the word match whole parts, also at either end of the code.
  // 'download-network-failed' fits the rules for 'download' and 'network'; the one for 'download'
  // stands first and wins. A null code becomes '-null-', which fits no rule.
  const has = (word: string) => `-${code}-`.includes(`-${word}-`);
  return UPDATE_STATUS_FAILURE_HINT_RULES.find(({ words }) => words.some(has))?.hint ?? null;
}

/**
 * A permitted download goes first. Without it, a build that can't install gets a check and the
 * hint to install by hand; one that can install gets neither button nor hint.
 */
function waysToGetIt(status: UpdateStatus): Pick<UpdateRow, 'action' | 'hint'> {
  if (status.canDownload) return { action: { name: 'download', isEnabled: true } };
  return status.installSupported ? {} : { action: check(status), hint: 'update.hint.manualInstall' };
}

function check({ canCheck }: UpdateStatus): { name: 'check'; isEnabled: boolean } {
  return { name: 'check', isEnabled: canCheck };
}

function versionText({ version }: UpdateStatus): string {
  return version ?? translate('release.unknown');
}

function readPercent(value: unknown): number {
  // Rejects instead of clamping: 150 gives 0, not 100, and NaN fails the integer test.
  return typeof value === 'number' && Number.isInteger(value) && value >= 0 && value <= 100 ? value : 0;
}
