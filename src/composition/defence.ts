/*
 * Wires attack detection, troop dodging and Telegram alerts into one module. Settings and the bot
 * token go into `config` first; then come the notifier, the attack registry, the dodge and last
 * the detection, because each takes something built before it. Detection and dodge work on the
 * same registry and the same `config`, which the switches, commands and settings operations change
 * as well. On shutdown the module gives alerts still under way a limited time to finish.
 */
import { createAttackProtectionCommands } from '../control/settings/attackProtectionCommands.ts';
import { createAttackProtectionSection } from '../control/settings/attackProtectionSection.ts';
import { createTelegramCommands } from '../control/settings/telegramCommands.ts';
import { createAttackRegistry } from '../modules/attackDetection/attacks/attackRegistry.ts';
import { createAttackProtectionSettings } from '../modules/attackProtection/attackProtectionSettings.ts';
import { createTelegramBotToken } from '../modules/notifications/telegramBotToken.ts';
import { createTelegramCredentialStore } from '../modules/notifications/telegramCredentialStore.ts';
import { createTelegramNotifier } from '../modules/notifications/telegramNotifier.ts';
import { createProtectionSection } from '../modules/settingsTransfer/portable/flatSections.ts';
import { ATTACK_DETECTION_ROOT, SETTINGS_ROOT } from '../modules/storage/dataRoots.ts';
import { settingsRemovalStep } from '../modules/villages/villageDataRemovalSteps.ts';
import { inTime } from '../utils/inTime.ts';
import { type AttackDetectionSurroundings, composeAttackDetection } from './attackDetection.ts';
import { composeAutoDodge } from './autoDodge.ts';
import { defineModule } from './botModule.ts';
import type { Controls } from './controls.ts';
import type { Foundation } from './foundation.ts';
import type { Game } from './game.ts';
import type { Hub } from './hub.ts';
import type { Villages } from './villages.ts';

export type Defence = ReturnType<typeof composeDefence>;

export type DefenceSurroundings = {
  foundation: Foundation;
  controls: Controls;
  hub: Hub;
  game: Game;
  villages: Villages;
  observePassiveVillagePage: AttackDetectionSurroundings['observePassiveVillagePage'];
};

/** Telegram may not answer at all, and the owner waits for the program to end. */
const LAST_ALERTS_LIMIT_MS = 20_000;

/** Watches for attacks, tells the owner, and moves troops out of their way. */
export function composeDefence(surroundings: DefenceSurroundings) {
  const { foundation, controls, hub, game, villages, observePassiveVillagePage } = surroundings;
  const { config, switches, host, runtimeState } = foundation;
  const { settingsGates } = controls;

  const settings = createAttackProtectionSettings(SETTINGS_ROOT.resolveActiveRoot);
  // Fills the shared `config` from the stored settings before the dodge and the detection are
  // composed, as both reach that same object through `foundation`.
  settings.hydrateAttackProtectionConfig(config);
  const store = createTelegramCredentialStore(SETTINGS_ROOT.resolveActiveRoot, host.safeStorage);
  const botToken = createTelegramBotToken(config, store);
  // The first of three occasions for applying the token: here at composition, again at each
  // `starting` transition, and once more through `onHostArrived`. A token that cannot be read yet
  // at this point therefore gets further chances.
  botToken.applyTelegramBotTokenToConfig();
  // A phone may unlock its secure storage only after the host has arrived.
  runtimeState.onTransition((state) => {
    if (state === 'starting') botToken.applyTelegramBotTokenToConfig();
  });
  const notifier = createTelegramNotifier(config);

  const registry = createAttackRegistry(ATTACK_DETECTION_ROOT.resolveActiveRoot);
  // One registry instance goes to both sides. `forgetAttacksOn` relies on this: what it removes is
  // gone for the detection and the dodge alike.
  const common = { foundation, hub, game, registry, observePassiveVillagePage };
  // Must come before the detection, which takes the finished dodge as an argument. A failed dodge
  // reports straight to the notifier and needs no way through the detection.
  const dodge = composeAutoDodge({ ...common, notifyDodgeFailure: notifier.notifyAutoDodgeFailure });
  const detection = composeAttackDetection({ ...common, notifier, dodge });
  // Subscribes the detection to applied settings, so a change reaches it without the module being
  // composed again.
  settings.onApplied(detection.followSettings);

  const telegram = createTelegramCommands({ ...settingsGates, store, botToken, notifier });
  const settingsCommands = createAttackProtectionCommands(createAttackProtectionSection(settings, config), {
    ...settingsGates,
    readLocalOperationalState: switches.readLocalOperationalState,
    sharedOperationalState: controls.sharedOperationalState,
    // A function and not the list itself, so a village list that replaces the present one in
    // `config` is seen at the next call.
    readVillages: () => config.villages,
  });

  return defineModule({
    switches: {
      attackDetection: {
        savePreference(attackDetectionEnabled) {
          // The update takes detection and dodge mode together. Passing the current mode along
          // keeps it as it is: with a mode of X, switching detection off saves `false` and X.
          const saved = settings.update({ attackDetectionEnabled, autoDodgeMode: config.autoDodge.mode }, config);
          // `update` reports a failed save in its result. Throwing turns that into a rejection of
          // the switch change, so the caller cannot mistake a preference that was not saved for a
          // saved one.
          if (!saved.success) throw new Error(saved.message);
        },
      },
      autoDodge: {
        startsOn: settings.getAutoDodgeEnabledPreference,
        savePreference: settings.setAutoDodgeEnabledPreference,
      },
    },
    workers: [detection.worker, dodge.worker],
    status: { ...detection.status, autoDodge: dodge.getStatus },
    commands: {
      async 'autoDodge.toggle'() {
        // Awaited before the status is read, so the answer shows the state after the toggle and
        // not the one before it.
        await controls.moduleCommands.toggleAutoDodgeEnabledCommand();
        return dodge.getStatus();
      },
    },
    operations: {
      getAttackProtectionSettings: settingsCommands.get,
      setAttackProtectionSettings: settingsCommands.update,
      resetAttackProtectionSettings: settingsCommands.reset,
      sendTestTelegramNotification: telegram.sendTestTelegramNotificationCommand,
      getTelegramBotTokenStatus: telegram.getTelegramBotTokenStatusCommand,
      setTelegramBotToken: telegram.setTelegramBotTokenCommand,
      clearTelegramBotToken: telegram.clearTelegramBotTokenCommand,
    },
    portableSection: createProtectionSection(settings, config, villages.getOwnVillages),
    forgetVillage: [
      settingsRemovalStep('attack-protection', {
        // Asked anew at each call, since shared mode may be switched on or off after composition.
        isShared: () => settingsGates.shared.isSharedModeActive(),
        inspect: settings.inspectAttackProtectionVillage,
        forget: (villageId) => settings.forgetAttackProtectionVillage(villageId, config),
      }),
      { store: 'attacks', drop: forgetAttacksOn },
    ],
    onOwnerStart: () => settings.followStored(config),
    onHostArrived: botToken.applyTelegramBotTokenToConfig,
    async onShutDown() {
      // Both sets of alerts are waited for side by side, so they share the one limit of 20,000 ms
      // and do not get 20,000 ms each.
      const settled = Promise.all([detection.runtime.whenAlertsSettled(), dodge.whenFailureAlertsSettled()]);
      // The empty catch takes a failed alert as well as the `late` error. Neither may make
      // `onShutDown` reject, because at this point ending the program matters more than the last
      // message.
      await inTime(settled, LAST_ALERTS_LIMIT_MS, () => new Error('late')).catch(() => {});
    },

    requestAttackScan: detection.requestAttackScan,
    sendOwnerMessage: notifier.sendTelegramMessageToAll,
    getAttackGroupsRaw: detection.runtime.getAttackGroupsRaw,
    getAutoDodgeSchedulerSnapshot: dodge.scheduler.getAutoDodgeSchedulerSnapshot,
  });

  // Drops the attacks on one village and the dodge jobs that belong to them. With attacks a on
  // 101, b on 102 and c on 101, forgetting 101 removes a and c and leaves b alone. The ids are
  // compared strictly, so both must be strings of the same form. As a function declaration it is
  // hoisted, which lets the returned object name it further up.
  function forgetAttacksOn({ villageId }: { villageId: string }) {
    for (const { attackKey, targetVillageDid } of registry.getActiveAttacksFromRegistry()) {
      if (targetVillageDid !== villageId) continue;
      registry.removeAttackFromRegistry(attackKey);
      // Job and attack share the key. Without this step a job could outlive its attack and still
      // move troops for a village that has been forgotten.
      dodge.scheduler.cancelAutoDodgeJobByAttackKey(attackKey);
    }
    // Finding no attack on the village is also a success, so the removal can be repeated without
    // harm to its result.
    return { ok: true };
  }
}
