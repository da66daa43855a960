import type { ResourceKey } from '../../../../src/utils/resources.ts';

export type SlotTileDescriptor = {
  slotId: number;
  kind: 'occupied' | 'empty' | 'unknown';
  name: string;
  levelText: string;
  resourceType: ResourceKey | null;
  tag: TileTag | null;
  /** Of a slot with several orders in the game's queue: the next and the last. */
  timers: readonly SlotTimerLine[];
  /** Null under construction, whose progress nobody knows. */
  barPercent: number | null;
  barTone: 'none' | 'neutral' | 'accent' | 'gold' | ResourceKey;
  detailLines: readonly string[];
  building: boolean;
  reserved: boolean;
  /** Nothing can be asked of it. */
  inactive: boolean;
  readiness: 'none' | 'ready' | 'eta';
  etaMs?: number | undefined;
};

export type TileTag = Countdown & { tone: 'accent' | 'info' | 'gold' | 'muted' | 'ready' | 'eta' };

type SlotTimerLine = Countdown & { label: string };

/** With a finish, the text moves by itself between two polls. */
export type Countdown = { text: string; finishAtMs?: number };
