/*
 * Turns the military settings of this device's villages into a shared section, and a received
 * section back into village patches, keyed by village id. Outgoing settings pass from the store
 * through toEntries, which keeps the travelling fields, to toSection. Incoming ones are judged by
 * findFault, read by readEntries and held in a closure until write patches the villages one after
 * another. Village ids mean something in one world only, so entries from a different world are
 * reported as skipped and not written. No village data is kept between calls; the store is read
 * anew.
 */
import type { VillageMilitary } from '../../../config/village.ts';
import { asRecord, isRecord, type JsonRecord } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import type { VillageSettingsOperations } from '../../villages/villageSettings.ts';
import type { VillageSettingsView } from '../../villages/villageSettingsView.ts';
import { fail } from '../failure.ts';
import { hasExactly, pickFields } from '../records.ts';
import { SHARED_SETTINGS_ERROR_CODE as CODE, isSameValue } from './format.ts';
import type { ApplyProgress, IncomingSection, SharedSection } from './sharedSection.ts';

export type MilitarySectionStore = Omit<VillageSettingsOperations, 'previewVillageSettingsUpdate'>;

type Entries = Map<string, JsonRecord>;

const KEY = 'military';
/** Whether a setting travels; each is named, so that none is left out unseen. */
const TRAVELS = {
  enabled: true,
  mode: true,
  trainingBuildings: true,
  resourceMode: true,
  cropThreshold: true,
  resourceShares: false,
} satisfies Record<keyof VillageMilitary, boolean>;
const MILITARY_VILLAGE_FIELDS = Object.entries(TRAVELS).flatMap(([field, travels]) => (travels ? field : []));
const MAX_VILLAGES = 500;
const MAX_CROP_THRESHOLD = 1_000_000;
const VILLAGE_ID = /^\d{1,20}$/;
/** From this schema on, an entry that lacks these fields means these values; before, it leaves them alone. */
const IMPLIED = { sinceSchemaVersion: 2, values: { resourceMode: 'economy', cropThreshold: null } } as const;

/** What each village trains. All of it belongs to one world. */
export function createMilitarySection(villages: MilitarySectionStore): SharedSection {
  /** Any patch would rewrite such a record, and change how the village trains. */
  const isLegacy = (villageId: string) => readOr(() => villages.isLegacyMilitaryRecord(villageId), true);

  return {
    key: KEY,
    build: () => toSection(readLocal()),
    // Without villageIds every village is given; an empty list gives none.
    localValue: (villageIds) => toSection([...readLocal()].filter(([id]) => villageIds?.includes(id) ?? true)),
    comparable: (remote) => remote,
    receive(remote, schemaVersion) {
      // An absent section is no fault: there is simply nothing to apply, and the villages keep
      // what they have.
      if (remote === undefined) return { success: true, incoming: null };
      const fault = findFault(remote);
      if (fault) return fail(CODE.PAYLOAD_INVALID, fault, { section: KEY });
      return { success: true, incoming: incoming(readEntries(remote, schemaVersion)) };
    },
    matchesLocal(remote, { sameWorld, schemaVersion, villageIds }) {
      // Ids of another or an unknown world can't be compared, so no difference is reported;
      // compose decides separately whether a save is allowed.
      if (!sameWorld) return true;
      const local = readLocal();
      // Walks the remote entries only: a local village that the document lacks is no conflict,
      // since saving it overwrites nothing.
      return [...readEntries(remote, schemaVersion)].every(([id, entry]) => {
        const own = local.get(id);
        if (!own || villageIds?.includes(id) === false || isLegacy(id)) return true;
        // An entry older than schema 2 is compared just on the fields it carries. If it holds only
        // enabled and mode, a local cropThreshold of 500 makes no difference; from schema 2 on it
        // would, as the entry then means null.
        const compared = schemaVersion >= IMPLIED.sinceSchemaVersion ? MILITARY_VILLAGE_FIELDS : Object.keys(entry);
        return isSameValue(entry, pickFields(withImplied(own), compared));
      });
    },
    compose(remote, nextValue, { mayWriteWorldBound, villageIds }) {
      if (!mayWriteWorldBound) {
        const message = 'MILITARY settings name villages of one world, and this device has none it can vouch for.';
        return fail(CODE.WORLD_UNAVAILABLE, message);
      }
      const saved = [...readEntries(nextValue)].filter(([id]) => villageIds?.includes(id) ?? true);
      // Saved entries come last and so win for the same id, replacing the entry whole: remote
      // villages 1 and 2 with a saved 2 give the remote 1 and the saved 2. Remote entries are
      // carried over as they are, without picking fields.
      return { success: true, value: toSection([...Object.entries(villagesOf(remote)), ...saved]), keptRemote: [] };
    },
  };

  /** A process lists no village before its first start. */
  function readLocal(): Entries {
    const listed = readListed();
    return listed.size > 0 ? listed : toEntries(villages.getStoredVillageSettings());
  }

  function readListed(): Entries {
    return toEntries(villages.getVillageSettingsSnapshot());
  }

  function incoming(entries: Entries): IncomingSection {
    return (sameWorld) => {
      // Read when applying starts, so it holds the values just before the write. It has no
      // fallback to the stored settings: while no village is listed, patchVillages passes over
      // every entry.
      const previous = readListed();
      return {
        backupExtras: sameWorld ? [{ name: KEY, content: toSection(previous) }] : [],
        failureMessage: 'Applying shared military settings failed.',
        applyToConfig: null,
        write(progress) {
          if (sameWorld) patchVillages(entries, previous, progress);
          else progress.skippedWorldBound.push(KEY);
        },
      };
    };
  }

  function patchVillages(entries: Entries, previous: Entries, progress: ApplyProgress): void {
    for (const [villageId, entry] of entries) {
      const before = previous.get(villageId);
      if (!before) continue;
      if (isLegacy(villageId)) {
        progress.skippedMilitaryVillages.push({ villageId, reason: 'legacy-military-record' });
        continue;
      }
      patch(villageId, entry);
      // Pushed only after the patch succeeded, so a village whose patch threw has no restore step,
      // while those before it do. The implied values make the restore name resourceMode and
      // cropThreshold even if the earlier record lacked them.
      progress.written.push({ key: KEY, restore: () => patch(villageId, withImplied(before)) });
    }
    progress.appliedSections.push(KEY);
  }

  function patch(villageId: string, military: JsonRecord): void {
    const answer = villages.updateVillageSettings(villageId, { military });
    // A refusal becomes an exception, which ends the loop in patchVillages before the section
    // counts as applied. Restoring takes the same way and can throw too.
    if (!answer.success) throw new Error(`village ${villageId}: ${answer.message}`);
  }
}

function toEntries(villages: readonly VillageSettingsView[]): Entries {
  // An id that findFault would refuse must not be published, because one bad id makes the whole
  // section invalid for its receiver.
  const shared = villages.filter(({ id }) => VILLAGE_ID.test(id));
  return new Map(shared.map(({ id, military }) => [id, pickFields(military, MILITARY_VILLAGE_FIELDS)]));
}

function findFault(section: unknown): string | null {
  if (!isRecord(section) || !hasExactly(section, ['villages']) || !isRecord(section.villages)) {
    return 'The military section is malformed.';
  }
  const entries = Object.entries(section.villages);
  if (entries.length > MAX_VILLAGES) return 'The military section lists too many villages.';
  const holds = entries.every(([id, entry]) => VILLAGE_ID.test(id) && isRecord(entry) && isEntry(entry));
  return holds ? null : 'A military village entry is malformed.';
}

/** The training buildings are judged by the village's own check, when the entry is applied. */
function isEntry(entry: JsonRecord): boolean {
  // Defaults stand in for absent members only: a mode of null is refused, whereas
  // trainingBuildings has no default and must be present.
  const { enabled = false, mode = 'dry-run', resourceMode = 'economy', cropThreshold = null } = entry;
  // The bound is inclusive on both sides: -1000000 passes, 1000001 and 2.5 do not.
  const isThreshold = Number.isInteger(cropThreshold) && Math.abs(Number(cropThreshold)) <= MAX_CROP_THRESHOLD;
  return (
    typeof enabled === 'boolean' &&
    (mode === 'dry-run' || mode === 'live') &&
    (resourceMode === 'economy' || resourceMode === 'military') &&
    (cropThreshold === null || isThreshold) &&
    Array.isArray(entry.trainingBuildings)
  );
}

function readEntries(section: unknown, schemaVersion = 0): Entries {
  const entries: Entries = new Map();
  for (const [id, entry] of Object.entries(villagesOf(section))) {
    // matchesLocal and compose pass in values that findFault has not seen, so malformed entries
    // are dropped here.
    if (!isRecord(entry)) continue;
    const carried = pickFields(entry, MILITARY_VILLAGE_FIELDS);
    entries.set(id, schemaVersion >= IMPLIED.sinceSchemaVersion ? withImplied(carried) : carried);
  }
  return entries;
}

function withImplied(entry: JsonRecord): JsonRecord {
  // The entry is spread last, so its own values win: a cropThreshold of 500 stays, and only a
  // missing resourceMode becomes 'economy'.
  return { ...IMPLIED.values, ...entry };
}

function villagesOf(section: unknown): JsonRecord {
  return asRecord(asRecord(section)?.villages) ?? {};
}

function toSection(entries: Iterable<readonly [string, unknown]>): { villages: JsonRecord } {
  return { villages: Object.fromEntries(entries) };
}
