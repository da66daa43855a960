/*
 * Records in the activity feed that the hero was sent to an oasis, or why a live raid was turned
 * down. Both publishers share one change key per map tile. A skip is recorded only when its joined
 * reasons count as a change under that key, and a send clears the key, so a later no-go for the
 * same oasis is told again.
 */
import { clearActivityChange, isActivityChange } from '../../../core/activityChange.ts';
import { recordActivity } from '../../../core/activityFeed.ts';
import { HERO_MODE } from '../settings/heroSettingsTypes.ts';
import { VERDICT } from '../state/decisionState.ts';
import type { OasisDecision, OasisPlace } from '../state/oasisDecision.ts';
import { TASK_STOP } from '../timing/taskStop.ts';

/** They say nothing about the oasis. */
const OWNER_STOP_CODES: readonly string[] = [TASK_STOP.DISABLED, TASK_STOP.SESSION_CAP, TASK_STOP.ABORTED];

const heroOasisChangeKey = (mapId: number) => `hero:oasis:${mapId}`;

export function publishOasisSent(villageId: string, { mapId, x, y }: OasisPlace): void {
  clearActivityChange(heroOasisChangeKey(mapId));
  recordActivity({ module: 'hero', kind: 'oasisSent', villageId, params: { x, y } });
}

/** Tells the owner of a live no-go, once for each change of its reasons. */
export function publishOasisSkipped(
  { mode, verdict, reasons, target, estimate }: OasisDecision,
  villageId: string | null,
  { simStage }: { simStage?: string | null | undefined } = {},
): void {
  if (mode !== HERO_MODE.LIVE || !target) return;
  const key = heroOasisChangeKey(target.mapId);
  if (verdict !== VERDICT.NO_GO || reasons.length === 0 || reasons.some((code) => OWNER_STOP_CODES.includes(code))) {
    clearActivityChange(key);
    return;
  }
  // The whole list is compared, but the entry names the first reason and the number of reasons.
  // Going from "A,B" to "A,C" therefore gives a second entry with the same `heroReason`.
  if (!isActivityChange(key, reasons.join(','))) return;
  const { x, y } = target;
  const healthLoss = estimate?.expectedHealthLossPoints;
  const params = { x, y, heroReason: reasons[0], reasons: reasons.length, healthLoss, simStage };
  recordActivity({ module: 'hero', kind: 'oasisSkipped', villageId, params });
}
