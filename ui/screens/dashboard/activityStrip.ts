/*
 * Reduces the activity snapshot to the single line that the dashboard and the top bar show. Alerts
 * come before the latest event, and the chosen entry decides icon, text, village, age and tone.
 * The result is plain data computed from the arguments, with the time passed in.
 */
import type { ActivityModule } from '../../../src/core/activityEntry.ts';
import type { ActivitySnapshot } from '../../../src/core/activityFeed.ts';
import { describeActivityAge } from '../../parts/activityAge.ts';
import { describeActivityText, resolveActivityVillage } from '../../parts/activityText.ts';
import type { Tone } from '../../parts/draw.ts';
import { NOT_AVAILABLE } from '../../parts/format.ts';

/** The bot's latest activity in one line; an alert takes its place for as long as it lasts. */
export type ActivityStrip = {
  kind: 'alert-error' | 'alert-warning' | 'event' | 'empty';
  tone: Tone;
  module: ActivityModule | null;
  line: string;
};

/**
 * Typed by module, so a new activity module without an icon does not type-check.
 */
const ICONS: Readonly<Record<ActivityModule, string>> = {
  farm: '🌾',
  military: '⚔️',
  build: '🏗',
  npc: '🪙',
  market: '🏪',
  hero: '🦸',
  attackDetection: '🚨',
  autoDodge: '🛡️',
  session: '🔐',
  system: '⏸',
};

const TONES = { 'alert-error': 'danger', 'alert-warning': 'warning', event: 'secondary', empty: 'muted' } as const;

export function projectActivityStrip(
  snapshot: ActivitySnapshot | null,
  villages: readonly { id: string; name: string }[],
  nowMs: number,
): ActivityStrip {
  const alerts = snapshot?.alerts ?? [];
  // An error wins wherever it stands: for a warning followed by an error the error is shown.
  // Without an error the first alert is taken.
  const alert = alerts.find(({ level }) => level === 'error') ?? alerts[0];
  const entry = alert ?? snapshot?.latestEvent;
  if (!entry) return { kind: 'empty', tone: TONES.empty, module: null, line: NOT_AVAILABLE };
  const kind = alert ? (`alert-${alert.level}` as const) : 'event';
  const parts = [
    `${ICONS[entry.module]} ${describeActivityText(entry)}`,
    resolveActivityVillage(entry, villages),
    describeActivityAge(entry.at, nowMs),
  ];
  // Empty parts are dropped before joining, so an entry without a village reads "text · age" with
  // no doubled dot.
  return { kind, tone: TONES[kind], module: entry.module, line: parts.filter(Boolean).join(' · ') };
}
