/*
 * Settles which village is the capital and makes it the active one. resolveCapital works on the
 * configured records alone and hands on a DID made of digits; activateCapitalVillage then takes
 * that DID to the page, looks at the sign-in first, switches, and has the active village checked
 * afterwards. Each failure there carries the step at which it happened, and the caller ends the
 * run at that step.
 */
import type { VillageRecord } from '../../../config/village.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { type Failure, failure } from '../../../utils/results.ts';
import type { Navigation } from '../../navigation/navigation.ts';
import type { BuildingNavigation } from '../../navigation/openBuilding.ts';
import type { GameSession } from '../../session/gameSession.ts';
import { type CapitalReadiness, resolveCapitalReadiness } from '../../villages/capital.ts';
import { DONE } from '../outcome.ts';

export type UnresolvedCapital = Extract<CapitalReadiness, { ready: false }>;

export type ActivationStep = 'auth' | 'switch-village' | 'verify-active-village';

export type CapitalWays = {
  session: Pick<GameSession, 'detectAuthRequired' | 'classifyPage'>;
  navigation: BuildingNavigation & Pick<Navigation, 'ensureSafePage' | 'switchVillage'>;
};

export function resolveCapital(villages: readonly VillageRecord[], villagesReady: boolean): CapitalReadiness {
  const capital = resolveCapitalReadiness({ villagesReady, villages });
  if (!capital.ready) return capital;
  const did = capital.did.trim();
  // Surrounding spaces are dropped, so ' 123 ' goes on as '123'. A DID such as '12a' turns a ready
  // answer into 'capital-not-found' before the page is touched.
  if (/^\d+$/.test(did)) return { ...capital, did };
  const reason = `Resolved capital DID (${capital.did}) is not a valid village DID`;
  return { ready: false, status: 'capital-not-found', did: null, reason };
}

/** Makes the capital the active village, with proof; one that is active already costs no press. */
export async function activateCapitalVillage(
  page: GamePage,
  did: string,
  { session, navigation }: CapitalWays,
): Promise<typeof DONE | (Failure & { step: ActivationStep })> {
  const signedOut = { ...failure('Authentication required'), step: 'auth' } as const;
  if ((await session.detectAuthRequired(page))?.reason === 'AUTH_REQUIRED') return signedOut;
  const safe = await navigation.ensureSafePage(page);
  // Only a missing sign-in ends the run here. After any other failure the switch and the check
  // behind it decide.
  if (!safe.success && safe.reason === 'AUTH_REQUIRED') return signedOut;

  const switched = await navigation.switchVillage(page, did);
  if (!switched.success) return { ...failure(switched.reason), step: 'switch-village' };
  // A switch that reports success is not yet proof, so the page is asked once more.
  if (await navigation.verifyActiveVillage(page, did)) return DONE;
  const reason = `Active village could not be confirmed as capital village DID ${did}`;
  return { ...failure(reason), step: 'verify-active-village' };
}
