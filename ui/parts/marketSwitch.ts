import type { TextKey } from '../i18n/dictionaries.ts';
import { translate } from '../i18n/translate.ts';
import type { Page } from '../shell/page.ts';
import { INSPECTION_MODE_REFUSAL_CODE, isStoragePersistenceRefusal } from '../shell/refusals.ts';
import { fieldsOf } from './fields.ts';

/** MARKET has no command of its own: its settings switch it, and on this device only. */
export type MarketSwitch = {
  /** While the owner's change is on its way, or he is still asked about it. */
  isBusy(): boolean;
  toggleEnabledLatest(): Promise<void>;
};

export function createMarketSwitch({ commands, status, confirm, showError }: Page): MarketSwitch {
  let isBusy = false;

  return {
    isBusy: () => isBusy,
    async toggleEnabledLatest() {
      if (isBusy) return;
      isBusy = true;
      showError('');
      status.redraw();
      const refusal = await toggle().catch(() => 'market.errors.generic' as const);
      if (refusal) showError(translate(refusal));
      isBusy = false;
      await status.refresh();
    },
  };

  async function toggle(): Promise<TextKey | null> {
    const { settings } = fieldsOf(await commands.getMarketSettings());
    const { enabled, mode, offersMode } = fieldsOf(settings);
    if (typeof enabled !== 'boolean') return 'market.errors.generic';
    const isWanted = enabled || (await askLive({ sends: mode === 'live', offers: offersMode === 'live' }));
    if (!isWanted) return null;
    const answer = await commands.setMarketSettings({ enabled: !enabled });
    if (fieldsOf(answer).success === true) return null;
    if (fieldsOf(answer).error === INSPECTION_MODE_REFUSAL_CODE) return 'inspection.readOnlyNotice';
    return isStoragePersistenceRefusal(answer) ? 'storage.blocked.persistence' : 'market.errors.generic';
  }

  /** Nothing goes live silently. */
  async function askLive({ sends, offers }: { sends: boolean; offers: boolean }): Promise<boolean> {
    if (!sends && !offers) return true;
    const bodies = [
      sends && translate('market.liveConfirm.enableBody'),
      offers && translate('market.offers.liveConfirm.enableBody'),
    ];
    return confirm({
      title: translate(sends ? 'market.liveConfirm.title' : 'market.offers.liveConfirm.title'),
      body: bodies.filter(Boolean).join(' '),
      cancelLabel: translate('market.liveConfirm.cancel'),
      confirmLabel: translate('market.liveConfirm.enableConfirm'),
    });
  }
}
