/*
 * Turns a named preview scene into the sources of the villages screen, at a fixed time so that
 * expected times can be written as exact numbers.
 */
import { SCENES, type SceneName } from '../../../preview/scenes.ts';
import type { VillagesSources } from './sources.ts';

export const NOW = Date.parse('2026-03-01T10:00:00.000Z');

/** What the screen would know on a made-up day. */
export function sourcesOf(scene: SceneName): VillagesSources {
  const { status, accountOverview } = SCENES[scene]({ now: NOW });
  // The hub stays null, so merchants can only come from the account overview.
  const { villages, liveStatus, build, attackGroups } = status;
  return { villages, liveStatus, overview: accountOverview, hub: null, build, attackGroups, selectedVillageId: null };
}
