import { join } from 'node:path';
import { createLogger } from '../../../logging/logger.ts';
import { MINUTE_MS } from '../../../utils/durations.ts';
import { formatClockTime } from '../../../utils/isoTime.ts';
import { asFiniteNumber, isRecord, type JsonRecord } from '../../../utils/readers.ts';
import { createHeldJsonFile } from '../../storage/heldJsonFile.ts';
import { slotKeyOf } from '../storedFarmList.ts';

/** A farm-list slot that was raided and is left alone until its cooldown ends. Files may hold more about it. */
type SentTarget = JsonRecord & { sentAt: number; availableAgainAt: number };

/** By slot key. */
export type RecentlySentRegistry = ReadonlyMap<string, SentTarget>;

export type SentSlot = { listId: string; targetId: string };

/** Remembers, across restarts, which targets were raided one by one, and on a full disk for as long as it runs. */
export type RecentlySentTargets = {
  /** The slots still cooling down, under the cooldown that is set now. */
  loadAndCleanRegistry(options: { cooldownMinutes: number }): RecentlySentRegistry;
  /** Answers when the slots may be raided again. */
  recordSentTargets(slots: readonly SentSlot[], options: { cooldownMinutes: number }): { availableAgainAt: number };
};

const FILE_NAME = 'recentlySentTargets.json';

/** Older files name a list by its place; such an entry holds the slot back in every list. */
const LEGACY_KEY = /^(idx-\d+|unknown):(.+)$/;

export function createRecentlySentTargets({
  rootDir,
  now = Date.now,
}: {
  rootDir: () => string;
  now?: () => number;
}): RecentlySentTargets {
  const file = createHeldJsonFile(() => join(rootDir(), FILE_NAME), createLogger('FARM', '🌾'));

  function read(): { entries: [string, unknown][]; isCorrupt: boolean } {
    const stored = file.read();
    if (stored.state === 'missing') return { entries: [], isCorrupt: false };
    if (stored.state === 'loaded' && isRecord(stored.value)) {
      return { entries: Object.entries(stored.value), isCorrupt: false };
    }
    const reason = stored.state === 'unreadable' ? stored.message : 'registry root is not a plain JSON object';
    console.warn(`⚠️ Recently-sent registry could not be read (${reason}); continuing with an empty registry.`);
    return { entries: [], isCorrupt: true };
  }

  return {
    loadAndCleanRegistry({ cooldownMinutes }) {
      const { entries, isCorrupt } = read();
      const registry = new Map<string, SentTarget>();
      let corrected = 0;
      for (const [key, raw] of entries) {
        const sentAt = isRecord(raw) ? asFiniteNumber(raw.sentAt) : null;
        if (!isRecord(raw) || sentAt === null) continue;
        const availableAgainAt = sentAt + cooldownMinutes * MINUTE_MS;
        if (availableAgainAt <= now()) continue;
        if (raw.availableAgainAt !== availableAgainAt) corrected += 1;
        registry.set(key, { ...raw, sentAt, availableAgainAt });
      }
      const removed = entries.length - registry.size;
      if (removed > 0 || corrected > 0 || isCorrupt) file.write(Object.fromEntries(registry));

      const say = (text: string) => console.log(`🗂️ Recently-sent registry ${text}`);
      if (removed > 0) say(`cleanup: removed ${removed} expired entries.`);
      if (corrected > 0) say(`cleanup: recomputed ${corrected} entries under the current cooldown policy.`);
      say(`loaded: ${registry.size} active targets`);
      return registry;
    },
    recordSentTargets(slots, { cooldownMinutes }) {
      const sentAt = now();
      const availableAgainAt = sentAt + cooldownMinutes * MINUTE_MS;
      const registry = new Map(read().entries);
      for (const { listId, targetId } of slots) {
        const entry = { farmListId: listId, slotId: targetId, targetId, sentAt, availableAgainAt };
        registry.set(slotKeyOf(listId, targetId), entry);
      }
      file.write(Object.fromEntries(registry));
      console.log(`🗂️ Recently-sent registry saved: ${registry.size} targets`);
      return { availableAgainAt };
    },
  };
}

/** A place that the owner has listed twice is raided twice: each slot rests alone. */
export function isTargetRecentlySent(registry: RecentlySentRegistry, slot: SentSlot, now: number): boolean {
  return findCoolingDown(registry, slot, now) !== null;
}

export function logTargetSkippedAsRecentlySent(registry: RecentlySentRegistry, slot: SentSlot, now: number): void {
  const entry = findCoolingDown(registry, slot, now);
  if (!entry) return;
  const { sentAt, availableAgainAt } = entry;
  const cooldownMinutes = Math.round((availableAgainAt - sentAt) / MINUTE_MS);
  const seconds = Math.round((availableAgainAt - now) / 1_000);
  console.log(
    `🗂️ SKIP | Target ${slot.targetId} | Last sent: ${formatClockTime(sentAt)} | Cooldown: ${cooldownMinutes}m | ` +
      `Available again: ${formatClockTime(availableAgainAt)} | Remaining: ${Math.floor(seconds / 60)}m ${seconds % 60}s`,
  );
}

function findCoolingDown(
  registry: RecentlySentRegistry,
  { listId, targetId }: SentSlot,
  now: number,
): SentTarget | null {
  const isCoolingDown = (entry: SentTarget) => entry.availableAgainAt > now;
  const own = registry.get(slotKeyOf(listId, targetId));
  if (own && isCoolingDown(own)) return own;
  for (const [key, entry] of registry) {
    if (LEGACY_KEY.exec(key)?.[2] === targetId && isCoolingDown(entry)) return entry;
  }
  return null;
}
