import { errorCode, safeErrorMessage } from '../../utils/errors.ts';

type VillageToForget = { villageId: string; name: string; worldUrl: string };

/** One store's part in forgetting a village. Throwing counts as a refusal. */
export type VillageRemovalStep = {
  store: string;
  /** Whether the store could drop the village; changes nothing. */
  inspect?: (village: VillageToForget) => StoreAnswer;
  drop: (village: VillageToForget) => StoreAnswer;
};

export type StoreAnswer = { ok: boolean; reason?: string | null };

type VillageRemovalResult = { ok: true; reason: null } | { ok: false; reason: string; store?: string };

/** Drops what the other stores hold of a village that the account no longer has. */
export type VillageDataRemoval = { forgetVillageData(village: VillageToForget): VillageRemovalResult };

/** Every store is asked before any is changed, so one that can't be read keeps the whole village for a later try. */
export function createVillageDataRemoval({
  getSteps,
}: {
  getSteps: () => readonly VillageRemovalStep[];
}): VillageDataRemoval {
  return {
    forgetVillageData(request) {
      const village = { ...request, villageId: request.villageId.trim() };
      if (village.villageId === '') return { ok: false, reason: 'village-id-required' };
      if (village.worldUrl.trim() === '') return { ok: false, reason: 'world-not-selected' };
      return runPhase('inspect', village) ?? runPhase('drop', village) ?? { ok: true, reason: null };
    },
  };

  /** The first refusal, after which no further store is asked. */
  function runPhase(phase: 'inspect' | 'drop', village: VillageToForget): VillageRemovalResult | null {
    for (const step of getSteps()) {
      const failure = failureOf(() => step[phase]?.(village), `${step.store}-${phase}-failed`);
      if (failure) return { ok: false, store: step.store, reason: `${step.store}: ${failure}` };
    }
    return null;
  }
}

function failureOf(ask: () => StoreAnswer | undefined, unnamed: string): string | null {
  try {
    const answer = ask();
    return answer?.ok === false ? answer.reason || unnamed : null;
  } catch (error) {
    return errorCode(error) || safeErrorMessage(error) || unnamed;
  }
}
