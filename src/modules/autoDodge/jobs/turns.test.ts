/*
 * Checks who gets the page and when, first with hand-made landings and then with drawn waves. The
 * tables give times in seconds, which turnOf turns into milliseconds before planTurns, listDue and
 * givesWay see them. The last test plays whole waves through the same functions with a simulated
 * clock, so it also covers how turns are planned anew after each dodge.
 */
import { expect, test } from 'vitest';
import { createChance } from '../../../../simulation/chance.ts';
import { givesWay, hasTimeForAnotherTry, listDue, planTurns, type Turn } from './turns.ts';

/** Seconds; a dodge is given 45 and usually takes 30. */
type Row = { lands: number; leaves?: number } & Partial<Pick<Turn, 'hasClaim' | 'isSpare'>> & { notBefore?: number };

/**
 * Divided by the factor of 1.5 this makes the usual 30 seconds; the quickest dodge counts as a
 * third, 15 seconds.
 */
const DODGE_MS = 45_000;
const TICK_MS = 3_000;

/**
 * Unless told otherwise, troops leave 60 seconds before the landing, may leave as early as they
 * like and have a claim.
 */
function turnOf(jobKey: string, { lands, leaves = lands - 60, notBefore = 0, ...row }: Row): Turn {
  const times = { dispatchAt: leaves * 1000, attackArrivalAt: lands * 1000, earliestDispatchAt: notBefore * 1000 };
  return { jobKey, hasClaim: true, isSpare: false, ...times, ...row };
}

/**
 * Plans afresh for the given second and takes the head of the list, since only the first one gets
 * the page.
 */
function whoGoes(rows: Record<string, Row>, second: number): string {
  const turns = Object.entries(rows).map(([key, row]) => turnOf(key, row));
  const now = second * 1000;
  return listDue(planTurns(turns, now, DODGE_MS), now, DODGE_MS)[0]?.jobKey ?? 'nobody';
}

const REFUSED = { hasClaim: false };
/**
 * Spare turns are given no claim here, just as planJobTurns does it.
 */
const SPARE = { hasClaim: false, isSpare: true };

// `goes` maps a second to whoever should have the page then, often on both sides of a switch. In
// the first row A lands at 600 and leaves at 540; less 45 seconds for the dodge and 15 of margin,
// he starts at 480. With three landings at 600 the last call is 590, and three steps of 45 seconds
// back lead to 455.
test.each<{ why: string; rows: Record<string, Row>; goes: Record<number, string> }>([
  { why: 'a minute before his second', rows: { A: { lands: 600 } }, goes: { 479: 'nobody', 480: 'A' } },
  {
    why: 'earlier than his second allows',
    rows: { A: { lands: 600, leaves: 615 } },
    goes: { 544: 'nobody', 545: 'A' },
  },
  {
    why: 'back from the last landing, each gets the time of one dodge',
    rows: { A: { lands: 600 }, B: { lands: 600 }, C: { lands: 600 } },
    goes: { 454: 'nobody', 455: 'A' },
  },
  {
    why: 'the earliest landing first, and who cannot finish any more last',
    rows: { A: { lands: 600 }, B: { lands: 640 } },
    goes: { 575: 'A', 576: 'B' },
  },
  {
    why: 'who only waits for his second gives the page up',
    rows: { A: { lands: 700, leaves: 560 }, B: { lands: 710, leaves: 510 } },
    goes: { 500: 'B', 530: 'A' },
  },
  {
    why: 'who has failed goes again where it harms nobody',
    rows: { A: { lands: 600, ...REFUSED }, B: { lands: 640 }, C: { lands: 641 } },
    goes: { 500: 'A', 540: 'B' },
  },
  {
    why: 'his last chance comes before a second that was only drawn',
    rows: { A: { lands: 600, ...REFUSED }, B: { lands: 665, leaves: 560 } },
    goes: { 530: 'B', 531: 'A', 561: 'B' },
  },
  {
    why: 'an emptied village is looked at only before anybody else is due',
    rows: { A: { lands: 600, ...SPARE }, B: { lands: 640 } },
    goes: { 509: 'nobody', 510: 'A', 520: 'B' },
  },
  {
    why: 'never so early that the troops are home again',
    rows: { A: { lands: 600, notBefore: 540 }, B: { lands: 600 }, C: { lands: 600 }, D: { lands: 600 } },
    goes: { 454: 'nobody', 455: 'B', 530: 'A' },
  },
])('$why: $goes', ({ rows, goes }) => {
  expect(Object.fromEntries(Object.keys(goes).map((second) => [second, whoGoes(rows, Number(second))]))).toEqual(goes);
});

test('nobody leaves so early that he is home again, however many wait behind him', () => {
  // C and B behind him push A's departure back to 457, but his troops may not leave before 530,
  // and that limit wins.
  const turns = [turnOf('A', { lands: 600, notBefore: 530 }), turnOf('B', { lands: 601 }), turnOf('C', { lands: 602 })];
  expect(planTurns(turns, 0, DODGE_MS)[0]).toMatchObject({ jobKey: 'A', leaveAt: 530_000 });
});

// In the last row the holder would be done at 570 + 30 = 600, while the other has to start by 560,
// so the page changes hands. In the second row the other can start as late as 635 and leaves after
// the holder, so it stays.
test.each([
  { why: 'to one that leaves before him', other: { lands: 700, leaves: 560 }, doesSo: true },
  { why: 'to none that would only wait as well', other: { lands: 700, leaves: 590 }, doesSo: false },
  { why: 'to one that can’t wait until he has left', other: { lands: 625, notBefore: 580 }, doesSo: true },
])('at 569, who waits for 570 lets another have the page: $doesSo, $why', ({ other, doesSo }) => {
  const turns = [turnOf('holder', { lands: other.lands + 5, leaves: 570 }), turnOf('other', other)];
  const now = 569_000;
  expect(givesWay('holder', planTurns(turns, now, DODGE_MS), now, DODGE_MS)).toBe(doesSo);
});

type Army = { turn: Turn; isRefused: boolean; spentMs: number; leftAt: number | null };

/** Up to a dozen villages, struck within some minutes; the first one's target is refused for good. */
function drawWave(seed: number): Army[] {
  // The seed picks the wave, and the failure message names it, so that a single wave can be played
  // again.
  const chance = createChance(seed);
  const widestGap = chance.oneOf([5, 30, 60]);
  let lands = 700;
  return Array.from({ length: chance.between(2, 12) }, (_, index) => {
    // Gaps are 0 or more, so the armies stand in the order of their landings and the refused one
    // is among the first to be struck.
    lands += chance.between(0, widestGap);
    const turn = turnOf(`${index}`, { lands, leaves: lands - chance.between(30, 300) });
    return { turn, isRefused: index === 0, spentMs: 0, leftAt: null };
  });
}

/** Plays a wave as the loop would: each dodge prepares, waits for its second unless it has to hurry, and sends. */
function play(armies: Army[]): Army[] {
  const usualMs = DODGE_MS / 1.5;
  for (let now = 0; now < 1_500_000; now += TICK_MS) {
    // Ten seconds before the landing an army drops out, whether it got away or not.
    const open = armies.filter(({ leftAt, turn }) => leftAt === null && now <= turn.attackArrivalAt - 10_000);
    // One failure costs the claim: 30 seconds spent plus 30 for another try exceed the 45 allowed.
    const turns = open.map(({ turn, spentMs }) => ({ ...turn, hasClaim: hasTimeForAnotherTry(spentMs, DODGE_MS) }));
    const [next] = listDue(planTurns(turns, now, DODGE_MS), now, DODGE_MS);
    const army = armies.find(({ turn }) => turn.jobKey === next?.jobKey);
    // Nobody takes the page while the departure is more than a usual dodge away; the clock just
    // ticks on.
    if (!next || !army || next.leaveAt > now + usualMs) continue;
    // Whoever goes next asks for the page at once.
    now = Math.max(now + usualMs / 2, next.leaveAt) + usualMs / 2 - TICK_MS;
    // The refused army pays with time and stays open, so it keeps asking for the page. For the
    // others the tick is added back, as the loop has not yet done so: started at 480 with a
    // departure at 500, a dodge is over at 515.
    if (army.isRefused) army.spentMs += usualMs;
    else army.leftAt = now + TICK_MS;
  }
  return armies;
}

test('in 60 drawn waves everybody gets away in time, but the village whose target is refused', () => {
  // An army that never left counts as leaving at Infinity and so is reported with those that left
  // too late.
  const stayed = Array.from({ length: 60 }, (_, seed) => play(drawWave(seed))).flatMap((armies, seed) =>
    armies
      .filter(({ isRefused, leftAt, turn }) => !isRefused && (leftAt ?? Infinity) > turn.attackArrivalAt - 10_000)
      .map(({ turn }) => `wave ${seed}: village ${turn.jobKey}`),
  );
  expect(stayed).toEqual([]);
});
