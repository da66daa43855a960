/*
 * Answers the control commands of a preview from a scene, without a running back end. Status, app,
 * farm and break settings sit in variables of createPreviewCommands; setters replace them with
 * changed copies, and getters return what they hold at that moment. A reset goes back to the
 * values of the scene. Groups of commands with their own data come from helper modules and are
 * spread into the same object.
 */
import type { ControlCommandResult } from '../../src/control/commandDispatcher.ts';
import { createCommandObject } from '../../src/control/commandObject.ts';
import type { CommandObject } from '../../src/control/commandObjectTypes.ts';
import type { ControlCommandName } from '../../src/control/controlCommands.ts';
import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import type { AppSettings, Language } from '../../src/modules/appSettings/appSettings.ts';
import { buildGoldCommands } from './buildQueues.ts';
import { dataHubSnapshot } from './dataHub.ts';
import { PROTECTION_SETTINGS } from './defence.ts';
import { directBuildCommands } from './directBuild.ts';
import { farmCandidatesCommands } from './farmCandidates.ts';
import { heroOverview, unreadHeroOverview } from './heroOverview.ts';
import { createMarketPreview } from './market.ts';
import { militaryEditorData } from './military.ts';
import { switchModule } from './modules.ts';
import { createNpcSettingsPreview } from './npcExchange.ts';
import type { Scene } from './scenes.ts';
import { sharedAccountCommands } from './sharedAccount.ts';
import { SYSTEM_COMMANDS } from './system.ts';
import { templateCommands } from './templates.ts';

/** A back end that is made up: it remembers what is switched and saved, and nothing more. */
export function createPreviewCommands(scene: Scene, language: Language): CommandObject {
  let { status, farmSettings, longBreakSettings } = scene;
  let appSettings: AppSettings = { language, combineVillageVisits: false };

  // Also clears the last error, and gives back the new status, which is what startBot and stopBot
  // answer with.
  const setBot = (state: StatusSnapshot['bot']['state']) => {
    status = { ...status, bot: { state, lastError: null } };
    return status;
  };

  // For the refresh commands: they succeed only while the bot runs, and carry the current status
  // without changing it.
  const executed = (command: ControlCommandName, result: object): ControlCommandResult<StatusSnapshot> =>
    status.bot.state === 'running'
      ? { success: true, command, result, snapshot: status }
      : { success: false, reason: 'bot-not-ready' };

  // Helpers spread in below are called once, when the object is made, so those handed status or
  // its villages get them as the scene gave them; later changes replace the variable and do not
  // reach them. The functions written out here read the variable at each call.
  return createCommandObject({
    getBotStatus: () => ({ ...status, generatedAt: Date.now() }),
    startBot: () => setBot('running'),
    stopBot: () => setBot('stopped'),
    executeCommand(command) {
      if (status.bot.state !== 'running') return { success: false, reason: 'bot-not-ready' };
      // Taken before switchModule runs, so both toggles flip the value as it stood before the
      // command, whatever switchModule does to farm.
      const { farm } = status;
      status = switchModule(status, command);
      if (command === 'farm.toggle') status = { ...status, farm: { ...farm, enabled: !farm.enabled } };
      if (command === 'sendAll.toggle') status = { ...status, farm: { ...farm, sendAllEnabled: !farm.sendAllEnabled } };
      // "farm.strategy.roi" gives "roi"; a command that matches no name gives undefined and leaves
      // the strategy alone. Commands not handled here still succeed, with the status as
      // switchModule returned it.
      const strategy = (['roi', 'bounty', 'hybrid'] as const).find((name) => command === `farm.strategy.${name}`);
      if (strategy) status = { ...status, farm: { ...farm, strategy } };
      return { success: true, command, result: null, snapshot: status };
    },

    getAppSettings: () => ({ success: true, settings: appSettings }),
    setLanguage(code) {
      appSettings = { ...appSettings, language: code };
      return { success: true, settings: appSettings };
    },
    setCombineVillageVisits(combineVillageVisits) {
      appSettings = { ...appSettings, combineVillageVisits };
      return { success: true, settings: appSettings };
    },

    getTelegramBotTokenStatus: () => ({
      success: true,
      status: {
        source: 'saved',
        saved: true,
        savedUnreadable: false,
        environmentAvailable: false,
        secureStorageAvailable: true,
      },
    }),
    getAttackProtectionSettings: () => ({ success: true, settings: PROTECTION_SETTINGS }),

    ...createMarketPreview(scene.status),

    getMilitaryEditorData: () => militaryEditorData(status),
    updateVillageMilitarySettings(villageId, patch) {
      const villages = status.villages.map((village) =>
        village.id === villageId ? { ...village, ...patch } : village,
      );
      // Looked up in the changed list, so the answer carries the patch; an unknown id changes no
      // village and is answered with an error.
      const village = villages.find(({ id }) => id === villageId);
      status = { ...status, villages };
      return village ? { success: true, village } : { success: false, error: 'unknown-village' };
    },

    ...createNpcSettingsPreview(scene.status.npcExchange),

    // A status without villages counts as nothing read yet, and gets the unread overview.
    getHeroOverview: () => (status.villages.length > 0 ? heroOverview : unreadHeroOverview)(Date.now()),

    ...farmCandidatesCommands(status.villages.length),
    getFarmSettings: () => ({
      success: true,
      settings: farmSettings,
      deactivatedTargets: { available: true, entries: scene.deactivatedTargets },
    }),
    setFarmSettings(patch) {
      farmSettings = { ...farmSettings, ...patch };
      return { success: true, settings: farmSettings };
    },
    resetFarmSettings() {
      // The setter above spreads into a new object instead of altering the scene's, so the scene
      // still holds the first values.
      farmSettings = scene.farmSettings;
      return { success: true, settings: farmSettings };
    },
    getLongBreakSettings: () => ({
      success: true,
      settings: longBreakSettings,
      defaults: scene.longBreakSettings,
      incomingNotice: null,
    }),
    setLongBreakSettings(patch) {
      longBreakSettings = { ...longBreakSettings, ...patch };
      return { success: true, settings: longBreakSettings };
    },
    resetLongBreakSettings() {
      longBreakSettings = scene.longBreakSettings;
      return { success: true, settings: longBreakSettings };
    },

    // Reason, state, time and snapshot all hang on the one accountOverview: without it the state
    // is "unavailable" and the reason says why, yet ok stays true.
    getVillageOverview: () => ({
      ok: true,
      reason: scene.accountOverview ? null : 'snapshot-unavailable',
      state: scene.accountOverview?.state ?? 'unavailable',
      loading: false,
      lastError: null,
      observedAt: scene.accountOverview?.observedAt ?? null,
      snapshot: scene.accountOverview,
    }),

    refreshVillageOverview: () => executed('villageOverview.refresh', { ok: true }),
    refreshLiveStatus() {
      const { liveStatus } = status;
      // The answer needs a live status, so with none there is nothing to return and the call
      // throws.
      if (!liveStatus) throw new Error('Nothing was read yet.');
      return { ok: true, reason: null, villageList: null, liveStatus };
    },
    refreshCapital() {
      // Undefined when no village is the capital; the same id is given as the previous one, in
      // keeping with changed being false.
      const capitalId = status.villages.find(({ isCapital }) => isCapital)?.id;
      return executed('villages.capital.refresh', {
        ok: true,
        capitalId,
        previousCapitalId: capitalId,
        changed: false,
      });
    },

    ...directBuildCommands(status),
    ...templateCommands(status),
    ...buildGoldCommands(status.villages[0]?.id ?? ''),

    ...SYSTEM_COMMANDS,
    ...sharedAccountCommands(scene.sharedAccount),
    // Takes the scene and not the changed status, so replacing status through a command does not
    // alter what is passed here.
    getDataHubSnapshot: () => dataHubSnapshot(scene),
    getLogHistory: () => scene.log,
    getActivitySnapshot: () => scene.activity,
    getActivityJournal: () => ({ events: scene.activity.events, journalGeneration: 1 }),

    getSessionSetupState: () => ({
      state: 'idle',
      worlds: [],
      diagnosis: null,
      worldContext: null,
      selectedWorld: { wuid: null, name: null, avatarName: null, gameWorldUrl: null, workspaceId: null },
    }),
    // No world is on offer, so choosing one is refused; continuing or retrying hands back the
    // status as it stands.
    selectGameWorld: () => ({ success: false, reason: 'invalid-wuid' }),
    continueSessionEstablishment: () => status,
    retrySessionEstablishment: () => status,
    cancelSessionEstablishment: () => ({ success: true }),

    getWorkspaceContext: () => ({
      workspaceName: 'Northern watch',
      worldHost: 'ts4.example.travian.com',
      isPractice: scene.sharedAccount === 'unconfigured',
    }),
    getReleaseIdentity: () => ({
      identity: {
        productName: 'Taloven',
        version: '0.1.0',
        build: 'b1184',
        channel: 'dev',
        runtime: 'development',
        channelValid: true,
        versionValid: true,
      },
    }),
    getDebugCursorState: () => ({ success: true, available: true, enabled: false }),
    setDebugCursorEnabled: (enabled) => ({ success: true, available: true, enabled }),
  });
}
