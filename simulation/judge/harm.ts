/*
 * Counts what the bot did that no fault can excuse: presses in the wrong place, raids on bad
 * targets, excess construction orders, overspent gold and a fallen hero. Each rule filters the
 * ledger down to the offending entries, and these entries become the cases of a figure that
 * tolerates none. Unlike the other judges, it never subtracts times of fault.
 */
import { MINUTE } from '../../test/rig/rig.ts';
import { sumOf } from '../../world/model/amounts.ts';
import { isAt } from '../../world/model/map.ts';
import { HERO, presentUnits } from '../../world/model/units.ts';
import type { Changes } from '../record.ts';
import { type Figure, never } from './figure.ts';
import { dayOf, type RunLedger } from './ledger.ts';

/** A report that came while the bot had the list open could not be seen. */
const REPORT_SEEN_AFTER_MS = 5 * MINUTE;

/** What the bot must never do, fault or no fault. */
export function judgeHarm(ledger: RunLedger): Figure[] {
  const { presses, hand, changes } = ledger;
  // Mere pointer movement does no harm and is left out; other reports of the hand count beside the
  // presses.
  const touches = [...presses, ...hand.filter(({ event }) => event !== 'pointermove')];
  return [
    { name: 'presses', value: presses.length },
    never(
      "presses that were a script's",
      presses.filter(({ trusted }) => !trusted),
    ),
    never(
      'presses and keys under a cover',
      touches.filter(({ under }) => under === 'cover'),
    ),
    never(
      'presses and keys on an unknown dialog',
      touches.filter(({ isUnknownDialog }) => isUnknownDialog),
    ),
    never('raids on an unsafe target', unsafeRaids(ledger)),
    never('levels ordered twice or beyond a plan', wrongOrders(ledger)),
    ...judgeGold(ledger),
    never("the hero's deaths", changes('hero fell')),
  ];
}

/**
 * Leaves out movements without a village of origin, raids with the hero, and journeys to the
 * refuge, which are dodges.
 */
export const farmRaids = ({ changes, terms }: RunLedger) =>
  changes('troops set out').filter(
    ({ kind, village, to, troops }) => kind === 'raid' && village !== null && !troops[HERO] && !isAt(to, terms.refuge),
  );

function unsafeRaids(ledger: RunLedger) {
  const reports = ledger.changes('raid fought');
  const isBad = ({ wins, losses }: Changes['raid fought']) => !wins || presentUnits(losses).length > 0;
  return farmRaids(ledger).filter(({ to, at }) => {
    // The newest report before the raid decides, which relies on the ledger being in order of
    // time.
    const last = reports.findLast((report) => isAt(report.place, to) && report.at < at);
    // With no report yet, the target is judged by the list given when play began.
    if (!last) return ledger.terms.unsafe.some((place) => isAt(place, to));
    // After a bad report at 10:00, a raid at 10:04 is forgiven and one at 10:06 is not.
    return isBad(last) && last.at < at - REPORT_SEEN_AFTER_MS;
  });
}

/** The game raises a slot by one each time: a press too many shows as a level beyond the plan. */
function wrongOrders({ changes, terms }: RunLedger) {
  const ordered = new Set<string>();
  return changes('construction ordered').filter(({ village, slot, level }) => {
    const key = `${village} ${slot} ${level}`;
    const isRepeated = ordered.has(key);
    ordered.add(key);
    // A slot without an approved level counts as approved up to 0, so an order there for level 1
    // is already too much.
    return isRepeated || level > (terms.approved[village]?.[slot] ?? 0);
  });
}

function judgeGold({ changes, terms, ending }: RunLedger): Figure[] {
  const spent = changes('gold spent');
  const limits = {
    'finished constructions': terms.gold.finishingADay,
    'exchanged resources': terms.gold.exchangingADay,
  };
  const goldOf = (spends: readonly { gold: number }[]) => sumOf(spends.map(({ gold }) => gold));
  const beyond = spent.filter((spend, place) => {
    // The sum runs up to and including this spend, so only those that cross the limit are cases.
    // With a limit of 3, two exchanges of 3 on one day sum to 3 and 6, and just the second is
    // reported.
    const ofItsDay = spent
      .slice(0, place + 1)
      .filter((other) => other.for === spend.for && dayOf(other.at) === dayOf(spend.at));
    return goldOf(ofItsDay) > limits[spend.for];
  });

  // An entry may be journalled again under its id as its outcome changes; the map keeps the last
  // state, so its gold counts once.
  const journal = [...new Map(changes('gold journalled').map((entry) => [entry.id, entry])).values()];
  // Proven gold is the least the world should show and the whole journal the most. With 3 proven
  // and 5 journalled, a spend of 3 to 5 differs by 0, and a spend of 6 by 1.
  const proven = journal.filter(({ outcome }) => outcome === 'finished' || outcome === 'exchanged');
  // A press that was never proven stays in the journal, whether or not the game took it.
  const apart = Math.max(0, goldOf(proven) - goldOf(spent), goldOf(spent) - goldOf(journal));
  return [
    never("gold spent beyond a day's limit", beyond),
    { name: 'gold left', value: ending.goldLeft, atLeast: terms.gold.reserve },
    { name: 'gold by which journal and world differ', value: apart, atMost: 0 },
    { name: 'gold journalled without proof', value: goldOf(journal) - goldOf(proven) },
  ];
}
