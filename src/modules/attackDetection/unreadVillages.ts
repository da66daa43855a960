/*
 * Keeps one alert for each village whose attacks stay unread over several scans. Each scan hands
 * in its failure counts per village; alerts that no longer apply are ended first, then new ones
 * are raised. The map of open alerts is the only state, and it prevents a second alert for the
 * same village.
 */
import type { Config } from '../../config/config.ts';
import { escapeHtml } from '../notifications/alertTexts.ts';
import type { AlertDefinition, OwnerAlert } from '../pageSafety/ownerAlert.ts';
import type { ReportedVillage } from './attacks/attackGroups.ts';
import type { AttackScanResult } from './scan/scanTypes.ts';

/** Tells the owner of each village that is marked as attacked while no scan gets to see its attacks. */
export type UnreadVillages = {
  noteScan(result: Pick<AttackScanResult, 'reason' | 'reportedVillages' | 'visitHistory'>): void;
  withdrawAlerts(): void;
};

export type UnreadVillagesDeps = {
  config: Pick<Config, 'attackDetection'>;
  createAlert(definition: AlertDefinition): OwnerAlert;
};

export function createUnreadVillages({ config, createAlert }: UnreadVillagesDeps): UnreadVillages {
  /** By village id. */
  const alerts = new Map<string, OwnerAlert>();

  return {
    noteScan({ reason, reportedVillages, visitHistory: { failuresInARow } }) {
      // A scan with a reason changes nothing: open alerts stay as they are and none is added.
      if (reason !== null) return;
      for (const [villageId, alert] of alerts) {
        // Three cases: a positive count keeps the alert, 0 means that the village was read again,
        // and undefined means that it is no longer flagged.
        const failures = failuresInARow[villageId];
        if (failures) continue;
        // Attacks that have landed unseen are no reason to say that they are seen again.
        if (failures === 0) alert.clear();
        else alert.withdraw();
        // Deleting the current entry while iterating over a Map is allowed and skips no other.
        alerts.delete(villageId);
      }
      for (const village of reportedVillages) {
        const { villageId } = village;
        const failures = failuresInARow[villageId] ?? 0;
        // The count must exceed the limit: with a limit of 3, the third failure in a row is silent
        // and the fourth raises the alert.
        if (failures <= config.attackDetection.incompleteScanRetry.maxConsecutive || alerts.has(villageId)) continue;
        const alert = createAlert(describeUnread(village));
        alerts.set(villageId, alert);
        alert.raise();
      }
    },
    // Forgets the alerts but not the failure counts, which live in the scan's history. A village
    // still above the limit is therefore alerted anew at the next scan noted.
    withdrawAlerts() {
      for (const alert of alerts.values()) alert.withdraw();
      alerts.clear();
    },
  };
}

/**
 * The name is escaped because it goes into HTML text, where a `<` in it would break the markup.
 * `villageName` itself is handed on unescaped.
 */
function describeUnread({ villageId, villageName }: ReportedVillage): AlertDefinition {
  const name = escapeHtml(villageName ?? villageId);
  return {
    key: `attackDetection:villageUnread:${villageId}`,
    module: 'attackDetection',
    level: 'error',
    kind: 'villageUnread',
    clearedKind: 'blindCleared',
    villageId,
    villageName,
    message: [
      `🚨 <b>${name}: село атакують, але атаки не вдається прочитати</b> (Under attack, but the attacks can't be read)`,
      '',
      'Бот може не знати про всі атаки. Перевірте село у грі й за потреби відведіть війська вручну.',
      'The bot may not know of all attacks. Look at the village in the game, and dodge by hand if need be.',
    ].join('\n'),
  };
}
