/*
 * Brings the page to the resource view and reports how far it got. The steps build on each other,
 * and each has its own failure reason: look at the current address, find the control, click it,
 * wait for the new address.
 */
import { waitForUrlFragment } from '../../../game/waitForAddress.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { VillageViews } from '../../navigation/villageViews.ts';
import { currentVillageView } from './pageAddress.ts';

export type ResourceViewResult =
  | { success: true; url: string }
  | { success: false; reason: 'resource-view-control-not-resolved' | 'resource-view-click-failed' }
  | { success: false; reason: 'resource-view-not-loaded'; url: string };

const RESOURCE_VIEW_LOAD_TIMEOUT_MS = 15_000;

/** Goes back by the header's button. Only the address is proven: neither the village nor its fields. */
export async function returnToResourceView(
  page: GamePage,
  views: Pick<VillageViews, 'resolveVillageViewControl' | 'clickVillageViewControl'>,
): Promise<ResourceViewResult> {
  if (currentVillageView(page) === 'resource') return { success: true, url: page.url() };
  const control = await views.resolveVillageViewControl(page, 'resource').catch(() => null);
  if (!control) return { success: false, reason: 'resource-view-control-not-resolved' };
  // Only the lookup above turns an exception into a result; one thrown by the click reaches the
  // caller.
  const click = await views.clickVillageViewControl(page, control, { view: 'resource' });
  if (!click.ok) return { success: false, reason: 'resource-view-click-failed' };
  const hasArrived = await waitForUrlFragment(page, 'dorf1.php', RESOURCE_VIEW_LOAD_TIMEOUT_MS);
  // Read after the wait, so that a failure carries the address at which the page ended up.
  const url = page.url();
  return hasArrived ? { success: true, url } : { success: false, reason: 'resource-view-not-loaded', url };
}
