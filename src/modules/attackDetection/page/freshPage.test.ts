/*
 * Runs `createFreshPage` against a fake game page whose whole state is the object `shown`. A case
 * says what is shown at first and what each load changes; reloads and presses of the header's
 * control both go through `load`. The test compares the outcome and the order of the steps taken.
 * Timers are fake, so the waits inside take no real time.
 */
import { EventEmitter } from 'node:events';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { createConfig } from '../../../config/config.ts';
import type { GamePage, Locator } from '../../../utils/gamePage.ts';
import { createFreshPage } from './freshPage.ts';

type Shown = {
  address: string;
  activeVillageId: string | null;
  hasVillages: boolean;
  hasHeader: boolean;
  hasDialog: boolean;
  asksForLogin: boolean;
  /**
   * Tells documents apart: a new one has a later time.
   */
  timeOrigin: number;
};

/** `loads` is what each reload or press changes beyond bringing a new village view. */
type Case = {
  /**
   * Laid over a village view of the selected world, loaded a second ago.
   */
  shown?: Partial<Shown>;
  /**
   * Used up one by one; when none is left, a load brings the plain village view.
   */
  loads?: Partial<Shown>[];
  /**
   * True unless a case says otherwise, so most cases must load something.
   */
  isBlocked?: boolean;
  /** A press asks the server for nothing. */
  isDeaf?: boolean;
  /** The browser names the address of a new document only after that one has answered. */
  isNamedLate?: boolean;
  /**
   * The `via` of a success or the `reason` of a failure.
   */
  outcome: string;
  steps: string[];
};

const WORLD = 'https://ts1.test';
const BUILDING = { address: `${WORLD}/build.php?id=39` };
const LOADED_AT = Date.now() - 1_000;
/**
 * As the result of a load, this means that the old document still stands.
 */
const STAYS = { ...BUILDING, timeOrigin: LOADED_AT };

beforeAll(() => {
  vi.useFakeTimers();
  for (const level of ['log', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
afterAll(() => vi.useRealTimers());

// A plain dorf1.php is reloaded; a building, another world's page or dorf1.php with a query is
// left through the header. A dialog stops both before anything is loaded. Recovery is asked for
// when the header has no control, or when a press neither sends a request nor changes the
// document.
test.each<Case>([
  { shown: BUILDING, isBlocked: false, outcome: 'passive', steps: [] },
  { shown: { activeVillageId: null }, isBlocked: false, outcome: 'reload', steps: ['reload'] },
  { shown: { address: 'https://ts2.test/karte.php' }, isBlocked: false, outcome: 'resource-view', steps: ['press'] },
  { shown: BUILDING, isNamedLate: true, outcome: 'resource-view', steps: ['press'] },
  { shown: { address: `${WORLD}/dorf1.php?newdid=1` }, outcome: 'resource-view', steps: ['press'] },
  { loads: [{ hasVillages: false }], outcome: 'reload+resource-view', steps: ['reload', 'press'] },
  { shown: { hasDialog: true }, outcome: 'fresh-page-unidentified-dialog', steps: ['suspicion'] },
  { shown: { ...BUILDING, hasDialog: true }, outcome: 'fresh-page-unidentified-dialog', steps: ['suspicion'] },
  { shown: { ...BUILDING, hasHeader: false }, outcome: 'fresh-page-resource-view-not-proven', steps: ['recovery'] },
  { shown: BUILDING, loads: [BUILDING], outcome: 'fresh-page-resource-view-not-proven', steps: ['press'] },
  { shown: BUILDING, loads: [STAYS], outcome: 'fresh-page-resource-view-not-proven', steps: ['press'] },
  {
    shown: BUILDING,
    loads: [STAYS],
    isDeaf: true,
    outcome: 'fresh-page-resource-view-not-proven',
    steps: ['press', 'recovery'],
  },
  { loads: [{ timeOrigin: LOADED_AT }], outcome: 'fresh-page-not-a-new-document', steps: ['reload'] },
  { loads: [{ asksForLogin: true }], outcome: 'AUTH_REQUIRED', steps: ['reload'] },
  { loads: [{ address: 'https://ts2.test/dorf1.php' }], outcome: 'fresh-page-world-mismatch', steps: ['reload'] },
  { loads: [{ activeVillageId: '2' }], outcome: 'reload', steps: ['reload'] },
  { loads: [{ activeVillageId: null }], outcome: 'fresh-page-village-mismatch', steps: ['reload'] },
  {
    loads: [{ hasVillages: false }, { hasVillages: false }],
    outcome: 'fresh-page-sidebar-missing',
    steps: ['reload', 'press'],
  },
])(
  '$outcome after $steps (%#)',
  async ({ shown: first, loads = [], isBlocked = true, isDeaf, isNamedLate, ...expected }) => {
    const view = { address: `${WORLD}/dorf1.php`, activeVillageId: '1', hasVillages: true, hasHeader: true };
    let shown: Shown = { ...view, hasDialog: false, asksForLogin: false, timeOrigin: LOADED_AT, ...first };
    let namedAddress = shown.address;
    const steps: string[] = [];
    const requests = new EventEmitter();
    async function load(step: string) {
      steps.push(step);
      // Lets the code under test notice that a press reached the server; a deaf page sends
      // nothing.
      if (!isDeaf) requests.emit('request', { url: () => `${WORLD}/dorf1.php` });
      // The order counts: first the village view, then a later time, then the case's own changes,
      // which may take either back, as `timeOrigin: LOADED_AT` does.
      shown = { ...shown, ...view, timeOrigin: shown.timeOrigin + 1, ...loads.shift() };
      const nameAddress = () => {
        namedAddress = shown.address;
      };
      // For 50 ms the page shows the new document under the old address.
      if (isNamedLate) setTimeout(nameAddress, 50);
      else nameAddress();
      return { ok: true } as const;
    }
    const page = Object.assign(requests, {
      url: () => namedAddress,
      // The script passed in is not run; whatever is asked, the answer is the whole state.
      evaluate: async () => shown,
      reload: () => load('reload'),
      $$eval: async () => shown.hasVillages,
      waitForSelector: async () => shown.hasVillages || Promise.reject(new Error('Timeout')),
      waitForLoadState: async () => {},
    }) as unknown as GamePage;
    const obtainFreshAttackScanPage = createFreshPage({
      config: createConfig({}),
      getSelectedGameWorldUrl: () => WORLD,
      onUnidentifiedOverlay: () => steps.push('suspicion'),
      session: {
        detectAuthRequired: async () =>
          shown.asksForLogin ? { success: false, reason: 'AUTH_REQUIRED', url: '' } : null,
      },
      navigation: {
        resolveVillageViewControl: async () => (shown.hasHeader ? ({} as Locator) : null),
        clickVillageViewControl: () => load('press'),
        detectSessionLoss: async () => null,
      },
      lostPage: {
        noteGamePageWorking() {},
        async recoverLostPage() {
          steps.push('recovery');
          // Recovery fails here, so the cases show which reason is reported after it.
          return { recovered: false, outcome: 'cool-down' };
        },
      },
      pageSafety: {
        refuseIfPageCovered: async () => false,
        isUnidentifiedOverlayShown: async () => shown.hasDialog,
        reportUnidentifiedDialogUntouched() {},
      },
    });

    const passive = { blockedReason: isBlocked ? 'active-scan-due' : null, lastScannedDocument: null };
    // `load` replaces `shown` instead of changing it, so the object passed here keeps the time of
    // the first document.
    const obtaining = obtainFreshAttackScanPage(page, shown, passive);
    // The call is not awaited before this, since its waits end only when the fake clock runs.
    await vi.runAllTimersAsync();
    const fresh = await obtaining;
    expect({ outcome: fresh.success ? fresh.via : fresh.reason, steps }).toEqual(expected);
  },
);
