/*
 * Builds short Ukrainian messages about browser activity and sends them through the Telegram
 * function it is given. Each notifier makes its text first and passes it to tell, which turns the
 * outcome into a web answer. A message that did not go out is reported as skipped, so a failed
 * send does not interrupt the caller.
 */
import { asBrowserLabel, type WebApproval } from '../../../modules/controlPlane/answers/webAccess.ts';
import type { WebDanger } from '../../../modules/controlPlane/answers/webGrants.ts';
import { refuseWebAccess, WEB_ACCESS_CODE, type WebAnswer } from './terms.ts';

export type SendTelegram = (text: string) => Promise<{ success: boolean }>;

/**
 * Taken from the keys of the label table, so a new outcome is added there and can't lack its text.
 */
export type WebActionOutcome = keyof typeof WEB_ACTION_OUTCOME_LABELS;
export type NotifyWebAction = (kind: WebDanger, outcome: WebActionOutcome) => Promise<WebAnswer>;

type Asking = Pick<WebApproval, 'browserLabel'>;

/**
 * The Record type demands a label for each kind of danger; a new kind fails to compile until it
 * has one.
 */
const WEB_ACTION_LABELS: Readonly<Record<WebDanger, string>> = {
  'bot-lifecycle': 'запуск або зупинка бота',
  'build-queue-clear': 'очищення черги BUILD',
  gold: 'дія з витратою золота',
  'autododge-live': 'AutoDodge Live',
  'hero-live': 'герой у режимі Live',
};

const WEB_ACTION_OUTCOME_LABELS = { ok: 'виконано', refused: 'відхилено на ПК', failed: 'не виконано' } as const;

/** Tells whoever is away from this computer that a browser wants in, or has done something dangerous. */
export function createHeadsUps(sendTelegram: SendTelegram) {
  return {
    notifyPendingApproval: (approval: Asking) => tell(buildWebAccessHeadsUpText(approval)),
    notifyWebAction: notifyOfAction({ member: false }),
    notifyMemberWebAction: notifyOfAction({ member: true }),
  };

  // Fixes the origin once, so both notifiers share one signature and differ only in the words for
  // who acted.
  function notifyOfAction(origin: { member: boolean }): NotifyWebAction {
    return (kind, outcome) => tell(buildWebActionHeadsUpText(kind, outcome, origin));
  }

  async function tell(text: string): Promise<WebAnswer> {
    const sent = await sendTelegram(text).catch(() => null);
    // A rejected promise and an answer without success end the same way, as TELEGRAM_SKIPPED.
    return sent?.success ? Object.freeze({ ok: true }) : refuseWebAccess(WEB_ACCESS_CODE.TELEGRAM_SKIPPED);
  }
}

function buildWebAccessHeadsUpText({ browserLabel }: Asking): string {
  // An empty result here leads to the general wording for a new browser, so the message never
  // shows empty quotes.
  const label = asBrowserLabel(browserLabel);
  const requester = label ? `Браузер «${label}»` : 'Новий браузер';
  return `🔐 TALOVEN: ${requester} просить доступ до веб-панелі. Підтвердіть або відхиліть запит у програмі TALOVEN на комп'ютері.`;
}

function buildWebActionHeadsUpText(kind: WebDanger, outcome: WebActionOutcome, { member }: { member: boolean }) {
  const origin = member ? 'З вебу (учасник)' : 'З вебу';
  // For gold, ok and a member, the part after the prefix reads "З вебу (учасник): дія з витратою
  // золота — виконано."
  return `🌐 TALOVEN: ${origin}: ${WEB_ACTION_LABELS[kind]} — ${WEB_ACTION_OUTCOME_LABELS[outcome]}.`;
}
