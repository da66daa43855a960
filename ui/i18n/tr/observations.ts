/*
 * Turkish names for where a piece of building data came from, along with two texts for the build
 * timer, one with a finish time and one for when the time is not known.
 */
import type { observations as english } from '../en/observations.ts';

/**
 * Lookup needs the exact key, hyphens and case included: 'build.snapshot.source.' followed by
 * 'auto-dodge' finds a text, while 'autoDodge' would not. The finishing time follows a colon, so
 * it needs no Turkish case ending.
 */
export const observations: Record<keyof typeof english, string> = {
  'build.snapshot.source.build': 'BUILD ziyareti',
  'build.snapshot.source.build-refresh': 'köy verilerinin yenilenmesi',
  'build.snapshot.source.farm': 'FARM',
  'build.snapshot.source.military': 'MILITARY',
  'build.snapshot.source.npc': 'NPC',
  'build.snapshot.source.market': 'MARKET',
  'build.snapshot.source.attack-detection': 'Attack Detection',
  'build.snapshot.source.auto-dodge': 'AutoDodge',
  'build.snapshot.source.live-status': 'canlı durum',
  'build.timer.finishesAt': 'Bitiş: {{time}}',
  'build.ops.queue.timerUnavailable': 'süre bilinmiyor',
  'build.snapshot.source.hero': 'Kahraman',
  'build.snapshot.source.capital-check': 'başkent kontrolü',
};
