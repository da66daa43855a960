/*
 * Decides whether saves are withheld, and words the refusal. Each question fetches the facts
 * afresh, so a block lifts as soon as storage turns ready, without a new policy. Blocking and
 * explaining are separate: the refusals do not check for a block themselves, so a caller has to
 * ask isPersistenceBlocked first and then take the refusal in the shape it answers with.
 */
import { getStorageFacts } from './runtimeStorage.ts';

/** The facts the policy judges by; another version's status may be a word it does not know. */
export type PolicyFacts = { readonly evaluated: boolean; readonly skipped: boolean; readonly status: string | null };

type Reason = { code: string; message: string };

const CODE_PREFIX = 'storage-persistence-blocked-';
const MESSAGE_PREFIX = 'Saving is withheld until the runtime storage layout is confirmed safe: ';

const NOT_EVALUATED = 'not-evaluated';
const UNRECOGNISED = 'unrecognised-status';

/**
 * The keys end the codes that callers receive, such as
 * storage-persistence-blocked-storage-conflict, so renaming a key changes its code.
 */
const DESCRIPTIONS: Readonly<Record<string, string>> = {
  'migration-required': 'the data folder was laid out by a newer version of the app.',
  'migration-failed': 'data of an older version could not be moved to its new place.',
  'storage-invalid': 'the data folder cannot be used.',
  'storage-conflict': 'the data folder holds two versions of the same data.',
  [NOT_EVALUATED]: 'the data folder has not been checked yet.',
  [UNRECOGNISED]: 'the state of the data folder is not known.',
};

export type StoragePersistencePolicy = ReturnType<typeof createStoragePersistencePolicy>;

/** Withholds every save until storage is known to be sound. Asks for the facts on every call; never throws. */
export function createStoragePersistencePolicy(getFacts: () => PolicyFacts = getStorageFacts) {
  function currentFacts(): PolicyFacts {
    try {
      return getFacts();
    } catch {
      // Facts that can't be had count as not evaluated, which blocks.
      return { evaluated: false, skipped: false, status: null };
    }
  }

  function reason(): Reason {
    const { evaluated, status } = currentFacts();
    // A status counts only once evaluated; ready has no description of its own and falls to
    // not-evaluated as well.
    const known = evaluated && status !== null && status !== 'ready' ? status : NOT_EVALUATED;
    // 'melted' becomes unrecognised-status; hasOwn also keeps a status such as 'constructor' from
    // finding an inherited member.
    const name = Object.hasOwn(DESCRIPTIONS, known) ? known : UNRECOGNISED;
    return { code: CODE_PREFIX + name, message: MESSAGE_PREFIX + DESCRIPTIONS[name] };
  }

  function refuseControlSettingsChange() {
    const { code, message } = reason();
    return { success: false, reason: code, message } as const;
  }

  return {
    isPersistenceBlocked(): boolean {
      const { evaluated, skipped, status } = currentFacts();
      // Skipped storage does not block, whatever its status; otherwise ready must come from a
      // finished evaluation.
      return !skipped && !(evaluated && status === 'ready');
    },
    refuseSettingsChange() {
      const { code, message } = reason();
      return { success: false, error: code, message } as const;
    },
    refuseControlSettingsChange,
    refuseTemplateMutation: refuseControlSettingsChange,
    refuseQueueImport: () => ({ ok: false, blocker: reason() }) as const,
    refuseTaskRemoval: () => ({ ok: false, removed: false, blocker: reason() }) as const,
  };
}

/** The policy over this process's own storage. */
export const storagePersistencePolicy = createStoragePersistencePolicy();
