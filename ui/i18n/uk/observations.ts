/*
 * Names where a piece of village data came from, and words the build timer with and without a
 * known time.
 */
import type { observations as english } from '../en/observations.ts';

/**
 * Suffixes such as auto-dodge and capital-check keep their hyphens; rewriting them in camel case
 * would create different keys.
 */
export const observations: Record<keyof typeof english, string> = {
  'build.snapshot.source.build': 'візит BUILD',
  'build.snapshot.source.build-refresh': 'оновлення даних села',
  'build.snapshot.source.farm': 'FARM',
  'build.snapshot.source.military': 'MILITARY',
  'build.snapshot.source.npc': 'NPC',
  'build.snapshot.source.market': 'MARKET',
  'build.snapshot.source.attack-detection': 'Attack Detection',
  'build.snapshot.source.auto-dodge': 'AutoDodge',
  'build.snapshot.source.live-status': 'поточний стан',
  'build.timer.finishesAt': 'Завершення: {{time}}',
  'build.ops.queue.timerUnavailable': 'час невідомий',
  'build.snapshot.source.hero': 'Герой',
  'build.snapshot.source.capital-check': 'перевірка столиці',
};
