/*
 * Works out what the dashboard says about the single game page that the modules share. It goes in
 * two steps: holdExecution decides which holder to show, current or just finished, and
 * projectExecution turns that into texts, falling back to the reason why nobody is at work.
 * Nothing is stored here, so the caller has to keep the held page and hand it back at the next
 * look.
 */
import type {
  ExecutionHolder,
  ExecutionRequest,
  ExecutionStatus,
} from '../../../src/control/status/executionStatus.ts';
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { findText, translate } from '../../i18n/translate.ts';
import { isDryMode, tellDodge } from '../../parts/dryRun.ts';
import { formatTimeOfDay, joinFacts, NOT_AVAILABLE } from '../../parts/format.ts';
import { translateBotState } from '../../shell/statusWords.ts';
import { MODULES, type ModuleKey } from './modules.ts';
import type { NextAction } from './nextAction.ts';

/** Who holds the game page, or held it a moment ago. */
export type HeldPage = { holder: ExecutionHolder; releasedAt: number | null };

/** What happens on the one game page; texts that don't apply are null. */
export type ExecutionStrip = {
  state: 'running' | 'slow' | 'paused' | 'idle' | 'stopped' | 'unknown';
  /**
   * True while finished work lingers; its state still reads 'running' then.
   */
  isReleased: boolean;
  /** Whose card is at work. */
  module: ModuleKey | null;
  label: string;
  elapsed: string | null;
  title: string | null;
  action: string | null;
  village: string | null;
  step: string | null;
  /**
   * Filled only for slow work, with the usual duration.
   */
  hint: string | null;
  waiters: { text: string; badge: string }[];
};

/** Short work stays on screen this long after its end, or nobody would ever see it. */
export const EXECUTION_HOLD_MS = 3000;

const PRIORITY_BADGES = {
  CRITICAL: 'tl-badge--danger',
  HIGH: 'tl-badge--warning',
  NORMAL: 'tl-badge--neutral',
  BACKGROUND: 'tl-badge--neutral',
} as const;

/** What to show as the holder, and to remember for the next look. */
export function holdExecution(
  last: HeldPage | null,
  { available, holder }: ExecutionStatus,
  nowMs: number,
): HeldPage | null {
  // A current holder replaces whatever was kept and clears the release time, so work that follows
  // at once is shown without delay.
  if (holder) return { holder, releasedAt: null };
  if (!available || !last) return null;
  // The first look without a holder sets the release time and later looks keep it. Setting it anew
  // each time would mean the hold never ran out.
  const releasedAt = last.releasedAt ?? nowMs;
  // Strictly less: at exactly 3,000 ms the holder is dropped.
  return nowMs - releasedAt < EXECUTION_HOLD_MS ? { ...last, releasedAt } : null;
}

export function projectExecution(
  { autoDodge, bot, execution }: StatusSnapshot,
  held: HeldPage | null,
  next: NextAction | null,
  nowMs: number,
): ExecutionStrip {
  const waiters = execution.waiters.map(describeWaiter);
  // Held work comes before the bot's state, so the last job can still be read just after the bot
  // stops.
  if (held) return { ...describeHolder(held, isDryMode(autoDodge), nowMs), waiters };
  if (bot.state !== 'running') {
    const state = translateBotState(bot);
    return standing('stopped', translate('execution.label.state'), translate('dashboard.runtime.botState', { state }));
  }
  // Below here the bot runs and nobody is on the page. Unknown has to be ruled out first, or a
  // missing answer would read as idle.
  if (!execution.available) return standing('unknown', translate('execution.label.state'), NOT_AVAILABLE);
  // A break whose end has passed is ignored even if it is still reported, and the strip goes on to
  // idle.
  if (execution.longBreak && execution.longBreak.until > nowMs) {
    const at = formatTimeOfDay(execution.longBreak.until);
    return standing('paused', translate('execution.label.paused'), translate('execution.paused', { at }));
  }
  // What is overdue comes now.
  const at = formatTimeOfDay(Math.max(next?.at ?? 0, nowMs));
  const planned = next && { module: translate(MODULES[next.module].name), at };
  const text = planned ? translate('execution.idleNext', planned) : translate('execution.idle');
  return standing('idle', translate('execution.label.idle'), text);

  // NOBODY is spread first, so that the given state, label and step complete it.
  function standing(state: ExecutionStrip['state'], label: string, step: string): ExecutionStrip {
    return { ...NOBODY, state, label, step, waiters };
  }
}

/** 125:07, hours counted as minutes. */
export function formatExecutionElapsed(ms: number): string {
  // Written as a negation because NaN fails every comparison; this way it is caught together with
  // negative times.
  if (!(ms >= 0)) return NOT_AVAILABLE;
  const seconds = Math.floor(ms / 1000);
  return [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, '0')).join(':');
}

const NOBODY = {
  isReleased: false,
  module: null,
  elapsed: null,
  title: null,
  action: null,
  village: null,
  hint: null,
} as const;

function describeHolder(
  { holder, releasedAt }: HeldPage,
  isDodgeDry: boolean,
  nowMs: number,
): Omit<ExecutionStrip, 'waiters'> {
  const { module, action, villageName, startedAt, expectedMs } = holder;
  // After the release the time is measured up to that moment and stands still.
  const elapsedMs = (releasedAt ?? nowMs) - startedAt;
  const work = module && findText(`execution.action.${module}.${action}`);
  // Finished work and work without an expected duration are never slow. Started 65 seconds ago
  // with 20 expected, a current holder is.
  const isSlow = releasedAt === null && expectedMs !== null && elapsedMs > expectedMs;
  // The dry-run mark goes only on work of autoDodge, even though the dodge mode is passed in for
  // every holder.
  return {
    state: isSlow ? 'slow' : 'running',
    isReleased: releasedAt !== null,
    module,
    label: translate('execution.label.running'),
    elapsed: formatExecutionElapsed(elapsedMs),
    title: joinFacts(workerName(holder), villageName),
    action: work && tellDodge(work, module === 'autoDodge' && isDodgeDry),
    village: villageName,
    step: releasedAt === null ? null : translate('execution.released'),
    hint: isSlow ? translate('execution.slowHint', { usual: formatExecutionElapsed(expectedMs) }) : null,
  };
}

function describeWaiter(request: ExecutionRequest): ExecutionStrip['waiters'][number] {
  return { text: `${workerName(request)} · ${request.priority}`, badge: PRIORITY_BADGES[request.priority] };
}

/**
 * Work that belongs to no module goes under a common service name. Holders are passed in here as
 * well as waiters.
 */
function workerName({ module }: ExecutionRequest): string {
  return translate(module ? MODULES[module].name : 'execution.service');
}
