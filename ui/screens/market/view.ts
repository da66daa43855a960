/*
 * Runs the market screen: it polls the bot's market status, keeps the last readable answer in one
 * variable and draws the controls, form, cards and lists from it. A full render includes the
 * journal, while a tick redraws just the status card and the live lists. Both stop at once while
 * another screen is current. Form and status depend on each other: the form asks for the offers,
 * and the lists take village names and the alert hours from the loaded form.
 */
import type { MarketStatus } from '../../../src/modules/market/marketStatusTypes.ts';
import type { OffersProjection } from '../../../src/modules/market/offers/offersTypes.ts';
import { letGo } from '../../parts/letGo.ts';
import { createPoll } from '../../parts/poll.ts';
import type { StartScreen } from '../../shell/page.ts';
import { createControls } from './controlCard.ts';
import { startMarketSettingsForm } from './settings/settingsForm.ts';
import { createJournalCard, createLiveLists, createStatusCard } from './status/statusCards.ts';

const STATUS_REFRESH_MS = 5000;
const JOURNAL_LIMIT = 100;

export const startMarket: StartScreen = (page) => {
  const { commands, navigation, status } = page;
  /** The last one that could be read. */
  let market: MarketStatus | null = null;
  // getOffers reads the market variable when it is called, so the form gets the latest status
  // although none exists yet at this point.
  const form = startMarketSettingsForm(page, getOffers);
  const drawControls = createControls(page, refreshStatus);
  const drawStatus = createStatusCard();
  const drawLists = createLiveLists();
  const drawJournal = createJournalCard();
  // When no villages are awaited, a plain false goes into Promise.all, which accepts it as already
  // settled.
  const poll = createPoll(STATUS_REFRESH_MS, () =>
    Promise.all([refreshStatus(), awaitsVillages() && form.loadVillages()]),
  );
  letGo(form.load());

  return {
    render,
    tick,
    // Draws what is already known first, then refreshes the form. The status follows even if that
    // refresh fails, because finally runs either way.
    enter() {
      poll.keepRunning(true);
      render();
      letGo(form.refresh().finally(refreshStatus));
    },
    leave: () => poll.keepRunning(false),
  };

  async function refreshStatus(): Promise<void> {
    // A rejected call becomes null and an unsuccessful answer is passed over, so the last good
    // status stays on the screen.
    const answer = await commands.getMarketStatus({ limit: JOURNAL_LIMIT }).catch(() => null);
    if (answer?.success) market = answer.status;
    render();
  }

  /** While the market is off, no village's offers are checked. */
  function getOffers(): OffersProjection | null {
    // Spreads into a new object, so the forced off mode does not leak into the stored status.
    return market && { ...market.offers, mode: market.enabled ? market.offers.mode : 'off' };
  }

  /** The bot was started while the screen was open. */
  function awaitsVillages(): boolean {
    // Also true while the form has loaded nothing, since the missing length counts as empty.
    return status.current()?.bot.state === 'running' && !form.loaded()?.villages.length;
  }

  function render(): void {
    if (navigation.current() !== 'market') return;
    const nowMs = Date.now();
    drawControls();
    form.render();
    tick(nowMs);
    if (market) drawJournal(market, { nowMs, villages: form.loaded()?.villages ?? [] });
  }

  function tick(nowMs: number): void {
    if (navigation.current() !== 'market' || !market) return;
    const loaded = form.loaded();
    const snapshot = status.current();
    const inspectionActive = snapshot?.inspection.active === true;
    drawStatus(market, { nowMs, inspectionActive, botState: snapshot?.bot.state ?? null });
    drawLists(market, { nowMs, villages: loaded?.villages ?? [] }, loaded?.settings.starvationAlertHours ?? null);
  }
};
