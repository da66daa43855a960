import type { FarmingStrategy } from '../../../config/farm.ts';
import type { FarmTargetRowRecord } from '../farmListRow.ts';

/** What a target is worth. */
export type TargetScore = {
  score: number;
  /** The loot that the score goes by. */
  scoreLoot: number;
  /** Only where the strategy counts the way. */
  roundTripDistance: number | null;
};

type ScoredRow = Pick<FarmTargetRowRecord, 'statusFlag' | 'isUnsafeLastRaid' | 'loot' | 'distance'>;

const STRATEGY_SCORERS: Readonly<Record<FarmingStrategy, (loot: number, distance: number) => number>> = {
  roi: (loot, distance) => loot / (2 * distance),
  bounty: (loot) => loot,
  hybrid: (loot, distance) => loot / Math.sqrt(distance),
};

/** What a target scores about which too little is known; a round trip without loot is not worth trying. */
const UNKNOWN_SCORE: Readonly<Record<FarmingStrategy, number>> = { roi: 0, bounty: 1, hybrid: 1 };

/** The targets worth raiding, best first; equals keep their order, and dangerous ones are left out. */
export function evaluateAndSortTargets<Row extends ScoredRow>(
  targets: readonly Row[],
  strategy: FarmingStrategy = 'roi',
): (Row & TargetScore)[] {
  return targets
    .filter((target) => !isDangerous(target))
    .map((target) => ({ ...target, ...scoreTarget(target, strategy) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score);
}

/** Whether its icons tell of troops lost. */
export function hasExplicitDangerIcon({ statusFlag }: Pick<FarmTargetRowRecord, 'statusFlag'>): boolean {
  return statusFlag !== 'safe';
}

function isDangerous(target: ScoredRow): boolean {
  return hasExplicitDangerIcon(target) || target.isUnsafeLastRaid;
}

function scoreTarget({ loot, distance }: ScoredRow, strategy: FarmingStrategy): TargetScore {
  const fields = distance !== null && distance > 0 ? Math.max(1, distance) : null;
  const isKnown = loot !== null && (fields !== null || strategy === 'bounty');
  return {
    score: isKnown ? STRATEGY_SCORERS[strategy](loot, fields ?? 1) : UNKNOWN_SCORE[strategy],
    scoreLoot: loot ?? 0,
    roundTripDistance: strategy === 'roi' && fields !== null ? 2 * fields : null,
  };
}
