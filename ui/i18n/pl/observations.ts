/*
 * Names in Polish where a piece of village data came from, and words the finish time of a timer or
 * the fact that it is unknown.
 */
import type { observations as english } from '../en/observations.ts';

/**
 * The last part of each source key is an identifier such as `attack-detection` or `capital-check`.
 * Translate the value only; changing a hyphen in the key would break the match with the English
 * table.
 */
export const observations: Record<keyof typeof english, string> = {
  'build.snapshot.source.build': 'wizyta BUILD',
  'build.snapshot.source.build-refresh': 'odświeżenie danych osady',
  'build.snapshot.source.farm': 'FARM',
  'build.snapshot.source.military': 'MILITARY',
  'build.snapshot.source.npc': 'NPC',
  'build.snapshot.source.market': 'MARKET',
  'build.snapshot.source.attack-detection': 'Attack Detection',
  'build.snapshot.source.auto-dodge': 'AutoDodge',
  'build.snapshot.source.live-status': 'stan na żywo',
  'build.timer.finishesAt': 'Koniec: {{time}}',
  'build.ops.queue.timerUnavailable': 'czas nieznany',
  'build.snapshot.source.hero': 'Bohater',
  'build.snapshot.source.capital-check': 'sprawdzenie stolicy',
};
