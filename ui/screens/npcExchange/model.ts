/*
 * Turns a status snapshot into the texts, tones and flags of the NPC exchange screen, without
 * touching the page or keeping state between calls. The functions don't build on one another, so
 * they can be called in any order. What is missing from the snapshot comes back as null, as a
 * placeholder text or as the shared unread reading, so that it can't be mistaken for a real zero.
 */
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import {
  formatCoordinates,
  formatDateTime,
  formatLiveAmount,
  formatTimeOfDay,
  joinFacts,
  NOT_AVAILABLE,
  NOTHING,
} from '../../parts/format.ts';
import { getLiveVillageSnapshot } from '../../parts/liveVillage.ts';
import { describeNpcRun, describeNpcStatus } from '../../parts/npcOutcomes.ts';
import { type AutoNpc, describeNpcLimit, describeNpcSchedule, describeNpcSpending } from '../../parts/npcSchedule.ts';
import { shellKnownVillages } from '../../shell/header/villageOptions.ts';

/** A value read from the game, with its tooltip. */
export type Reading = { available: boolean; text: string; stale: boolean; title: string };

export type NpcBudgetDescriptor = {
  usedText: string;
  /** Null without a limit, and while the spend is unknown. */
  percent: number | null;
  /**
   * Danger follows the dailyLimitReached flag and warning follows the percentage, so the tone can
   * be danger while percent is null.
   */
  tone: 'danger' | 'warning' | 'accent';
  /** Why automatic exchanges wait. */
  objection: string | null;
};

/**
 * Unresolved means that the capital's id is unknown. Coordinates can be empty even when resolved,
 * if the village isn't among the known ones.
 */
export type NpcExchangeContextDescriptor = { resolved: boolean; name: string; coordinates: string; note: string };

/**
 * Compared with the unrounded percentage: 79.9 is still 'accent', 80 is 'warning'.
 */
const NEARLY_USED_PERCENT = 80;
/**
 * Shared by several readings, so a caller that needs a title spreads it into a new object.
 */
const UNREAD: Reading = { available: false, text: NOT_AVAILABLE, stale: false, title: '' };

/** The worker keeps its plan when it ends, but nobody is there to follow it. */
export function getNpcNextCheckAt({ bot, npcExchange: { automatic } }: StatusSnapshot): number | null {
  return automatic.autoEnabled && bot.state === 'running' ? automatic.nextCheckAt : null;
}

export function describeNpcScheduleLine(npc: AutoNpc): string {
  const { nextCheckReason, forecastAt } = npc;
  // Both are needed: another reason makes the time irrelevant, and a forecast without a time has
  // nothing to add.
  const isForecast = nextCheckReason === 'forecast' && forecastAt !== null;
  const forecast = isForecast && translate('npc.schedule.forecastAt', { time: formatTimeOfDay(forecastAt) });
  return joinFacts(describeNpcSchedule(npc), forecast);
}

export function describeNpcLastResult({ lastStatus, lastResult, lastCompletedAt }: AutoNpc): string {
  if (lastStatus === null) return NOTHING;
  // A status can be set while lastResult is null; the empty object then leaves step undefined, and
  // the status text is used.
  const { step, failedCheck = null } = lastResult ?? {};
  // A step says more than the bare 'failed'; with any other status it is ignored.
  const text = lastStatus === 'failed' && step ? describeNpcRun({ step, failedCheck }) : describeNpcStatus(lastStatus);
  return lastCompletedAt === null ? text : `${text} · ${formatTimeOfDay(lastCompletedAt)}`;
}

export function getNpcControlNoteKey({ bot, npcExchange }: StatusSnapshot): TextKey | null {
  // Checked first, so with the bot stopped and the automatic exchange off, the stopped bot is what
  // gets told.
  if (bot.state !== 'running') return 'npc.note.botStopped';
  return npcExchange.automatic.autoEnabled ? null : 'npc.note.autoDisabled';
}

/** The exchange runs in the capital, so no other village's granary is ever shown. */
export function getNpcCapitalGranaryDescriptor({ liveStatus, npcExchange }: StatusSnapshot): Reading {
  const capital = getLiveVillageSnapshot(liveStatus, npcExchange.manual.capitalVillageDid);
  const crop = capital?.resources.crop ?? null;
  const capacity = capital?.capacity.granary;
  // Crop is compared with null so that an empty granary still reads as 0, while a capacity of 0
  // counts as unread because it is divided by below.
  if (!capital || crop === null || !capacity) return { ...UNREAD, title: translate('npc.capitalGranary.unavailable') };

  const { cropFillPercentToExchange, minimumCropToExchange } = npcExchange.automatic;
  const percent = Math.min(100, (crop * 100) / capacity);
  // Both thresholds must hold, and the percentage is compared unrounded. With 63,920 of 80,000
  // crop it is 79.9, which misses a threshold of 80; the text rounds down to 79%, so it doesn't
  // show 80% beside a verdict of not met.
  const isMet = percent >= cropFillPercentToExchange && crop >= minimumCropToExchange;
  const verdict = translate(isMet ? 'npc.capitalGranary.thresholdMet' : 'npc.capitalGranary.thresholdNotMet');
  return {
    available: true,
    text: `${formatLiveAmount(crop)} / ${formatLiveAmount(capacity)} · ${Math.floor(percent)}%`,
    stale: capital.stale,
    title: `${verdict}\n${describeObservedAt(capital.observedAt)}`,
  };
}

export function getNpcGoldBalanceDescriptor({ liveStatus }: StatusSnapshot): Reading {
  const gold = liveStatus?.account.gold;
  // A balance of 0 is a real reading; only a null value or missing gold is unread.
  if (!gold || gold.value === null) return UNREAD;
  const title = gold.observedAt === null ? '' : describeObservedAt(gold.observedAt);
  return { available: true, text: formatLiveAmount(gold.value), stale: gold.stale, title };
}

export function getNpcBudgetDescriptor(npc: AutoNpc): NpcBudgetDescriptor {
  const { spentToday: spent, dailyMaxSpendGold: limit, dailyLimitReached } = npc;
  // The comparison comes before the division: 0 of 0 gives 100 instead of NaN, and 120 of 100
  // stays at 100.
  const percent = spent === null || limit === null ? null : spent >= limit ? 100 : (spent * 100) / limit;
  const isNearlyUsed = percent !== null && percent >= NEARLY_USED_PERCENT;
  return {
    usedText: describeNpcSpending(npc),
    percent,
    tone: dailyLimitReached ? 'danger' : isNearlyUsed ? 'warning' : 'accent',
    objection: describeNpcLimit(npc),
  };
}

export function getNpcExchangeContextDescriptor(
  status: StatusSnapshot,
  selectedId: string | null,
): NpcExchangeContextDescriptor {
  const { capitalVillageDid: capitalId, capitalVillageName } = status.npcExchange.manual;
  const scopeNote = translate('npc.context.scopeNote');
  if (capitalId === null) {
    return { resolved: false, name: translate('npc.capital.notResolved'), coordinates: '', note: scopeNote };
  }
  const villages = shellKnownVillages(status);
  // Without a selected village no id matches null, so selected stays undefined; the note below
  // doesn't use it in that case.
  const [capital, selected] = [capitalId, selectedId].map((id) => villages.find((village) => village.id === id));
  // Names fall back with || so that an empty name is passed over as well, down to the bare id.
  return {
    resolved: true,
    name: capitalVillageName || capital?.name || capitalId,
    coordinates: capital?.coordinates ? formatCoordinates(capital.coordinates) : '',
    note:
      selectedId === null || selectedId === capitalId
        ? scopeNote
        : translate('npc.context.selectedDiffers', { name: selected?.name || selectedId }),
  };
}

function describeObservedAt(observedAt: string): string {
  // Needs a text that Date.parse can read; any other would reach formatDateTime as NaN.
  return translate('shell.stat.observedAt', { time: formatDateTime(Date.parse(observedAt)) });
}
