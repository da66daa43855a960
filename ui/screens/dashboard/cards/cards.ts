/*
 * Projects one moment, meaning status, loaded settings and time, into the card of each dashboard
 * module. The projections here share a pattern: read the switch, describe the state, send times
 * and reasons through planned with the bot's state, and key the values by the element that shows
 * them. Since the cards come from the same moment, they cannot disagree about the time or the bot.
 * Nothing is drawn or stored here; hero and guard cards are projected by their own modules.
 */
import { translate } from '../../../i18n/translate.ts';
import { getCanonicalBotTaskCounts } from '../../../parts/buildTasks.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import { describeDashboardFarmRun, describeFarmWorkerState, getDashboardFarmRun } from '../../../parts/farmRun.ts';
import { NOTHING } from '../../../parts/format.ts';
import { describeNpcSchedule, describeNpcSpending } from '../../../parts/npcSchedule.ts';
import { getMarketStep } from '../marketStep.ts';
import { getDashboardMilitaryNextReason } from '../militaryReason.ts';
import type { ModuleKey, Moment } from '../modules.ts';
import { count, plain, planned, timerTo, type Value } from '../value.ts';
import { type Card, describeSwitch } from './card.ts';
import { projectDodgeCard, projectProtectionCard } from './guardCards.ts';
import { projectHeroCard } from './heroCard.ts';

/**
 * The record type demands a card for each module key, so a new module does not type-check until it
 * has one here.
 */
export function projectCards(moment: Moment): Record<ModuleKey, Card> {
  return {
    farm: projectFarmCard(moment),
    build: projectBuildCard(moment),
    military: projectMilitaryCard(moment),
    hero: projectHeroCard(moment),
    market: projectMarketCard(moment),
    attackDetection: projectProtectionCard(moment),
    autoDodge: projectDodgeCard(moment),
    npc: projectNpcCard(moment),
  };
}

function projectFarmCard({ status, loaded, nowMs }: Moment): Card {
  const { farm, bot } = status;
  const { enabled, manualCycle, strategy } = farm;
  const worker = describeFarmWorkerState({ enabled, inFlight: manualCycle.inFlight, botState: bot.state });
  // Serves twice: its description is preferred as the timer text, and its time is the fallback for
  // a countdown.
  const run = getDashboardFarmRun(status, loaded.longBreakSettings, nowMs);
  // False while farming is off, which sends the timer below to timerTo. When there are words, a
  // run in the state "now" is shown as a live figure and the others as text.
  const words = enabled && planned(bot, describeDashboardFarmRun(run));
  return {
    isOn: enabled,
    state: { text: translate(worker.key), tone: enabled ? 'secondary' : 'muted' },
    timer: words
      ? { text: words, title: words, isLive: run.state === 'now', isText: run.state !== 'now' }
      : timerTo(enabled, planned(bot, run.at), nowMs),
    values: {
      dashFarmStrategy: plain(translate(`farm.strategy.${strategy}`)),
      dashFarmListCount: count(loaded.farmSettings?.farmListCount),
    },
  };
}

function projectBuildCard({ status: { build, bot }, nowMs }: Moment): Card {
  const isOn = build.enabled;
  // The status carries a reason code; its words are looked up under this prefix and used only
  // while the module is on.
  const reason = findCodeText('dashboard.build.reason.', build.nextWake?.reason);
  return {
    isOn,
    state: describeSwitch(isOn, bot),
    timer: timerTo(isOn, planned(bot, build.nextWake?.at), nowMs),
    values: {
      dashBuildQueue: count(getCanonicalBotTaskCounts(build.botTaskQueue)?.activeCount),
      dashBuildNextReason: plain(isOn ? planned(bot, reason) : NOTHING),
    },
  };
}

function projectMilitaryCard({ status, nowMs }: Moment): Card {
  const { military, villages, bot } = status;
  const isOn = military.enabled;
  // Villages whose own military switch is on, which is separate from the module's switch. Both the
  // mode line and the count are taken from this list, so 6 such villages out of 8 give "6 of 8".
  const training = villages.filter((village) => village.military.enabled);
  return {
    isOn,
    state: describeSwitch(isOn, bot),
    timer: timerTo(isOn, planned(bot, military.nextWake?.at), nowMs),
    values: {
      dashMilitaryMode: plain(describeMilitaryMode(training)),
      dashMilitaryVillages: plain(
        villages.length > 0
          ? translate('dashboard.military.villagesValue', { enabled: training.length, total: villages.length })
          : null,
      ),
      dashMilitaryNextReason: plain(isOn ? planned(bot, getDashboardMilitaryNextReason(status)) : NOTHING),
    },
  };
}

/** Each village has a mode of its own. */
function describeMilitaryMode(training: readonly Pick<Moment['status']['villages'][number], 'military'>[]): string {
  // Whatever is not live counts as dry-run by subtraction, so the two figures add up to the
  // training villages: 6 with 5 live leaves 1.
  const live = training.filter(({ military }) => military.mode === 'live').length;
  const modes = [
    { key: 'military.editor.modeLive', count: live },
    { key: 'military.editor.modeDryRun', count: training.length - live },
  ] as const;
  // Drops a mode that no village uses. Figures appear only when both modes remain: 5 and 1 read
  // "live: 5 · dry-run: 1", while 6 and 0 read just the live label. With no training village the
  // joined text is empty and NOTHING takes its place.
  const used = modes.filter(({ count }) => count > 0);
  return used.map(({ key, count }) => translate(key) + (used.length > 1 ? `: ${count}` : '')).join(' · ') || NOTHING;
}

function projectMarketCard({ status, nowMs }: Moment): Card {
  const { market, bot } = status;
  // The status may lack a market section. Null then means "not known" and must not be folded into
  // false, because describeSwitch and the next reason below treat the two differently.
  const isOn = market?.enabled ?? null;
  // Not worked out while the market is off or unknown; the optional reads below then pass
  // undefined on.
  const step = isOn ? getMarketStep(status, nowMs) : null;
  return {
    isOn,
    state: marketState() ?? describeSwitch(isOn, bot),
    timer: timerTo(isOn, planned(bot, step?.at), nowMs),
    values: {
      dashMarketMode: plain(
        market && translate(market.mode === 'live' ? 'market.mode.liveShort' : 'market.mode.dryRunShort'),
      ),
      dashMarketNextReason: plain(isOn === false ? NOTHING : planned(bot, step?.text)),
    },
  };

  function marketState(): Value | null {
    // Asks for the switch first, so a market that is off reads as disabled even if its state still
    // says running.
    if (isOn && market?.state === 'running') return { text: translate('market.state.running'), tone: 'secondary' };
    if (isOn && market?.state === 'not-allowed')
      return { text: translate('dashboard.market.notAllowed'), tone: 'warning' };
    // Null lets the caller fall back to describeSwitch.
    return null;
  }
}

function projectNpcCard({ status: { npcExchange, bot }, nowMs }: Moment): Card {
  // The card covers the automatic exchange alone, so its switch, schedule and spending all come
  // from this part of the status.
  const npc = npcExchange.automatic;
  const isOn = npc.autoEnabled;
  // A reached daily limit shows as danger even while the exchange is off; the switch decides only
  // below the limit.
  const spendingTone = npc.dailyLimitReached ? 'danger' : isOn ? 'default' : 'secondary';
  return {
    isOn,
    state: describeSwitch(isOn, bot),
    timer: {
      ...timerTo(isOn, planned(bot, npc.nextCheckAt), nowMs),
      title: isOn ? describeNpcSchedule(npc) : '',
    },
    values: { dashNpcUsage: { text: describeNpcSpending(npc), tone: spendingTone } },
  };
}
