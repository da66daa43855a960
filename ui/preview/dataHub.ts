/*
 * Turns a scene into the data hub's screen snapshot: account-wide entries first, then a group of
 * entries for each village in the live status. A curried helper stamps every entry with its
 * village, source page and age, so entries of one reading share one observation time. Ages count
 * back from the scene's generatedAt, not from the clock, which keeps the snapshot in step with the
 * scene.
 */
import type { Datum } from '../../src/modules/dataHub/datums.ts';
import type { DataHubScreenSnapshot, ShownEntry, ShownValues } from '../../src/modules/dataHub/screenSnapshot.ts';
import type { Scene } from './scenes.ts';

/** What the hub would hold after the scene's readings. */
export function dataHubSnapshot({ status: { liveStatus, generatedAt } }: Scene): DataHubScreenSnapshot {
  if (!liveStatus) return { ok: false, reason: 'no-world', entries: [] };
  // A negative age lies ahead: isoAgo(-5_400_000) is 90 minutes after generatedAt.
  const isoAgo = (ageMs: number) => new Date(generatedAt - ageMs).toISOString();
  // A null villageId marks an account-wide entry. The generic inner function ties the type of
  // value to its datum.
  const seen = (villageId: string | null, ageMs: number, module: string, page: string) => {
    const provenance = { observedAt: isoAgo(ageMs), ageMs, source: { module, page } };
    return <D extends Datum>(datum: D, value: ShownValues[D]): ShownEntry => ({
      villageId,
      datum,
      value,
      ...provenance,
    });
  };

  const ofAccount = seen(null, 41_000, 'live-status', 'liveStatus');
  // The index makes villages differ: crop production runs 1,430, 530, then -370, so net crop is
  // negative from the third village on.
  const ofVillages = Object.values(liveStatus.villages).flatMap(({ villageId, observedAt }, index) => {
    const passing = seen(villageId, generatedAt - Date.parse(observedAt), 'farm', 'dorf1');
    const counted = seen(villageId, 840_000, 'village-statistics', 'statisticsOverview');
    const training = seen(villageId, 420_000, 'military', 'training');
    return [
      passing('stock', { wood: 32_000 + index * 713, clay: 24_118, iron: 28_040, crop: 16_902 }),
      passing('capacity', { warehouse: 80_000, granary: 66_400 }),
      passing('production', { wood: 3_150, clay: 2_980, iron: 3_040, crop: 1_430 - index * 900 }),
      passing('netCrop', 1_430 - index * 900),
      passing('buildQueue', { entryCount: 2, constructionQueueLimit: 2 }),
      training('trainingQueue', { barracks: { rowCount: 2, unitCount: 64, endsAt: isoAgo(-5_400_000) } }),
      counted('statsMerchants', { available: 14, total: 20 }),
    ];
  });
  return {
    ok: true,
    serverKey: 'ts4.example.travian.com',
    takenAt: isoAgo(0),
    entries: [
      ofAccount('gold', 312),
      ofAccount('silver', 1_204),
      ofAccount('tribe', { id: 3, name: 'Gauls' }),
      ofAccount('plus', true),
      seen(null, 660_000, 'farm', 'farmList')('farmListTargets', { listCount: 6, targetCount: 412 }),
      ...ofVillages,
    ],
  };
}
