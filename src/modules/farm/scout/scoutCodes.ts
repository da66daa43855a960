/** Why a scout request was refused, or an item of the queue ended without its scouts leaving. */
export type ScoutCode = ValueOf<
  typeof SCOUT_QUEUE_CODE & typeof SCOUT_SEND_CODE & typeof SCOUT_RUNTIME_CODE & typeof SCOUT_COMMAND_CODE
>;

/**
 * Gives the union of a table's values. `ScoutCode` applies it to all four tables at once, so a key
 * found in two of them must have the same value in both, as SOURCE_VILLAGE_UNKNOWN has: two
 * different literals would meet as never and take codes out of the union.
 */
type ValueOf<Table> = Table[keyof Table];

/**
 * `as const` keeps the literal values; without it `ScoutCode` would widen to string.
 */
export const SCOUT_QUEUE_CODE = {
  QUEUE_FULL: 'scout-queue-full',
  DUPLICATE: 'scout-duplicate',
  NOT_FOUND: 'scout-item-not-found',
  NOT_CANCELLABLE: 'scout-item-not-cancellable',
  CANCELLED: 'scout-cancelled-by-operator',
} as const;

export const SCOUT_SEND_CODE = {
  SESSION_UNAVAILABLE: 'scout-session-unavailable',
  TRIBE_UNKNOWN: 'scout-tribe-unknown',
  SOURCE_VILLAGE_UNKNOWN: 'scout-source-village-unknown',
  VILLAGE_SWITCH_FAILED: 'scout-village-switch-failed',
  RALLY_POINT_FAILED: 'scout-rally-point-failed',
  SEND_FORM_MISSING: 'scout-send-form-missing',
  SCOUT_UNIT_MISSING: 'scout-unit-not-in-form',
  NOT_ENOUGH_SCOUTS: 'scout-not-enough-scouts',
  RAID_UNAVAILABLE: 'scout-raid-unavailable',
  FORM_FILL_FAILED: 'scout-form-fill-failed',
  FORM_MISMATCH: 'scout-form-mismatch',
  CONFIRM_PAGE_MISSING: 'scout-confirm-page-missing',
  CONFIRM_MISMATCH: 'scout-confirm-mismatch',
  MISSION_UNCONFIRMED: 'scout-mission-unconfirmed',
  CONFIRM_RESULT_UNKNOWN: 'scout-confirm-result-unknown',
  YIELDED: 'scout-yielded',
  UNEXPECTED: 'scout-unexpected-error',
} as const;

export const SCOUT_RUNTIME_CODE = { BOT_STOPPED: 'scout-bot-stopped', NO_PAGE: 'scout-no-active-page' } as const;

/**
 * Mostly answers to a request before it is queued, but a target code can also end a queued item,
 * because `runSend` plans again.
 */
export const SCOUT_COMMAND_CODE = {
  INSPECTION: 'inspection-mode-active',
  BOT_NOT_RUNNING: 'scout-bot-not-running',
  GAMEPLAY_NOT_ALLOWED: 'scout-gameplay-not-allowed',
  INVALID_REQUEST: 'scout-request-invalid',
  TARGET_UNKNOWN: 'scout-target-unknown',
  TARGET_OWN_VILLAGE: 'scout-target-own-village',
  TARGET_OWN_ALLIANCE: 'scout-target-own-alliance',
  SOURCE_VILLAGE_UNKNOWN: 'scout-source-village-unknown',
  PERSISTENCE_BLOCKED: 'storage-persistence-blocked',
} as const;
