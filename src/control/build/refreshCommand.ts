import type { SnapshotRefresh } from '../../modules/economy/worker/snapshotRefresh.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import type { CommandOptions } from '../commandDispatcher.ts';

export function createBuildSnapshotRefreshCommand(refresh: SnapshotRefresh) {
  return function requestBuildSnapshotRefreshCommand(page: GamePage | null, { villageId }: CommandOptions) {
    const id = String(villageId ?? '');
    if (!id) return { ok: false, reason: 'village-id-required' };
    return page ? refresh(page, id) : { ok: false, reason: 'no-active-page' };
  };
}
