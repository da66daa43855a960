/*
 * Declares the shapes in which the hero module's state is handed out for display: decisions,
 * adventures, oases, live mode, pacing, schedule and a dashboard summary. Nothing runs here.
 * Content that may be unreadable is wrapped in `Section`, so a reader has to test `available`
 * before the compiler lets it touch the rest. The pause fields are declared once and shared by the
 * schedule and the dashboard.
 */
import type { PauseReason } from '../../../core/workerLoop.ts';
import type { AdventureWait } from '../adventures/adventurePlan.ts';
import type { HeroStatusEvidence } from '../adventures/heroEvidence.ts';
import type { SkipPreview } from '../decision/skipPolicy.ts';
import type { LiveGateVerdict } from '../gate/liveGate.ts';
import type { OasisRegistryView } from '../oases/registryView.ts';
import type { ADVENTURE_SETTING_LIMITS } from '../settings/adventureSettingRules.ts';
import type { AdventureOrder, AdventureSettings, HeroMode } from '../settings/heroSettingsTypes.ts';
import type { HeroPacing, HeroPacingKey } from '../settings/pacing.ts';
import type { AdventureState } from '../state/adventureState.ts';
import type { DecisionState } from '../state/decisionState.ts';
import type { HeroStateSnapshot, HeroStatus } from '../state/heroSnapshot.ts';
import type { OasisDecision, OasisModel } from '../state/oasisDecision.ts';
import type { OasisRunRecord } from '../state/runRecords.ts';
import type { SimulatorRunRecord } from '../state/simulatorCycle.ts';

/** What is shown of a file, unless it can't be read. All times in these views are ISO texts. */
export type Section<Content> = ({ available: true } & Content) | { available: false };

/**
 * `Required` turns fields that may be absent in the stored state into ones that must be given, so
 * whoever builds this has to put null where the file has nothing.
 */
export type DecisionOverview = {
  decision: Section<Required<Pick<DecisionState, 'lastDecision' | 'lastFullDecision' | 'lastStop' | 'lastSend'>>>;
  /**
   * An available section with a null hero means that the snapshot was readable but holds no hero,
   * which differs from `available: false`.
   */
  attributes: Section<{ hero: HeroStateSnapshot | null }>;
  /** The newest first. */
  lastRuns: Section<{ runs: ShownRun[] }>;
};

/** Only the record of a send has the last three. */
export type ShownRun = Partial<OasisRunRecord> &
  Pick<OasisRunRecord, 'id' | 'outcome' | 'verdict' | 'decidedAt' | 'sentAt' | 'mapId' | 'x' | 'y'> & {
    attemptedAt?: string;
    reasonCode?: string | null;
    arrivalClock?: string | null;
  };

/**
 * Only `version` is dropped from the stored state. A field that is added to `AdventureState`
 * therefore has to be filled in here too before the code type-checks.
 */
export type AdventuresOverview = Section<
  Required<Omit<AdventureState, 'version'>> & {
    /**
     * In hours, while the constant behind it counts milliseconds.
     */
    staleAfterHours: number;
    settings: AdventureSettings;
    orderOptions: AdventureOrder[];
    /**
     * Comes from the oasis settings, so a change made there shows here as well.
     */
    sharedMinHealthPercent: number;
    settingLimits: typeof ADVENTURE_SETTING_LIMITS;
    /**
     * Without `enabled`, spreading these over the settings leaves the switch as it is.
     */
    settingDefaults: Omit<AdventureSettings, 'enabled'>;
    plan: { due: boolean; code: AdventureWait | null; nextAt: string | null };
  }
>;

/**
 * `halted` stands outside the union and can be read before `available` is tested. `error` holds a
 * text exactly when the rest is unavailable.
 */
export type OasisOverview = { halted: string | null } & (
  | { available: false; error: string }
  | (OasisRegistryView<SkipPreview, OasisModel> & {
      available: true;
      error: null;
      /**
       * The id can be null under any of the three sources as far as the type goes, so test it and
       * don't infer it from `source`.
       */
      discoveryCentre: { source: 'home' | 'home-unknown' | 'scan-village'; homeVillageId: string | null };
      methodB: { lastBodyAt: string | null };
      estimates: { available: boolean; reason: string | null; heroObservedAt: string | null };
    })
);

export type LiveOverview = {
  mode: HeroMode;
  /** Live mode was armed for another world than this one. */
  otherServer: boolean;
  staticGate: LiveGateVerdict;
  armBlockers: string[];
  homeName: string | null;
  /** The newest run first. */
  simulator: Section<{ runs: SimulatorRunRecord[]; cycle: SimulatorCycleView | null }>;
};

/**
 * Narrow on `stage` first: the counts exist only while simulating, the coordinates only once
 * approved.
 */
export type SimulatorCycleView =
  { stage: 'simulating'; runsUsed: number; candidatesLeft: number } | { stage: 'approved'; x: number; y: number };

export type PacingOverview = {
  values: HeroPacing;
  defaults: HeroPacing;
  limits: Record<HeroPacingKey, { min: number; max: number }>;
};

export type SchedulePause = { pauseReason: PauseReason | 'bot-stopped' | null; resumeAt: string | null };

export type ScheduleOverview = SchedulePause & {
  running: boolean;
  busy: boolean;
  dayResetAt: string;
  /**
   * The five figures come together or not at all, so one null check covers them.
   */
  mapBudget: { moves: number; movesPerDay: number; clicks: number; clicksPerDay: number; spent: boolean } | null;
  paused: boolean;
  nextCycleAt: string | null;
  nextDecisionAt: string | null;
  nextDiscoveryAt: string | null;
  /** Discovery has work, but the decision takes the next cycle. */
  discoveryAfterDecision: boolean;
  decisionWait: DecisionWait | null;
  discoveryWait: { code: DiscoveryWaitCode } | null;
  heroAway: boolean;
};

/**
 * Only the daily cap carries figures. The other codes stand alone.
 */
export type DecisionWait =
  | { code: 'daily-cap'; value: number; limit: number }
  | { code: 'no-known-animals' | 'state-unreadable' | 'halted' | 'oases-off' | 'unknown' };

/**
 * Four codes also occur in `DecisionWait`, but the two unions are separate: a code that should
 * apply to both has to be added to both.
 */
export type DiscoveryWaitCode =
  | 'complete'
  | 'budget-day'
  | 'home-unknown'
  | 'scan-village-unresolved'
  | 'state-unreadable'
  | 'halted'
  | 'after-decision'
  | 'oases-off'
  | 'unknown';

/**
 * Status and health have their own observation times, as they need not stem from the same sight of
 * the hero.
 */
export type DashboardSummary = SchedulePause & {
  status: HeroStatus | null;
  statusSource: HeroStatusEvidence['source'] | null;
  statusObservedAt: string | null;
  healthPercent: number | null;
  healthObservedAt: string | null;
  away: AwaySummary | null;
  /**
   * `verified` has three states: null is not the same as false.
   */
  lastSend: { x: number | null; y: number | null; sentAt: string; verified: boolean | null } | null;
  lastDecision: DecisionSummary | null;
  minHealthPercent: number;
  nextDecisionAt: string | null;
  /** Why none is planned. */
  decisionWait: DecisionWait | null;
  dayResetAt: string;
};

/**
 * Each field can be null by itself, so a summary may exist although the target or the arrival is
 * unknown.
 */
export type AwaySummary = {
  targetX: number | null;
  targetY: number | null;
  sentAt: string | null;
  arrivalAt: string | null;
};

export type DecisionSummary = Pick<OasisDecision, 'reasons' | 'reasonDetails'> & {
  decidedAt: string | null;
  verdict: OasisDecision['verdict'] | null;
};
