/*
 * Opens a signed-in browser tab on a practice world and hands tests the means to read its village,
 * run one build attempt in it and ask what the game recorded. The reader and the executor get the
 * same navigation functions, so both walk the views alike. An attempt runs under an authority
 * token with approval, revalidation and ownership data that agree with each other, and a test can
 * override them piece by piece. Orders and presses are taken from the world's ledger, not from
 * what the executor reports. A site holds a browser context until it is disposed of.
 */
import type { Browser } from 'playwright-core';
import { awaitActiveVillageId } from '../src/game/frame.ts';
import { createBuildExactExecutor } from '../src/modules/economy/executor/buildExactExecutor.ts';
import { claimProductionBuildExecutionAuthority } from '../src/modules/economy/executor/buildExecutionCapability.ts';
import type { ExecutorInput } from '../src/modules/economy/executor/executorInput.ts';
import {
  getVillageBuildingSnapshot,
  type SnapshotOptions,
} from '../src/modules/economy/reading/buildingSnapshotReader.ts';
import { createVisitObservation } from '../src/modules/economy/reading/visitObservation.ts';
import { approvalOf } from '../src/modules/economy/store/store.fixture.ts';
import type { NextBuildAttempt } from '../src/modules/economy/tasks/buildAttempt.ts';
import { openCityBuildingSlot } from '../src/modules/navigation/citySlot.ts';
import { openResourceFieldSlot } from '../src/modules/navigation/resourceFieldSlot.ts';
import { createVillageViews } from '../src/modules/navigation/villageViews.ts';
import { recoverFromBlockingDialogOverlay } from '../src/modules/pageSafety/blockingDialog.ts';
import { hitsShowDialogOverlay } from '../src/modules/pageSafety/gameDialogs.ts';
import { asGamePage } from '../src/utils/gamePage.ts';
import { lazy } from '../src/utils/lazy.ts';
import { buildingOf, gidOfKey } from '../world/model/buildings.ts';
import type { Scenario } from '../world/scenario.ts';
import { createPracticeWorld } from '../world/world.ts';
import { openSignedIn } from './signedIn.fixture.ts';

export type BuildSite = Awaited<ReturnType<typeof openBuildSite>>;

export type BuildSiteSetting = { village?: NonNullable<Scenario['villages']>[string]; player?: Scenario['player'] };

export const OAKFORD = '20001';

/**
 * Kept at module level, so the attempts of all sites draw their capability tokens from the same
 * authority.
 */
const authority = lazy(claimProductionBuildExecutionAuthority);
/**
 * The page cover is answered with a fixed no, so no cover check holds up a walk between views
 * here, while dialogs go through the imported functions.
 */
const navigation = {
  ...createVillageViews({
    dialogs: { hitsShowDialogOverlay, recoverFromBlockingDialogOverlay },
    pageCover: { isPageCoverBlocking: () => false, reportPageCoverSuspect: () => {} },
  }),
  openCityBuildingSlot,
  openResourceFieldSlot,
  getCurrentActiveVillageId: awaitActiveVillageId,
};

/** The next level of a slot at the game's price. */
export function levelOf(
  type: NextBuildAttempt['type'],
  [slotId, buildingKey, currentLevel]: [number, string, number],
  queuedTargetLevel?: number,
): NextBuildAttempt {
  // A queued level counts as reached: current 6 alone aims at 7, current 6 with 7 queued aims at
  // 8. Prices are listed from level 1, so level 7 sits at index 6; where the list has no such
  // level, the price falls back to zeros.
  const attemptedTargetLevel = (queuedTargetLevel ?? currentLevel) + 1;
  const {
    wood = 0,
    clay = 0,
    iron = 0,
    crop = 0,
  } = buildingOf(gidOfKey(buildingKey)).levels[attemptedTargetLevel - 1] ?? {};
  return {
    type,
    slotId,
    buildingKey,
    currentLevel,
    attemptedTargetLevel,
    cost: { wood, clay, iron, crop },
    ...(queuedTargetLevel && { queuedTargetLevel }),
  };
}

/** The capital of a new practice world with an empty queue, its resource view open. */
export async function openBuildSite(browser: Browser, { village, player = {} }: BuildSiteSetting = {}) {
  // The empty queue stands before the spread, so a test's own orders replace it. `orders` below
  // skips as many ledger entries as were preset here, which leaves those that came later.
  const world = createPracticeWorld({ scenario: { player, villages: { [OAKFORD]: { orders: [], ...village } } } });
  const tab = await openSignedIn(browser, world);
  const page = asGamePage(tab);
  const scope = { intendedServerHost: world.worldUrl, intendedVillageId: OAKFORD };
  const config = { id: OAKFORD, hasTravianPlus: true };
  const read = (options: Partial<SnapshotOptions> = {}) =>
    getVillageBuildingSnapshot(page, { villageConfig: config, ...navigation, ...options });
  const changes = (name: string) => world.ledger.of('change').filter(({ change }) => change === name);

  return {
    world,
    tab,
    page,
    read,
    /** One attempt as a visit makes it; with `reuse`, on the visit's own read of both views. */
    attempt: (
      nextAttempt: NextBuildAttempt,
      { reuse = false, ...differs }: Partial<ExecutorInput> & { reuse?: boolean } = {},
    ) =>
      authority().runAuthorized(async (capabilityToken) => {
        // Read inside the authorised run, because the observation is bound to the same token that
        // the executor gets as proof of ownership. Without `reuse` this is false and the executor
        // is given null instead of an observation.
        const snapshot = reuse && (await read());
        return createBuildExactExecutor(navigation, () => true).attemptExactBuildAction({
          ...scope,
          page,
          config,
          nextAttempt,
          attemptId: 'task:1',
          approvalRecord: approvalOf([], { serverHost: world.worldUrl, villageId: OAKFORD }),
          revalidation: { ok: true, decision: 'safe-candidate', evidence: { nextAttempt } },
          ownership: { kind: 'runtime-capability', capabilityToken },
          isStillQueued: () => true,
          visitObservation: snapshot
            ? createVisitObservation({ ...scope, page, snapshot, lockHoldToken: capabilityToken })
            : null,
          ...differs,
        });
      }),
    /** What the game took since the world began, as slot and level. */
    orders: () =>
      changes('construction ordered')
        .slice(village?.orders?.length)
        .map(({ facts }) => [facts.slot, facts.level]),
    buttonsPressed: () =>
      world.ledger.of('press').flatMap(({ element }) => (element.startsWith('button') ? [element] : [])),
    [Symbol.asyncDispose]: () => tab.context().close(),
  };
}
