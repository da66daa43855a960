/*
 * Asks for the capital at a click and draws the notice about it. The click handler and the
 * returned draw share isPending and outcome, so a redraw from outside shows the same state as the
 * check itself.
 */
import { translate } from '../../i18n/translate.ts';
import { setDisabled, setText, setTitle } from '../../parts/draw.ts';
import { buttonById, byId } from '../../parts/elements.ts';
import { letGo } from '../../parts/letGo.ts';
import type { Page } from '../../shell/page.ts';
import {
  type CapitalCheckOutcome,
  describeCapitalCheckOutcome,
  normalizeCapitalCheckResponse,
} from './model/capitalCheckOutcome.ts';

/** Lets the owner ask which village is the capital. Its answer stays until the next check. */
export function startCapitalCheck({ commands, status }: Page): () => void {
  const button = buttonById('villagesCapitalCheck');
  const notice = byId('villagesCapitalCheckNotice');
  let isPending = false;
  let outcome: CapitalCheckOutcome | null = null;

  button.addEventListener('click', () => letGo(check()));
  return draw;

  function draw(): void {
    setDisabled(button, isPending);
    setText(notice, noticeText());
    // The raw reason goes into the title for a failure only; the notice has the readable text.
    setTitle(notice, isPending || !outcome || outcome.ok ? '' : outcome.reason);
  }

  function noticeText(): string {
    if (isPending) return translate('villages.capitalCheck.pending');
    // The villages are looked up at each draw, so names follow the current status.
    return outcome ? describeCapitalCheckOutcome(outcome, status.current()?.villages ?? []) : '';
  }

  async function check(): Promise<void> {
    isPending = true;
    draw();
    // A rejected command becomes an ordinary refusal, so the lines below still run and the button
    // is released.
    const answer = await commands.refreshCapital().catch(() => ({ success: false, reason: 'command-failed' }) as const);
    outcome = normalizeCapitalCheckResponse(answer);
    // Every screen marks the capital.
    if (outcome.ok) await status.refresh();
    isPending = false;
    draw();
  }
}
