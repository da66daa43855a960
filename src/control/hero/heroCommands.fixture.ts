/*
 * Builds the hero commands on an opened test runtime, with the hero enabled and shared control
 * inactive. The guard lets each change through unless a test passes its own.
 */
import { INACTIVE_SHARED_CONTROL } from '../../application/unshared.fixture.ts';
import type { openRuntime } from '../../modules/hero/heroRuntime.fixture.ts';
import { createHeroCommands, type HeroCommandsDeps } from './heroCommands.ts';

export function commandsOn(
  { runtime, settings }: ReturnType<typeof openRuntime>,
  guard: HeroCommandsDeps['guard'] = { refuseChange: () => null },
) {
  const sharedOperationalState = INACTIVE_SHARED_CONTROL;
  return createHeroCommands({ runtime, settings, guard, sharedOperationalState, isHeroEnabled: () => true });
}
