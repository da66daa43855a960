/**
 * Names where a building snapshot came from and words the finish time of a building. Keys are
 * matched exactly, so the hyphens in endings such as build-refresh and attack-detection must stay
 * as they are.
 */
export const observations = {
  'build.snapshot.source.build': 'BUILD visit',
  'build.snapshot.source.build-refresh': 'snapshot refresh',
  'build.snapshot.source.farm': 'FARM',
  'build.snapshot.source.military': 'MILITARY',
  'build.snapshot.source.npc': 'NPC',
  'build.snapshot.source.market': 'MARKET',
  'build.snapshot.source.attack-detection': 'Attack Detection',
  'build.snapshot.source.auto-dodge': 'AutoDodge',
  'build.snapshot.source.live-status': 'live status',
  'build.timer.finishesAt': 'Finishes {{time}}',
  'build.ops.queue.timerUnavailable': 'no time shown',
};
