/*
 * Finds a village's net crop for a visit, trying the sources that need no page work first. The
 * live status value and then the data hub are asked, both under the same age limit. Failing these,
 * the resource view is opened and observed, and the live status value is checked once more. Null
 * means that no source gave a usable number.
 */
import type { VillageRecord } from '../../../config/village.ts';
import type { VillageViewKey } from '../../../game/frame.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { DATUM } from '../../dataHub/datums.ts';
import { logVillage } from '../militaryLog.ts';
import { MILITARY_MODULE, type MilitaryRuntimeDeps } from './runtimeDeps.ts';

/** The village's net crop per hour: as somebody has read it lately, or else from its resource view. */
export async function resolveVisitNetCrop(
  deps: MilitaryRuntimeDeps,
  page: GamePage,
  village: VillageRecord,
): Promise<number | null> {
  const maxAgeMs = deps.config.militaryNetCropMaxAgeMinutes * 60_000;
  // The chain moves on only at null, so a net crop of 0 or below is a full answer.
  return freshNetCrop() ?? hubNetCrop() ?? readOnResourceView({ mayReload: true });

  function freshNetCrop(): number | null {
    const { netCrop, netCropObservedAt } = deps.getNetCrop(village.id);
    const ageMs = Date.now() - Date.parse(netCropObservedAt ?? '');
    // An age of NaN fails both comparisons, and a time in the future gives a negative age; neither
    // counts as fresh. With a limit of 10 minutes, 600,000 ms still passes and 600,001 doesn't.
    return ageMs >= 0 && ageMs <= maxAgeMs ? netCrop : null;
  }

  function hubNetCrop(): number | null {
    const read = deps.readDataHub({ villageId: village.id, datum: DATUM.NET_CROP, maxAgeMs });
    if (!read.ok || !Number.isSafeInteger(read.value)) return null;
    const origin = `from ${read.source.module ?? 'unknown'}, ${Math.round(read.ageMs / 1_000)}s old`;
    logVillage(village, `Data hub: net crop ${read.value}/h ${origin}; resource view not opened`);
    return read.value;
  }

  async function readOnResourceView({ mayReload }: { mayReload: boolean }): Promise<number | null> {
    const view = await openView('resource');
    if (!view) return null;
    const read = await deps.observePassiveVillagePage(page, { source: MILITARY_MODULE });
    // The observation's own result isn't used as the number: the value must turn up in the live
    // status as fresh. An "ok" read can therefore still end in the warning below.
    const netCrop = freshNetCrop();
    if (netCrop !== null) return netCrop;

    const how = view.clicked ? 'resource view opened' : 'page was already on the resource view';
    const outcome = read.ok ? 'ok' : read.reason;
    logVillage(village, `⚠️ Net crop still unknown or stale after the resource view (${how}; read: ${outcome})`);
    // A view that has stood open is as old as its document: to the centre and back brings a new one.
    const isLeft = mayReload && !view.clicked && (await openView('building')) !== null;
    // The second round may not reload, so the detour through the building view happens at most
    // once.
    return isLeft ? readOnResourceView({ mayReload: false }) : null;
  }

  async function openView(key: VillageViewKey): Promise<{ clicked: boolean } | null> {
    // A thrown error takes the same shape as a refused navigation, so both end as a logged null.
    const view = await deps.navigation
      .navigateToVillageView(page, key, { expectedVillageId: village.id })
      .catch((error) => ({ ok: false as const, code: safeErrorMessage(error) ?? 'unknown' }));
    if (view.ok) return view;
    logVillage(village, `⚠️ Resource view not opened for the net crop (${view.code})`);
    return null;
  }
}
