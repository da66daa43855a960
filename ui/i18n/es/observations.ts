/*
 * Names in Spanish where a village reading came from, and adds two texts for build timers.
 */
import type { observations as english } from '../en/observations.ts';

/**
 * The last part of each source key is an identifier such as build-refresh or capital-check, so its
 * spelling and hyphens must stay as they are; just the value is translated. timerUnavailable
 * stands in when no finishing time is known.
 */
export const observations: Record<keyof typeof english, string> = {
  'build.snapshot.source.build': 'visita de BUILD',
  'build.snapshot.source.build-refresh': 'relectura de la aldea',
  'build.snapshot.source.farm': 'FARM',
  'build.snapshot.source.military': 'MILITARY',
  'build.snapshot.source.npc': 'NPC',
  'build.snapshot.source.market': 'MARKET',
  'build.snapshot.source.attack-detection': 'Attack Detection',
  'build.snapshot.source.auto-dodge': 'AutoDodge',
  'build.snapshot.source.live-status': 'estado en vivo',
  'build.timer.finishesAt': 'Termina: {{time}}',
  'build.ops.queue.timerUnavailable': 'tiempo desconocido',
  'build.snapshot.source.hero': 'Héroe',
  'build.snapshot.source.capital-check': 'comprobación de la capital',
};
