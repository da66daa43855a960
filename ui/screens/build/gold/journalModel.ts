/*
 * Turns the gold part of an answer into display texts: what the village spent today, the account's
 * counters, up to ten journal rows and a note. The descriptor function picks the village's journal
 * and passes its entries to describeEntry, which takes wording and tone from the outcome table and
 * asks two helpers to word the purchase and the reason. Nothing here keeps state or touches the
 * page.
 */
import type { GoldPurchase, GoldSpendJournalEntry } from '../../../../src/modules/gold/journalEntry.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import type { GoldAnswer } from '../../../parts/build/goldAnswer.ts';
import { findGoldSkipText, formatGoldClock } from '../../../parts/build/goldStatus.ts';
import { translateBuildingName } from '../../../parts/build/labels.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import type { Tone } from '../../../parts/draw.ts';
import { NOT_AVAILABLE } from '../../../parts/format.ts';

export type BuildGoldJournalDescriptor = {
  villageTodayText: string;
  accountCountersText: string;
  rows: GoldJournalRow[];
  noteText: string | null;
};

export type GoldJournalRow = { id: string; text: string; tone: Tone };

const BUILD_GOLD_JOURNAL_VISIBLE_ROWS = 10;

/**
 * provenBy names the reason that adds nothing to the outcome, so the row leaves it out: finished
 * with queue-finished reads just "finished", while finished with ledger-write-failed gets its
 * reason in brackets. Outcomes without provenBy get no bracketed remark; the reason reaches their
 * text only as a parameter.
 */
const OUTCOMES: Record<GoldSpendJournalEntry['outcome'], { key: TextKey; tone: Tone; provenBy?: string }> = {
  finished: { key: 'goldJournal.outcome.finished', tone: 'secondary', provenBy: 'queue-finished' },
  exchanged: { key: 'goldJournal.outcome.exchanged', tone: 'secondary', provenBy: 'redeem-verified' },
  'use-click-failed': { key: 'goldJournal.outcome.useClickFailed', tone: 'warning' },
  'outcome-not-proven': { key: 'goldJournal.outcome.outcomeNotProven', tone: 'warning' },
  'not-spent': { key: 'goldJournal.outcome.notSpent', tone: 'muted' },
};

/** The reasons whose text is not named after their code. */
const RENAMED_REASON_KEYS: Readonly<Record<string, TextKey>> = {
  'finish-now-button-missing': 'goldJournal.reason.finishButtonMissing',
  'finish-now-click-failed': 'goldJournal.reason.finishClickFailed',
  'dialog-use-button-missing': 'goldJournal.reason.dialogConfirmMissing',
  'use-click-failed': 'goldJournal.reason.confirmClickFailed',
};

export function getBuildGoldJournalDescriptor(
  answer: GoldAnswer | null,
  villageId: string | null,
): BuildGoldJournalDescriptor {
  const journal = answer?.goldJournal;
  const village = journal?.villages[villageId ?? ''];
  const { build, npc } = journal?.counters ?? {};
  // A journal that lacks this village counts as zero gold, while no journal at all reads as not
  // available, so unknown spending is not shown as none.
  const nothing = journal ? 0 : NOT_AVAILABLE;
  // Rows keep the order in which the answer lists them; an eleventh entry is dropped before it is
  // worded.
  const rows = (village?.recent ?? [])
    .slice(0, BUILD_GOLD_JOURNAL_VISIBLE_ROWS)
    .map((entry) => describeEntry(entry, journal?.todayKey));
  const emptyNote = rows.length === 0 ? translate('goldJournal.empty') : null;
  // A null cap means no limit for npc but not available for build. A missing journal has no rows
  // either, so the unreadable note has to win over the empty one.
  return {
    villageTodayText: translate(
      'goldJournal.villageToday',
      village?.todayGoldByModule ?? { build: nothing, npc: nothing },
    ),
    accountCountersText: translate('goldJournal.accountCounters', {
      buildSpent: build?.spentToday ?? NOT_AVAILABLE,
      buildCap: build?.dailyCap ?? NOT_AVAILABLE,
      npcSpent: npc?.spentToday ?? NOT_AVAILABLE,
      npcCap: npc ? (npc.dailyCap ?? translate('goldJournal.noCap')) : NOT_AVAILABLE,
    }),
    rows,
    noteText: !journal || journal.state === 'unreadable' ? translate('goldJournal.unreadable') : emptyNote,
  };
}

function describeEntry(entry: GoldSpendJournalEntry, todayKey: string | undefined): GoldJournalRow {
  const { key, tone, provenBy } = OUTCOMES[entry.outcome];
  const reason = describeReason(entry.reason);
  const remark = provenBy && entry.reason !== provenBy ? ` (${reason})` : '';
  // dayKey is year-month-day, so cutting five characters turns 2030-05-13 into 05-13; entries of
  // the journal's own today show the time alone.
  const day = entry.dayKey === todayKey ? '' : `${entry.dayKey.slice(5)} `;
  const text = translate('goldJournal.row', {
    time: day + formatGoldClock(entry.at),
    module: entry.module.toUpperCase(),
    what: describePurchase(entry.what) || NOT_AVAILABLE,
    gold: entry.gold,
    outcome: translate(key, { reason }) + remark,
  });
  return { id: entry.id, text, tone };
}

/**
 * No purchase gives undefined and an empty order list gives an empty string; the caller's || turns
 * both into the not-available text.
 */
function describePurchase(what: GoldPurchase | null): string | undefined {
  if (what?.kind === 'npc-exchange') return translate('goldJournal.what.npcExchange', what.resources);
  return what?.orders
    .map(({ buildingName, targetLevel: level }) =>
      translate('goldJournal.what.order', { name: translateBuildingName(buildingName), level }),
    )
    .join(', ');
}

/**
 * Looks in the renamed reasons first, then for a text named after the code, then among the gold
 * skip texts. A code unknown to all three is shown as it is, so it stays visible in the row.
 */
function describeReason(code: string): string {
  const key = RENAMED_REASON_KEYS[code];
  return key ? translate(key) : (findCodeText('goldJournal.reason.', code) ?? findGoldSkipText(code) ?? code);
}
