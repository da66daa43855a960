/*
 * Gives the German names of the places a building snapshot can come from, with a few texts about
 * build times.
 */
import type { observations as english } from '../en/observations.ts';

/**
 * The keys start with "build.", not with the name of this family, so search by the whole key.
 * FARM, MILITARY and MARKET stay in capitals as names, while "Held" and "Hauptdorf-Prüfung" are
 * ordinary words and are translated.
 */
export const observations: Record<keyof typeof english, string> = {
  'build.snapshot.source.build': 'BUILD-Besuch',
  'build.snapshot.source.build-refresh': 'Neueinlesen des Dorfs',
  'build.snapshot.source.farm': 'FARM',
  'build.snapshot.source.military': 'MILITARY',
  'build.snapshot.source.npc': 'NPC',
  'build.snapshot.source.market': 'MARKET',
  'build.snapshot.source.attack-detection': 'Attack Detection',
  'build.snapshot.source.auto-dodge': 'AutoDodge',
  'build.snapshot.source.live-status': 'Live-Status',
  'build.timer.finishesAt': 'Fertig: {{time}}',
  'build.ops.queue.timerUnavailable': 'Zeit unbekannt',
  'build.snapshot.source.hero': 'Held',
  'build.snapshot.source.capital-check': 'Hauptdorf-Prüfung',
};
