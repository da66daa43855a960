/*
 * Shows the header of the account overview and lets two buttons ask for a new reading. The last
 * answer, the running refresh and its outcome are kept here, and draw builds the texts from these
 * three. A refresh asks for the overview and the live status together, refreshes the page's status
 * and then loads the stored overview, which is also put into the page's shared data.
 */
import type { VillageOverviewAnswer } from '../../../src/control/villageOverviewCommands.ts';
import { translate } from '../../i18n/translate.ts';
import { setDisabled, setText, setTitle } from '../../parts/draw.ts';
import { buttonById, byId } from '../../parts/elements.ts';
import { formatDateTime, NOTHING } from '../../parts/format.ts';
import { letGo } from '../../parts/letGo.ts';
import type { Page } from '../../shell/page.ts';
import { getVillageOverviewHeaderDescriptor } from './model/overviewHeader.ts';
import { describeVillagesReason } from './model/reasons.ts';
import { describeRefresh, listRefusals, type RefreshOutcome } from './model/refreshOutcome.ts';

/** What the game's own village statistics said when they were last read, and a new look at them. */
export type OverviewRead = { draw(): void; load(): Promise<void> };

export function startOverviewRead({ commands, status, loaded }: Page): OverviewRead {
  const plus = byId('villageOverviewPlus');
  const slots = byId('villageOverviewSlots');
  const observedAt = byId('villageOverviewObservedAt');
  const state = byId('villageOverviewState');
  const reason = byId('villageOverviewReason');
  const notice = byId('villageOverviewNotice');
  // Both buttons start the same refresh and are disabled together.
  const buttons = [buttonById('villageOverviewRefresh'), buttonById('villagesEmptyRefresh')];
  // Null until the first load; the header then has to be described without an answer.
  let answer: VillageOverviewAnswer | null = null;
  let isRefreshing = false;
  // Kept from the last refresh. While a new one runs it stays stored but is not shown.
  let outcome: RefreshOutcome | null = null;

  for (const button of buttons) button.addEventListener('click', () => letGo(refresh()));
  return { draw, load };

  function draw(): void {
    const shown = getVillageOverviewHeaderDescriptor(answer);
    setText(
      plus,
      translate(shown.plusConfirmed ? 'villageOverview.plusConfirmed' : 'villageOverview.plusNotConfirmed'),
    );
    setText(slots, shown.villageSlotsText ?? NOTHING);
    setText(
      observedAt,
      shown.observedAt ? formatDateTime(new Date(shown.observedAt)) : translate('villageOverview.never'),
    );
    setText(state, translate(isRefreshing ? 'villageOverview.state.loading' : shown.stateKey));
    setText(
      reason,
      shown.reason ? translate('villageOverview.reasonValue', { reason: describeVillagesReason(shown.reason) }) : '',
    );
    // The text carries the described reason, the title the raw one; an empty title clears the one
    // before.
    setTitle(reason, shown.reason ?? '');
    setText(notice, noticeText());
    setTitle(notice, isRefreshing || !outcome ? '' : listRefusals(outcome).join(', '));
    // A disabled button sends no click, so a second refresh can't be started from here while one
    // is running.
    for (const button of buttons) setDisabled(button, isRefreshing);
  }

  function noticeText(): string {
    if (isRefreshing) return translate('villageOverview.refreshing');
    return outcome ? describeRefresh(outcome) : '';
  }

  // If the command fails, the old answer stays and the error goes to the caller. It does not call
  // draw itself but asks the status for a redraw.
  async function load(): Promise<void> {
    answer = await commands.getVillageOverview();
    // Set before the redraw, so that whatever is drawn from the shared data already finds the new
    // snapshot.
    loaded.accountOverview = answer.snapshot;
    status.redraw();
  }

  async function refresh(): Promise<void> {
    isRefreshing = true;
    draw();
    // Started without waiting, so both readings run side by side. The catch is attached at once
    // because a rejection during the wait for the overview would otherwise go unhandled; a failure
    // becomes null.
    const readingLive = commands.refreshLiveStatus().catch(() => null);
    // A rejected command becomes an ordinary refusal with a reason, so it can be reported like an
    // answer that says no.
    const overview = await commands
      .refreshVillageOverview()
      .catch(() => ({ success: false, reason: 'command-failed' }) as const);
    outcome = { overview, live: await readingLive };
    await status.refresh();
    isRefreshing = false;
    // Shows the outcome before the stored overview is loaded again, so the notice doesn't wait for
    // that.
    draw();
    await load();
  }
}
