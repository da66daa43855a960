import type { SignInReview } from '../src/application/workspace/webAccess/terms.ts';
import { asRecord, asText, asWholeNumber, type JsonRecord } from '../src/utils/readers.ts';
import type { TextKey } from '../ui/i18n/dictionaries.ts';
import { type Line, setLanguage, translate, translateLine } from '../ui/i18n/translate.ts';
import { formatTimeOfDay } from '../ui/parts/format.ts';
import type { Question } from './dialogs.page.ts';

/** What a question is about: its title and the word on its button go by this name. */
type Topic = TextKey extends infer Key
  ? Key extends `${infer Name extends `${'dual' | 'web'}.confirm.${string}`}.title`
    ? Name
    : never
  : never;
type Wording = { topic: Topic; lines: Line[] };

const WORDINGS: Readonly<Record<string, (request: JsonRecord) => Wording>> = {
  'force-transfer': ({ current, target, preparation }) => {
    const { controlMode, grantEligibility } = asRecord(preparation) ?? {};
    const lines: Line[] = [
      { key: 'dual.confirm.transfer.current', values: { current: deviceOf(current) } },
      { key: 'dual.confirm.transfer.target', values: { target: deviceOf(target) } },
    ];
    if (controlMode === 'SHARED') lines.push({ key: 'dual.confirm.transfer.prepareShared' });
    if (grantEligibility) {
      lines.push({ key: 'dual.confirm.transfer.prepareEligible', values: { member: nameOf(target, 'memberName') } });
    }
    lines.push({ key: 'dual.confirm.transfer.consequence' });
    return { topic: 'dual.confirm.transfer', lines };
  },
  'force-release': () => ({ topic: 'dual.confirm.release', lines: [{ key: 'dual.confirm.release.consequence' }] }),
  'revoke-member': ({ member }) => ({
    topic: 'dual.confirm.revoke',
    lines: [{ key: 'dual.confirm.revoke.body', values: { member: nameOf(member, 'memberName') } }],
  }),
  'leave-workspace': (request) => ({
    topic: 'dual.confirm.leave',
    lines: [
      { key: 'dual.confirm.leave.current', values: { workspace: nameOf(request, 'workspaceName') } },
      { key: 'dual.confirm.leave.body' },
      { key: 'dual.confirm.leave.noPrevious' },
    ],
  }),
  'disable-shared-access': () => ({
    topic: 'dual.confirm.disable',
    lines: [
      { key: 'dual.confirm.disable.body' },
      { key: 'dual.confirm.disable.switchesOff' },
      { key: 'dual.confirm.disable.keeps' },
    ],
  }),
  'web-view-off': ({ activeSessions, pendingApprovals }) => ({
    topic: 'web.confirm.viewOff',
    lines: [
      {
        key: 'web.confirm.viewOff.body',
        values: { active: asWholeNumber(activeSessions) ?? 0, pending: asWholeNumber(pendingApprovals) ?? 0 },
      },
    ],
  }),
  'disable-web-access': () => ({ topic: 'web.confirm.disable', lines: [{ key: 'web.confirm.disable.body' }] }),
  'web-sign-out-all': () => ({ topic: 'web.confirm.signOutAll', lines: [{ key: 'web.confirm.signOutAll.body' }] }),
  'web-totp-disable': () => ({ topic: 'web.confirm.totpOff', lines: [{ key: 'web.confirm.totpOff.body' }] }),
  'web-recovery-codes-regenerate': () => ({
    topic: 'web.confirm.recoveryCodes',
    lines: [{ key: 'web.confirm.recoveryCodes.body' }],
  }),
  'web-member-totp-reset': () => ({
    topic: 'web.confirm.memberTotp',
    lines: [{ key: 'web.confirm.memberTotp.body' }],
  }),
};

/** The question behind a dangerous step, in the owner's language; null for a step that nobody has words for. */
export function wordConfirmation(request: unknown, language: unknown): Question | null {
  const asked = asRecord(request) ?? {};
  const kind = asText(asked.kind) ?? '';
  setLanguage(language);
  const wording = Object.hasOwn(WORDINGS, kind) ? WORDINGS[kind]?.(asked) : null;
  if (!wording) return null;
  return {
    title: translate(`${wording.topic}.title`),
    lines: wording.lines.map(translateLine),
    cancelLabel: translate('dual.confirm.cancel'),
    confirmLabel: translate(`${wording.topic}.confirm`),
  };
}

export function wordSignInReview(
  { browserLabel, requestedAtMs, expiresAtMs }: SignInReview,
  language: unknown,
): Question {
  const minutes = Math.max(1, Math.round((expiresAtMs - Date.now()) / 60_000));
  setLanguage(language);
  return {
    title: translate('web.review.title'),
    lines: [
      translate('web.review.browser', { browser: browserLabel ?? translate('dual.common.unknown') }),
      translate('web.review.requested', { time: formatTimeOfDay(requestedAtMs) }),
      translate('web.review.expires', { minutes, time: formatTimeOfDay(expiresAtMs) }),
      translate('web.review.warning'),
    ],
    cancelLabel: translate('web.review.later'),
    denyLabel: translate('web.review.deny'),
    confirmLabel: translate('web.review.approve'),
  };
}

export function wordClosing(language: unknown): Question {
  setLanguage(language);
  return {
    title: translate('window.closing.title'),
    lines: [translate('window.closing.body')],
    cancelLabel: translate('window.closing.stay'),
    confirmLabel: translate('window.closing.confirm'),
  };
}

export function wordUndecidedSignIn(language: unknown): Question {
  setLanguage(language);
  return { title: translate('web.review.undecided'), lines: [], cancelLabel: translate('web.review.ok') };
}

function deviceOf(device: unknown): string {
  if (!device) return translate('dual.confirm.nobody');
  const member = nameOf(device, 'memberName');
  const name = nameOf(device, 'deviceName');
  return translate('dual.confirm.memberOnDevice', { member, device: name });
}

function nameOf(named: unknown, field: string): string {
  return asText(asRecord(named)?.[field]) ?? translate('dual.common.unknown');
}
