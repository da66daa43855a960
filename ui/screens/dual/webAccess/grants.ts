/*
 * Defines which grants exist, in what order they are listed, and which named presets stand for
 * which sets of them. Comparing and applying presets both go through orderedGrants, so two lists
 * count as equal whatever their order.
 */
import type { WebGrant } from '../../../../src/modules/controlPlane/answers/webGrants.ts';

export type Preset = (typeof PRESET_ORDER)[number];

const SETTINGS: readonly WebGrant[] = (
  ['farm', 'npc', 'buildGold', 'longBreak', 'market', 'attackProtection', 'military', 'hero', 'build', 'app'] as const
).map((name) => `settings.${name}` as const);

const ACTIONS: readonly WebGrant[] = (
  ['farm', 'build', 'military', 'hero', 'npc', 'market', 'attackProtection', 'refresh'] as const
).map((name) => `actions.${name}` as const);

const DANGERS: readonly WebGrant[] = (
  ['bot-lifecycle', 'build-queue-clear', 'gold', 'autododge-live', 'hero-live'] as const
).map((name) => `danger.${name}` as const);

export const GRANT_GROUPS = [
  { id: 'settings', grants: SETTINGS },
  { id: 'actions', grants: ACTIONS },
  { id: 'danger', grants: DANGERS },
] as const;

export const PRESET_ORDER = ['view', 'settings', 'modules', 'custom'] as const;

const GRANTS = GRANT_GROUPS.flatMap(({ grants }) => grants);

/** None holds a dangerous grant. */
const PRESETS = { view: [], settings: SETTINGS, modules: [...SETTINGS, ...ACTIONS] };

export function orderedGrants(grants: readonly string[]): WebGrant[] {
  // Filtering the full list, not the input, gives a fixed order, removes duplicates and drops
  // unknown names: ['actions.npc', 'settings.farm', 'settings.farm'] becomes ['settings.farm',
  // 'actions.npc'].
  return GRANTS.filter((grant) => grants.includes(grant));
}

export function sameGrants(one: readonly string[], other: readonly string[]): boolean {
  return orderedGrants(one).join() === orderedGrants(other).join();
}

export function presetOf(grants: readonly string[]): Preset {
  // The first match wins, and 'custom' matches any list because applying it returns the list
  // itself. It must therefore stay last in PRESET_ORDER: an empty list gives 'view', while
  // 'settings.farm' alone gives 'custom'.
  return PRESET_ORDER.find((name) => sameGrants(applyPreset(name, grants), grants)) ?? 'custom';
}

export function applyPreset(name: Preset, grants: readonly string[]): WebGrant[] {
  return orderedGrants(name === 'custom' ? grants : PRESETS[name]);
}
