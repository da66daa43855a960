import { type DodgeConfig, getDodgeTarget } from './dodgeTarget.ts';

/** What keeps a village's troops at home as things are set now; it counts only when they would leave. */
export type Obstacle = { step: 'disabled' | 'missing-target'; reason: string };

export const SWITCHED_OFF: Obstacle = {
  step: 'disabled',
  reason: 'autoDodge is disabled (config.autoDodge.enabled=false)',
};

export const missingTarget = (villageId: string): Obstacle => ({
  step: 'missing-target',
  reason: `No autoDodge target configured for village DID ${villageId}`,
});

export function findObstacle(config: DodgeConfig, villageId: string): Obstacle | null {
  if (!config.autoDodge.enabled) return SWITCHED_OFF;
  return getDodgeTarget(config, villageId) ? null : missingTarget(villageId);
}
