/**
 * Describes the bot's own build queue in English: its state, the status of a task and what the
 * task builds. A queue that does not exist yet and one that is known to be empty have separate
 * texts, so the first is not mistaken for "nothing to do". With level 5, a single building reads
 * "→ level 5", but all resource fields read just "→ 5".
 */
export const queue = {
  'queue.bot.state.notInitialized': 'Not initialized — no runtime Bot BUILD task queue exists yet.',
  'queue.bot.state.confirmedEmpty': 'Initialized — no active Bot BUILD tasks',
  'queue.bot.status.planned': 'Planned',
  'queue.bot.status.waiting': 'Waiting',
  'queue.bot.status.ready': 'Ready',
  'queue.bot.status.running': 'Running',
  'queue.bot.status.blocked': 'Blocked',
  'queue.bot.status.failed': 'Failed',
  'queue.bot.action.buildingToLevel': '{{building}} → level {{level}}',
  'queue.bot.action.allFieldsToLevel': 'All resource fields → {{level}}',
  'queue.bot.action.groupToLevel': '{{group}} group → level {{level}}',
  'queue.bot.reasonCodeLine': 'Code: {{code}}',
};
