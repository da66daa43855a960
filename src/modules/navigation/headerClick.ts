/*
 * Presses a view button in the page header and returns either the point pressed or the reason for
 * failing. One attempt waits for the button, scrolls to it, reads its box, probes candidate points
 * and presses the first accepted one; a failed step ends it. Two follow-ups surround this, each
 * used at most once per call: another attempt after a dialog was dismissed, and one after the
 * point check just before the press failed. The injected dialogs and pageCover judge what may be
 * covering the header.
 */
import { isDeepStrictEqual } from 'node:util';
import type { VillageViewKey } from '../../game/frame.ts';
import { waitForDocument } from '../../game/waitForAddress.ts';
import type { Box, GamePage, Locator, Point } from '../../utils/gamePage.ts';
import { wait } from '../../utils/wait.ts';
import { boxCenterInsideViewport, isUsableBox, readBox } from './boxes.ts';
import {
  type CheckedPress,
  pressCheckedPoint,
  type ScrollOutcome,
  scrollToTarget,
  UNREADABLE_SCROLL_REASONS,
} from './checkedPress.ts';
import {
  type CountedHit,
  POINT_CHECK_RANDOM_SAMPLES,
  type PointHitSummary,
  probePointCandidates,
  summarizePointHit,
  unitRandom,
} from './clickPointProof.ts';
import { type NavigationLog, technicalLog } from './navigationLog.ts';

/** What may lie over the header, and who deals with it. */
export type HeaderClickDeps = {
  dialogs: {
    hitsShowDialogOverlay(hits: readonly PointHitSummary[]): boolean;
    recoverFromBlockingDialogOverlay(
      page: GamePage,
      options: { context: string; log: NavigationLog },
    ): Promise<{ dismissed: boolean }>;
  };
  pageCover: {
    isPageCoverBlocking(): boolean;
    /**
     * The result is awaited, so it may be a promise or a plain value.
     */
    reportPageCoverSuspect(code: string, details: { context: string }): unknown;
  };
};

export type HeaderClickOptions = {
  /** Named in log lines. */
  view?: VillageViewKey;
  log?: NavigationLog;
  random?: () => number;
  /** Close a dialog that lies over the button and try again, once. */
  recoverDialogOverlay?: boolean;
  /** Try again, once, when the button moved away from under the pointer. */
  retryRefusedPress?: boolean;
};

export type HeaderClickResult =
  { ok: true; sample: number; samples: number; point: Point; hit: PointHitSummary } | HeaderClickFailure;

type HeaderClickFailure =
  | { ok: false; reason: 'control-missing' | 'not-visible' | 'no-bounding-box' }
  | { ok: false; reason: 'scroll-failed' | 'header-outside-viewport'; scrollReason: ScrollOutcome['reason'] }
  | { ok: false; reason: 'probe-unreadable' | 'no-accepted-point'; samples: number; hits: CountedHit[] }
  | Extract<CheckedPress, { ok: false }>;

/** The header stands at the very top of the page: no room is asked for there. */
const HEADER_CLICK_SCROLL_OPTIONS = {
  marginTop: 0,
  marginBottom: 24,
  marginLeft: 0,
  marginRight: 0,
  mayBeFar: true,
};
const HEADER_CLICK_MAX_OFFSET_FRACTION = 0.4;

const HEADER_VISIBLE_TIMEOUT_MS = 5_000;
const HEADER_LOG_MAX_CLASS_TOKENS = 3;
const HEADER_RETRY_LOAD_TIMEOUT_MS = 5_000;
const HEADER_RETRY_PAUSE_MS = [600, 1_100] as const;
const HEADER_RETRY_STABLE_READ_PAUSE_MS = [120, 220] as const;
const HEADER_RETRY_MAX_STABLE_READS = 4;

export type ClickVillageViewControl = ReturnType<typeof createHeaderClick>;

export function createHeaderClick({ dialogs, pageCover }: HeaderClickDeps) {
  /** Presses one of the header's view buttons at a point that the page has proven to lie on it. */
  return async function clickVillageViewControl(
    page: GamePage,
    locator: Locator | null,
    {
      view,
      log = technicalLog,
      random = Math.random,
      recoverDialogOverlay = true,
      retryRefusedPress = true,
    }: HeaderClickOptions = {},
  ): Promise<HeaderClickResult> {
    const context = `header view=${view ?? 'N.A.'}`;
    const say = (text: string) => log(`🧭 NAV | ${context} ${text}`);
    // Kept outside attempt, so the retry below cannot dismiss a second dialog when the first
    // attempt has already used the recovery.
    let mayRecover = recoverDialogOverlay;

    const first = await attempt();
    // Only this one reason leads to a retry; every other failure goes back to the caller as it is.
    if (first.ok || first.reason !== 'pre-press-point-check-failed' || !retryRefusedPress) return first;
    if (pageCover.isPageCoverBlocking()) return first;
    const hasSettled = await settle(page, locator);
    // Asked again because settling takes time, in which a cover may have appeared. The caller then
    // gets the first failure unchanged.
    if (pageCover.isPageCoverBlocking()) return first;
    say(`retry=1 reason=${first.reason} settled=${hasSettled ? 'yes' : 'no'}`);
    // The retry goes ahead even when the button has not settled; that is only logged.
    return attempt();

    async function attempt(): Promise<HeaderClickResult> {
      const result = await pressHeader(page, locator, random, say);
      // Only a failed probe carries `hits`; a missing button or a failed scroll ends here, with
      // nothing to tell about a cover.
      if (result.ok || !('hits' in result)) return result;
      const { hits, samples } = result;
      const isDialog = dialogs.hitsShowDialogOverlay(hits);
      // Equal hits are counted together, so a first count of 9 out of 9 samples means that one and
      // the same thing answered at every point. With counts of 6 and 3 this is false, as it is for
      // an unreadable probe, whose list is empty.
      if (isDialog || hits[0]?.count === samples) {
        await pageCover.reportPageCoverSuspect('header-point-check', {
          context: `${context} hits=${formatHits(hits)}`,
        });
      }
      if (!isDialog || !mayRecover) return result;
      // Cleared before the recovery, so the nested attempt returns its own result even if a dialog
      // shows again; otherwise this could recurse without end.
      mayRecover = false;
      const { dismissed } = await dialogs.recoverFromBlockingDialogOverlay(page, { context, log });
      return dismissed ? attempt() : result;
    }
  };
}

/** The buttons are round: all points keep near the middle, which comes last. */
export function headerClickCandidatePoints({ x, y, width, height }: Box, random: () => number): Point[] {
  const middle = { x: x + width / 2, y: y + height / 2 };
  // The farthest a point may lie from the middle: a box of 50 by 40 gives 0.4 * 40 / 2 = 8 pixels.
  const reach = (HEADER_CLICK_MAX_OFFSET_FRACTION * Math.min(width, height)) / 2;
  const drawn = Array.from({ length: POINT_CHECK_RANDOM_SAMPLES }, () => {
    // The distance is drawn along the radius, not by area, so evenly spread draws crowd towards
    // the middle. A draw that is not finite becomes 0, which is the middle itself.
    const offset = reach * unitRandom(random);
    const angle = 2 * Math.PI * unitRandom(random);
    return { x: middle.x + offset * Math.cos(angle), y: middle.y + offset * Math.sin(angle) };
  });
  // The order matters: the probe takes the first accepted point, so the middle is used only when
  // all the drawn ones are refused.
  return [...drawn, middle];
}

async function pressHeader(
  page: GamePage,
  locator: Locator | null,
  random: () => number,
  say: (text: string) => void,
): Promise<HeaderClickResult> {
  const fail = (failure: HeaderClickFailure, facts = '') => {
    say(`click=failed reason=${failure.reason}${facts}`);
    return failure;
  };

  if (!locator) return fail({ ok: false, reason: 'control-missing' });
  try {
    await locator.waitFor({ state: 'visible', timeout: HEADER_VISIBLE_TIMEOUT_MS });
  } catch {
    // Any rejection of the wait ends up here, not just the timeout.
    return fail({ ok: false, reason: 'not-visible' });
  }

  const viewport = page.viewportSize();
  const { reason: scrollReason } = await scrollToTarget(page, locator, HEADER_CLICK_SCROLL_OPTIONS);
  // Other scroll outcomes do not stop the attempt; whether the box centre lies inside the viewport
  // decides below.
  if (UNREADABLE_SCROLL_REASONS.includes(scrollReason)) {
    return fail({ ok: false, reason: 'scroll-failed', scrollReason }, ` scroll=${scrollReason}`);
  }
  const box = await readBox(locator);
  if (!isUsableBox(box)) return fail({ ok: false, reason: 'no-bounding-box' });
  if (!boxCenterInsideViewport(box, viewport)) {
    const facts = ` scroll=${scrollReason} y=${Math.round(box.y)}`;
    return fail({ ok: false, reason: 'header-outside-viewport', scrollReason }, facts);
  }

  // No slot is passed, so a point is accepted only if it hits the button or something inside it.
  const check = await probePointCandidates(locator, headerClickCandidatePoints(box, random));
  if (!check.ok) {
    const { reason = 'no-accepted-point', samples, hits } = check;
    return fail({ ok: false, reason, samples, hits }, ` samples=${samples} hits=${formatHits(hits)}`);
  }
  const { point, sample, samples } = check;
  const press = await pressCheckedPoint(page, locator, point);
  if (!press.ok) {
    return fail(press, 'hit' in press ? ` hit=${formatHit(press.hit)}` : ` phase=${press.errorPhase ?? 'N.A.'}`);
  }
  const hit = summarizePointHit(check.hit);
  // `sample` counts from 0, so the middle point, at index 8, is logged as 9/9.
  say(`point-check=ok sample=${sample + 1}/${samples} hit=${formatHit(hit)}`);
  return { ok: true, sample, samples, point, hit };
}

/** Whether the button keeps still after the page had time to finish. */
async function settle(page: GamePage, locator: Locator | null): Promise<boolean> {
  await waitForDocument(page, HEADER_RETRY_LOAD_TIMEOUT_MS);
  await wait(...HEADER_RETRY_PAUSE_MS);
  let last = locator && (await readBox(locator));
  for (let read = 0; read < HEADER_RETRY_MAX_STABLE_READS; read += 1) {
    await wait(...HEADER_RETRY_STABLE_READ_PAUSE_MS);
    const next = locator && (await readBox(locator));
    // Two equal reads in a row count as still. The usable-box test keeps two missing boxes from
    // passing as equal, so without a locator the answer is false.
    if (isUsableBox(next) && isDeepStrictEqual(last, next)) return true;
    last = next;
  }
  return false;
}

function formatHits(hits: readonly CountedHit[]): string {
  return hits.map((hit) => `${formatHit(hit)}(${hit.count})`).join(',') || 'none';
}

function formatHit(hit: PointHitSummary | null): string {
  if (!hit?.tag) return 'none';
  // A tag `a` with classes x, y, z and w becomes A.x.y.z.
  return [hit.tag.toUpperCase(), ...hit.classes.slice(0, HEADER_LOG_MAX_CLASS_TOKENS)].join('.');
}
