export type WebGrant = (typeof WEB_MEMBER_GRANT_CODES)[number];

/** A dangerous grant without its prefix. */
export type WebDanger = WebGrant extends infer Code ? (Code extends `danger.${infer Kind}` ? Kind : never) : never;

/** What a member may be allowed from a browser. Every list of grants has this order. */
export const WEB_MEMBER_GRANT_CODES = [
  'settings.farm',
  'settings.npc',
  'settings.buildGold',
  'settings.longBreak',
  'settings.market',
  'settings.attackProtection',
  'settings.military',
  'settings.hero',
  'settings.build',
  'settings.app',
  'actions.farm',
  'actions.build',
  'actions.military',
  'actions.hero',
  'actions.npc',
  'actions.market',
  'actions.attackProtection',
  'actions.refresh',
  'danger.bot-lifecycle',
  'danger.build-queue-clear',
  'danger.gold',
  'danger.autododge-live',
  'danger.hero-live',
] as const;

/** Of an answer: a grant that this version doesn't know is left out. */
export function knownGrants(raw: unknown): readonly WebGrant[] | null {
  return Array.isArray(raw) ? Object.freeze(WEB_MEMBER_GRANT_CODES.filter((code) => raw.includes(code))) : null;
}

/** Of a request: an unknown grant, or one that is named twice, spoils the list. */
export function parseGrantRequest(raw: unknown): readonly WebGrant[] | null {
  const grants = knownGrants(raw);
  return Array.isArray(raw) && grants?.length === raw.length ? grants : null;
}
