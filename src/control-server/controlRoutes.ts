export const STATUS_PATH = '/api/status';
export const VILLAGE_SETTINGS_PATH = /^\/api\/villages\/([^/]+)\/settings$/;

/** What the control dispatcher is asked for. */
export const COMMAND_ROUTES = {
  '/api/commands/farm/toggle': 'farm.toggle',
  '/api/commands/farm/run-now': 'farm.run-now',
  '/api/commands/farm/strategy/roi': 'farm.strategy.roi',
  '/api/commands/farm/strategy/bounty': 'farm.strategy.bounty',
  '/api/commands/farm/strategy/hybrid': 'farm.strategy.hybrid',
  '/api/commands/build/toggle': 'build.toggle',
  '/api/commands/military/toggle': 'military.toggle',
  '/api/commands/send-all/toggle': 'sendAll.toggle',
  '/api/commands/auto-dodge/toggle': 'autoDodge.toggle',
  '/api/commands/npc-exchange/run-now': 'npcExchange.run-now',
  '/api/commands/npc-exchange/auto/toggle': 'npcExchange.auto.toggle',
} as const;

export type ControlServerCommand = (typeof COMMAND_ROUTES)[keyof typeof COMMAND_ROUTES];

/** The control page's files, by the path they are served under. */
export const PAGE_ROUTES = {
  '/': 'index.html',
  '/index.html': 'index.html',
  '/page.css': 'page.css',
  '/page.js': 'page.js',
  '/api.js': 'api.js',
  '/headline.js': 'headline.js',
  '/modules.js': 'modules.js',
  '/villages.js': 'villages.js',
  '/words.js': 'words.js',
} as const;

/** Refusals that time or another state of the bot lifts; all others are the request's own fault. */
export const CONFLICT_REASONS: readonly string[] = [
  'bot-not-ready',
  'no-active-page',
  'command-in-progress',
  'already-running',
  'farm-worker-in-flight',
  'farm-sent-recently',
  'dodge-reserved',
];
