import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { SCENES } from '../../preview/scenes.ts';
import type { Moment } from './modules.ts';

export const MINUTE = 60_000;
/** Noon where the tests run. */
export const NOW = new Date(2026, 11, 26, 12).getTime();

const scene = SCENES.calm({ now: NOW });

/** An ordinary day of a running bot, but for what is told. */
export function momentWith(changes: Partial<StatusSnapshot>, loaded: Partial<Moment['loaded']> = {}): Moment {
  const { farmSettings, longBreakSettings } = scene;
  return {
    status: { ...scene.status, ...changes },
    loaded: { farmSettings, longBreakSettings, ...loaded },
    heroMode: 'dry-run',
    nowMs: NOW,
  };
}

/** A section of that day with some fields changed. */
export function sectionWith<Name extends keyof StatusSnapshot>(
  name: Name,
  changes: Partial<NonNullable<StatusSnapshot[Name]>>,
): Partial<StatusSnapshot> {
  return { [name]: Object.assign({}, scene.status[name], changes) };
}

/** Nobody looks for attacks, and none is known. */
export const UNWATCHED: Partial<StatusSnapshot> = {
  ...sectionWith('attackDetection', { enabled: false }),
  ...sectionWith('autoDodge', { nearestJob: null, scheduledCount: 0 }),
};

export const iso = (minutes: number) => new Date(NOW + minutes * MINUTE).toISOString();
