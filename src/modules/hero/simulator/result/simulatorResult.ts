/*
 * Turns the raw page evidence into a typed simulation result, or into a refusal with one reason.
 * The checks run first and in order: evidence, form, results with both sides, the doubts about the
 * result, and the time of observation. Only then are the numbers read, each field going through a
 * shared callback that returns its value or null and records the reason under the field's name. So
 * an unreadable number costs just that field, while a failed check costs the whole result.
 */
import { parseTravianAmount } from '../../../../game/texts.ts';
import { hasClass } from '../../../../utils/text.ts';
import { onlyOne } from '../../heroPage/parsers/heroText.ts';
import { asCount } from '../../state/heroSnapshot.ts';
import { toObservedAtIso } from '../../timing/isoTime.ts';
import { classNumber } from '../shownText.ts';
import { readDefenderUnits } from './defenderOutcome.ts';
import { readHero } from './heroOutcome.ts';
import { doubtAboutResult, type ShownResult } from './resultFreshness.ts';
import {
  notShown,
  SIMULATOR_RESULT_REASON as REASON,
  type Shown,
  type SimulatorResultParse,
  type SimulatorResultReading,
  type SimulatorResultReason,
  shownOr,
  UNKNOWN_REASON,
  type UnknownFields,
} from './resultReading.ts';
import type { IconValue, SimulatorResultEvidence, SimulatorResultSide } from './simulatorResult.page.ts';
import { rowsByColumn } from './unitRows.ts';

/** Answers a field's value, and notes why there is none. */
type Take = <T>(field: string, value: Shown<T>) => T | null;

/** A result that is not proven fresh and a raid's is refused whole; of any other, nothing is guessed. */
export function parseSimulatorResultEvidence(evidence: SimulatorResultEvidence | null): SimulatorResultParse {
  if (!evidence) return refusal(REASON.NO_EVIDENCE);
  if (!evidence.simulatorPresent) return refusal(REASON.PAGE_MARKERS_MISSING);
  const { resultsPresent, attack, defence } = evidence;
  if (!resultsPresent || !attack || !defence) return refusal(REASON.RESULTS_MISSING);
  // Spread anew so that attack and defence carry their non-null types into the functions below.
  const shownResult = { ...evidence, attack, defence };
  const doubt = doubtAboutResult(shownResult);
  if (doubt) return refusal(doubt);
  const observedAt = toObservedAtIso(evidence.observedAtMs);
  if (!observedAt) return refusal(REASON.OBSERVED_AT_MISSING);

  const unknown: UnknownFields = {};
  // The callback fills unknown while readNumbers runs, so unknown is complete only once that call
  // has returned.
  const numbers = readNumbers(shownResult, (field, { value, reason }) => {
    if (reason) unknown[field] = reason;
    return value;
  });
  return { ok: true, reason: null, result: { ...numbers, observedAt }, unknown };
}

function readNumbers(result: ShownResult, take: Take): Omit<SimulatorResultReading, 'observedAt'> {
  const { attack, defence, attackerInputs, statistics, rewards } = result;
  const rows = rowsByColumn(attack);
  const hero = readHero(attack, rows, attackerInputs.heroHealth);
  const defender = readDefenderUnits(defence);
  // Flattens the cells of all statistics rows, because a strength is found by its icon and not by
  // its row. Without statistics the list is empty and both strengths come out as unreadable.
  const cells = statistics?.flatMap((row) => row.cells) ?? [];
  const strength = (token: string) =>
    shownOr(onlyAmount(cells.filter(({ icon }) => hasClass(icon, token))), UNKNOWN_REASON.STRENGTH_UNREADABLE);
  const row = (name: keyof typeof rows) => take(`attackerUnits.${name}`, rows[name]);

  // The movement can be a constant because parseSimulatorResultEvidence refuses any doubtful
  // result before it gets here. The two defender totals bypass take, so no reason is noted under
  // their own names.
  return {
    movement: 'raid',
    heroHealthBefore: take('heroHealthBefore', hero.before),
    heroHealthAfter: take('heroHealthAfter', hero.after),
    heroHealthLoss: take('heroHealthLoss', hero.loss),
    heroSurvived: take('heroSurvived', hero.survived),
    attackerStrength: take('attackerStrength', strength('offence_medium')),
    defenderStrength: take('defenderStrength', strength('defence_medium')),
    attackerTribe: take('attackerTribe', tribeOf(attack)),
    defenderTribe: take('defenderTribe', tribeOf(defence)),
    attackerUnits: { initial: row('initial'), lost: row('lost'), wounded: row('wounded'), result: row('result') },
    defenderInitial: take('defenderInitial', defender.initial),
    defenderKilled: take('defenderKilled', defender.killed),
    defenderInitialTotal: defender.initialTotal,
    defenderKilledTotal: defender.killedTotal,
    defenderLossFraction: take('defenderLossFraction', defender.lossFraction),
    ...readRewards(rewards, take),
  };
}

function readRewards(
  rewards: readonly IconValue[] | null,
  take: Take,
): Pick<SimulatorResultReading, 'rewardPerResource' | 'rewardTotal'> {
  // One reason serves the whole block: absent when there are no rewards to look at, unreadable
  // when they are there but an amount can't be told.
  const reason = rewards ? UNKNOWN_REASON.REWARD_UNREADABLE : UNKNOWN_REASON.REWARDS_ABSENT;
  const reward = (resource: string, iconClass: string) => {
    // All four resources report under the same field here, so an absent block leaves one note for
    // rewardPerResource instead of four.
    if (!rewards) return take('rewardPerResource', notShown(reason));
    // The whole class text must equal the wanted one apart from outer spaces: "r1" matches, but
    // "r1 small" doesn't. The strengths above are matched by a single class token instead.
    const amount = onlyAmount(rewards.filter(({ icon }) => icon?.trim() === iconClass));
    return take(`rewardPerResource.${resource}`, shownOr(amount, reason));
  };
  const rewardPerResource = {
    lumber: reward('lumber', 'r1'),
    clay: reward('clay', 'r2'),
    iron: reward('iron', 'r3'),
    crop: reward('crop', 'r4'),
  };
  // One unread resource makes the total null, since a partial sum would look like a real one.
  // Amounts of 10, 20, 30 and 40 give 100; 10, null, 30 and 40 give null.
  const total = Object.values(rewardPerResource).reduce((sum, one) =>
    sum === null || one === null ? null : sum + one,
  );
  return { rewardPerResource, rewardTotal: take('rewardTotal', shownOr(total, reason)) };
}

/**
 * The entries are narrowed by icon beforehand, and onlyOne guards against picking one of several.
 * Without an entry, null goes through the parser in place of a text.
 */
function onlyAmount(entries: readonly IconValue[]): number | null {
  return asCount(parseTravianAmount(onlyOne(entries)?.value ?? null));
}

function tribeOf({ className }: SimulatorResultSide): Shown<number> {
  return shownOr(classNumber(className, 'tribe'), UNKNOWN_REASON.TRIBE_UNREADABLE);
}

function refusal(reason: SimulatorResultReason): SimulatorResultParse {
  return { ok: false, reason, result: null, unknown: null };
}
