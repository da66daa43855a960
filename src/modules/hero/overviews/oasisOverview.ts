/*
 * Builds the oasis view from the stored oases, discovery, runs and last decision. projectOases
 * reads them, has the oases evaluated for the hero and hands everything to projectOasisRegistry,
 * whose result is merged into the answer. oasisOverview wraps this so that an exception comes back
 * as an unavailable view with an error code.
 */
import { errorCode } from '../../../utils/errors.ts';
import { asText } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import { evaluateOasesForOverview, type OverviewEvaluation } from '../decision/overviewEvaluation.ts';
import { previewOasisSkipReasons } from '../decision/skipPolicy.ts';
import { resolveHeroHomeVillage } from '../heroPage/heroHome.ts';
import { DISCOVERY_CODE } from '../oases/discoveryCodes.ts';
import { projectOasisRegistry } from '../oases/registryView.ts';
import type { HeroContext } from '../runtime/heroContext.ts';
import { resolveHome } from '../runtime/homeRecord.ts';
import type { OasisDecision } from '../state/oasisDecision.ts';
import type { OasisOverview } from './overviewTypes.ts';

type Rewards = Record<number, number | null>;

export function oasisOverview(context: HeroContext): OasisOverview {
  try {
    return projectOases(context);
  } catch (error) {
    return {
      available: false,
      error: errorCode(error) ?? DISCOVERY_CODE.STATE_UNREADABLE,
      halted: context.memory.haltedCode,
    };
  }
}

function projectOases(context: HeroContext): OasisOverview {
  const { store, combat, memory } = context;
  const halted = memory.haltedCode;
  const oases = store.readOases();
  const discovery = store.readDiscovery();
  // Oases and discovery are required, and the first that cannot be read names the error. Runs and
  // decision are optional and fall back to empty values below.
  if (!oases.ok) return { available: false, error: oases.error, halted };
  if (!discovery.ok) return { available: false, error: discovery.error, halted };

  const runsRead = store.readRuns();
  const decision = store.readDecision();
  const runs = runsRead.ok ? runsRead.state.runs : [];
  const { heroInputs = null, lastDecision = null } = decision.ok ? decision.state : {};
  const { heroState = null, heroDetails = null } = heroInputs ?? {};
  const settings = context.oasisSettings();
  const nowMs = context.now();
  const home = resolveHome(context);
  // The evaluation takes its home from the hero state stored with the decision, while the home
  // resolved above serves the discovery centre.
  const homeVillage = resolveHeroHomeVillage({ heroState, villages: context.getVillages() }).village;
  // byMapId is split off so that the answer's estimates hold only the rest; the results by tile go
  // to the registry.
  const { byMapId, ...estimates } = evaluateOasesForOverview({
    heroState,
    heroDetails,
    homeVillage,
    runs,
    settings,
    combat,
    oases: oases.state.oases,
    now: nowMs,
  });
  // Used only while no home village is resolved; with one, the centre is 'home'.
  const source = home.isUnknown ? 'home-unknown' : 'scan-village';

  return {
    available: true,
    error: null,
    halted,
    estimates,
    discoveryCentre: { source: home.village ? 'home' : source, homeVillageId: home.village?.id ?? null },
    methodB: { lastBodyAt: asText(discovery.state.methodB?.lastBodyAt) },
    ...projectOasisRegistry({
      oasesState: oases.state,
      discoveryState: discovery.state,
      oasisSettings: settings,
      nowMs,
      animalsStaleHours: context.timing()?.animalsStaleHours ?? null,
      modelByMapId: byMapId,
      rewardByMapId: estimates.available ? modelRewards(byMapId) : readOr(() => rankedRewards(lastDecision), {}),
      // The preview shares nowMs, runs and settings with the evaluation, so both judge the same
      // moment.
      previewSkip: (oasis, rewardEstimator) =>
        previewOasisSkipReasons(oasis, settings, { nowMs, runs, rewardEstimator }),
    }),
  };
}

function modelRewards(byMapId: OverviewEvaluation['byMapId']): Rewards {
  return Object.fromEntries(Object.entries(byMapId).map(([mapId, { reward }]) => [mapId, reward]));
}

/**
 * Stands in while the model's estimates are not available. No decision gives no rewards; a stored
 * one without a ranking throws here, and the caller's readOr supplies an empty result.
 */
function rankedRewards(decision: OasisDecision | null): Rewards {
  return Object.fromEntries((decision?.ranking.evaluated ?? []).map(({ mapId, rewardTotal }) => [mapId, rewardTotal]));
}
