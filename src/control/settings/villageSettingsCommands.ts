/*
 * Changes the settings of one village, either for the settings page or for the control server. The
 * control command adds its own refusal, a check of the bot's state and a status snapshot around
 * the page's command, so both save by the same path. That path saves at once on this device,
 * unless the workspace is shared and the patch touches the military settings; then the result is
 * previewed, published, and saved locally through the callback given to the publisher.
 */
import type { RuntimeState } from '../../application/runtimeState.ts';
import type { Config } from '../../config/config.ts';
import { createLogger } from '../../logging/logger.ts';
import type { VillageSettingsOperations } from '../../modules/villages/villageSettings.ts';
import type { VillageSettingsView } from '../../modules/villages/villageSettingsView.ts';
import { isRecord } from '../../utils/readers.ts';
import type { SettingsAnswer } from './settingsAnswer.ts';
import type { SettingsCommandGuard } from './settingsGuard.ts';
import type { SharedSettings } from './sharedSettings.ts';

export type VillageAnswer = SettingsAnswer<{ village: VillageSettingsView }>;

/**
 * Both take the id and patch as unknown, since they come from outside and are checked or converted
 * on the way.
 */
export type VillageSettingsCommands<Snapshot> = {
  updateVillageSettingsCommand(villageId: unknown, patch: unknown): Promise<VillageAnswer>;
  /** The same for the control server: only while the bot runs, and answered like a control command. */
  executeVillageSettingsUpdateCommand(
    villageId: unknown,
    patch: unknown,
  ): Promise<
    | { success: true; village: VillageSettingsView; snapshot: Snapshot }
    | { success: false; reason: string; message?: string | null }
  >;
};

export type VillageSettingsCommandsDeps<Snapshot> = {
  config: Pick<Config, 'villages'>;
  settings: Pick<VillageSettingsOperations, 'previewVillageSettingsUpdate' | 'updateVillageSettings'>;
  runtimeState: Pick<RuntimeState, 'getLifecycleState'>;
  buildControlStatusSnapshot: () => Snapshot;
  guard: Pick<SettingsCommandGuard, 'refuseChange' | 'refuseControlChange'>;
  shared: SharedSettings;
};

const log = createLogger('VILLAGES UI', '🏘️');

export function createVillageSettingsCommands<Snapshot>({
  config,
  settings,
  runtimeState,
  buildControlStatusSnapshot,
  guard,
  shared,
}: VillageSettingsCommandsDeps<Snapshot>): VillageSettingsCommands<Snapshot> {
  return {
    updateVillageSettingsCommand,
    async executeVillageSettingsUpdateCommand(villageId, patch) {
      const refusal = guard.refuseControlChange();
      if (refusal) return refusal;
      // A bot that is stopping still accepts changes; any other state than these two is answered
      // with bot-not-ready.
      if (!['running', 'stopping'].includes(runtimeState.getLifecycleState())) {
        return { success: false, reason: 'bot-not-ready' };
      }
      // This asks the guard once more through refuseChange, whose refusal would come back here as
      // a failed answer.
      const answer = await updateVillageSettingsCommand(villageId, patch);
      // The snapshot is built after the save has been awaited, so it is not older than the change
      // it accompanies.
      if (answer.success) return { success: true, village: answer.village, snapshot: buildControlStatusSnapshot() };
      // An empty error also falls back to update-failed, and a message left out becomes null.
      return { success: false, reason: answer.error || 'update-failed', message: answer.message ?? null };
    },
  };

  async function updateVillageSettingsCommand(rawId: unknown, patch: unknown): Promise<VillageAnswer> {
    const refusal = guard.refuseChange();
    if (refusal) return refusal;
    // The id is compared strictly with the config's and used as an object key, so a number such as
    // 12 has to become '12' first.
    const villageId = String(rawId);
    // Kept as a function because it runs either right away or only when the publisher calls it.
    const save = () => update(villageId, patch);
    // Only the military settings travel; the rest of a village is set on each device.
    const isPublished = shared.isSharedModeActive() && isRecord(patch) && Object.hasOwn(patch, 'military');
    // A patch that is no record also goes this way, and updateVillageSettings gives the answer to
    // it.
    if (!isPublished) return save();

    // Works out the complete military settings to publish, and stops a patch that fails here
    // before it reaches the workspace.
    const preview = settings.previewVillageSettingsUpdate(villageId, patch);
    if (!preview.success) return preview;
    // Only the military part is published, but the callback saves the whole patch. With military
    // and one other field in the patch, both are saved here and the others receive just the first.
    return shared.publishSection({
      sectionKey: 'military',
      nextValue: { villages: { [villageId]: preview.village.military } },
      villageIds: [villageId],
      commitLocal: save,
    });
  }

  function update(villageId: string, patch: unknown): VillageAnswer {
    const answer = settings.updateVillageSettings(villageId, patch);
    const village = config.villages.find(({ id }) => id === villageId);
    // An id missing from the config is logged bare; a village named North with id 7 is logged as
    // "North (7)".
    const label = village ? `${village.name} (${villageId})` : villageId;
    if (answer.success) log.info(`Updated: ${label}`);
    else log.warn(`Update failed: ${label} | Reason: ${answer.message || answer.error}`, '🏘️');
    return answer;
  }
}
