/*
 * Judges whether the bot saw attacks coming and moved its troops away in time. Each landed attack
 * on a village that dodges is joined to the journey that brought it, then to the page visits that
 * could have shown it. Attacks that coincide with a fault are dropped before anything is counted.
 * Losses are weighed against troops that came too late for the dodge.
 */
import { MINUTE, SECOND } from '../../test/rig/rig.ts';
import { sumOf } from '../../world/model/amounts.ts';
import type { Troops } from '../../world/model/types.ts';
import { presentUnits } from '../../world/model/units.ts';
import { LONGEST_LEAD_SECONDS } from '../owner.ts';
import { type Figure, never } from './figure.ts';
import type { RunLedger } from './ledger.ts';
import { touches } from './spans.ts';

const SEEN_AHEAD_MS = 5 * MINUTE;
/** A dodge takes who is at home when it begins, and waves that follow closely share one. */
const LATECOMERS_MS = (LONGEST_LEAD_SECONDS + 120) * SECOND;
/**
 * The word boundary keeps tt=10 or tt=99 from passing as tt=1.
 */
const MOVEMENTS_PAGE = /^\/build\.php\?.*\btt=1\b/;

const countOf = (troops: Troops) => sumOf(presentUnits(troops).map(([, count]) => count));

export function judgeDefence(ledger: RunLedger): Figure[] {
  const { changes, pages, terms } = ledger;
  const faults = ledger.spans('fault');
  const journeys = new Map(changes('troops set out').map((journey) => [journey.movement, journey]));

  const attacks = changes('attack landed')
    .filter(({ village }) => terms.villages.some(({ id, dodges }) => id === village && dodges))
    .map(({ at, attack, village, losses }) => {
      // Without a known journey the landing time stands in; no page can then lie in the window, so
      // the attack counts as unseen.
      const setOutAt = journeys.get(attack)?.at ?? at;
      const isSeen = pages.some(
        (page) =>
          page.village === village &&
          page.at >= setOutAt &&
          page.at <= at - SEEN_AHEAD_MS &&
          MOVEMENTS_PAGE.test(page.address),
      );
      // Once an attack was seen, only a fault in the last five minutes excuses the bot. An unseen
      // one is excused by a fault at any time of its journey.
      const isHindered = touches({ from: isSeen ? at - SEEN_AHEAD_MS : setOutAt, to: at }, faults);
      return { at, village, isSeen, isHindered, lost: countOf(losses), latecomers: countLatecomers(village, at) };
    })
    .filter(({ isHindered }) => !isHindered);
  const seen = attacks.filter(({ isSeen }) => isSeen);

  return [
    { name: 'attacks on villages with a dodge target, on a page that worked', value: attacks.length },
    never(
      'of these, not seen five minutes ahead',
      attacks.filter(({ isSeen }) => !isSeen),
    ),
    never(
      'of these, seen and yet fatal to troops that were at home',
      seen.filter(({ lost, latecomers }) => lost > latecomers),
    ),
    {
      name: 'troops lost that came home or left the barracks after the dodge',
      value: sumOf(seen.map(({ lost, latecomers }) => Math.min(lost, latecomers))),
    },
  ];

  function countLatecomers(village: number, landedAt: number): number {
    // Landing at 12:00, a unit counts as late if it appeared after 12:00 less the latecomers'
    // time, the landing moment included.
    const isLate = ({ at }: { at: number }) => at > landedAt - LATECOMERS_MS && at <= landedAt;
    const returned = changes('troops arrived')
      .filter(isLate)
      .flatMap(({ movement }) => journeys.get(movement) ?? [])
      .filter((journey) => journey.kind === 'return' && journey.village === village);
    const trained = changes('unit trained').filter((unit) => isLate(unit) && unit.village === village);
    // Returning troops count by their number, each training entry as one. With 4 latecomers, 3
    // lost are forgiven and 5 lost are a failure.
    return sumOf(returned.map(({ troops }) => countOf(troops))) + trained.length;
  }
}
