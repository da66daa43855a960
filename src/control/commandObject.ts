/*
 * Turns a partial set of targets into the complete, frozen object that the page calls.
 * COMMAND_OPERATIONS and COMMAND_EVENTS decide which keys exist, and the targets decide only what
 * stands behind them. A call to an operation is cut to its listed arity, reshaped into one record
 * if TARGET_RECORDS has an entry for it, and then handed to the target. Subscriptions work
 * synchronously and give the target a wrapper around the page's callback. A new operation
 * therefore needs its signature in CommandOperations, its arity here and, if its target takes a
 * record, a mapper.
 */
import type { CommandEvents, CommandObject, CommandOperations } from './commandObjectTypes.ts';

/** Who answers each operation; a module brings its own. */
export type CommandTargets = {
  /**
   * The target may answer directly or with a promise, since the async operation around it settles
   * both the same way.
   */
  readonly [Key in keyof CommandOperations]?: (
    ...args: TargetArguments<Key>
  ) => ReturnType<CommandOperations[Key]> | Promise<ReturnType<CommandOperations[Key]>>;
} & {
  /**
   * The listener that a target gets here is the wrapper made in createCommandObject, not the
   * page's own callback.
   */
  readonly [Key in keyof CommandEvents]?: (listener: (event: CommandEvents[Key]) => void) => () => void;
};

/** What an operation answers that nobody serves, in the shape of every kind of command. */
export type UnservedAnswer = { ok: false; success: false; code: string; reason: string; error: string };

/**
 * Derives a target's parameters from its mapper if it has one, and otherwise from the page's
 * signature. So revokeDualMember's target takes [{ memberId: string }], while executeCommand's
 * target takes the name and the options as they were passed.
 */
type TargetArguments<Key extends keyof CommandOperations> = Key extends keyof typeof TARGET_RECORDS
  ? [ReturnType<(typeof TARGET_RECORDS)[Key]>]
  : Parameters<CommandOperations[Key]>;

/**
 * A missing or misspelt operation fails to compile, but the number is not compared with the
 * signature. If an operation gains a parameter, raise its number as well, or the new argument is
 * cut off before the target sees it.
 */
type OperationArity = { readonly [Key in keyof CommandOperations]: 0 | 1 | 2 | 3 };

/** The property of the page's global object that holds the command object. */
export const COMMAND_OBJECT_NAME = 'vurizozEzi';

/** Every operation, with the number of arguments that the page may pass. */
export const COMMAND_OPERATIONS: OperationArity = Object.freeze({
  startBot: 0,
  stopBot: 0,
  getBotStatus: 0,
  getLogHistory: 0,
  getActivitySnapshot: 0,
  getActivityJournal: 0,
  getReleaseIdentity: 0,
  getWorkspaceContext: 0,

  getSessionSetupState: 0,
  selectGameWorld: 1,
  continueSessionEstablishment: 0,
  retrySessionEstablishment: 0,
  cancelSessionEstablishment: 0,

  executeCommand: 2,
  stopAllAutomation: 0,
  getWorkspaceSharedState: 0,
  refreshVillageOverview: 0,
  refreshCapital: 0,

  getFarmSettings: 0,
  setFarmSettings: 2,
  resetFarmSettings: 0,
  getFarmInactiveFinder: 1,
  openFarmInactiveTile: 2,
  enqueueFarmScout: 1,
  cancelFarmScout: 1,
  getFarmScoutStatus: 0,
  getFarmScoutSettings: 0,
  setFarmScoutSettings: 1,

  getNpcSettings: 0,
  setNpcSettings: 2,
  resetNpcSettings: 0,
  getBuildGoldSettings: 0,
  setBuildGoldSettings: 1,

  getLongBreakSettings: 0,
  setLongBreakSettings: 2,
  resetLongBreakSettings: 0,
  getAppSettings: 0,
  setLanguage: 1,
  setCombineVillageVisits: 1,
  getDebugCursorState: 0,
  setDebugCursorEnabled: 1,

  getMarketSettings: 0,
  setMarketSettings: 2,
  resetMarketSettings: 0,
  getMarketStatus: 1,
  updateVillageMilitarySettings: 2,
  getMilitaryEditorData: 0,

  getHeroOverview: 0,
  saveHeroSettings: 1,
  setHeroMode: 1,

  getAttackProtectionSettings: 0,
  setAttackProtectionSettings: 2,
  resetAttackProtectionSettings: 0,
  sendTestTelegramNotification: 0,
  getTelegramBotTokenStatus: 0,
  setTelegramBotToken: 1,
  clearTelegramBotToken: 0,

  getBrowserProxySettings: 0,
  saveBrowserProxySettings: 1,
  checkBrowserProxy: 0,
  exportSettings: 0,
  chooseSettingsImportFile: 0,
  applySettingsImport: 1,

  getBuildTemplateCatalog: 0,
  getBuildTemplates: 0,
  listBuildTemplates: 0,
  createBuildTemplate: 1,
  duplicateBuildTemplate: 2,
  deleteBuildTemplate: 1,
  saveBuildTemplate: 2,
  exportBuildTemplate: 1,
  importBuildTemplate: 1,
  restoreDefaultBuildTemplate: 1,
  reorderBuildTemplateSteps: 3,
  previewBuildTemplateProposal: 2,
  approveBuildTemplateProposal: 1,
  queueBuildTemplateProposal: 1,

  getVillageOverview: 0,
  selectLiveStatusVillage: 2,
  refreshLiveStatus: 0,
  getDataHubSnapshot: 0,

  getDirectBuildSlotActions: 1,
  getDirectBuildEmptySlotChooser: 2,
  previewDirectBuildProposal: 1,
  approveDirectBuildProposal: 1,
  queueDirectBuildProposal: 1,
  deleteBotBuildTask: 1,
  forceDeleteBotBuildTask: 1,
  resumeBotBuildTask: 1,
  setBotBuildQueueOrderMode: 1,
  setBotBuildTaskFinishWithGold: 1,
  clearBotBuildQueue: 1,

  getDualOverview: 0,
  getDualAuditPage: 1,
  revokeDualMember: 1,
  setDualSettingsPermission: 2,
  setDualExecutorEligibility: 2,
  setDualSettingsPolicy: 1,
  setDualControlMode: 2,
  takeDualControl: 0,
  releaseDualControl: 0,
  forceReleaseDualControl: 0,
  forceTransferDualControl: 1,
  leaveDualWorkspace: 0,
  disableDualSharedAccess: 0,
  getDualSharedSettings: 0,
  publishDualSharedSettings: 1,
  applyDualSharedSettings: 1,

  getWebAccess: 0,
  setWebAccessCredential: 2,
  disableWebAccessCredential: 0,
  setWebAccessSwitches: 2,
  getWebAccessApprovals: 0,
  reviewWebAccessApproval: 1,
  getWebAccessSessions: 0,
  revokeWebAccessSessions: 0,
  getWebAccessMembers: 0,
  setWebAccessMember: 3,
  getWebAccessMemberSessions: 1,
  revokeWebAccessMemberSessions: 1,
  getWebTotpStatus: 0,
  beginWebTotp: 0,
  confirmWebTotp: 1,
  disableWebTotp: 0,
  regenerateWebRecoveryCodes: 0,
  resetWebMemberTotp: 1,
  getWebRelayStatus: 0,

  getUpdateStatus: 0,
  checkForUpdates: 0,
  downloadUpdate: 0,
  installUpdate: 0,
} as const);

/**
 * The satisfies check rejects a name that CommandEvents lacks, but it does not notice one left
 * out. A new event must be added here too, or the object gets no subscription for it.
 */
export const COMMAND_EVENTS = [
  'onLog',
  'onActivity',
  'onNewAttack',
  'onUpdateStatus',
  'onWorkspaceStateChanged',
] as const satisfies readonly (keyof CommandEvents)[];

/** Operations whose target takes one record in place of what the page passes. */
const TARGET_RECORDS = {
  // The filters are nested under one key, not spread, so the target reads them from its argument's
  // filters property. The satisfies clause below types the mapper's parameters and keeps its exact
  // result type for TargetArguments.
  getFarmInactiveFinder: (filters) => ({ filters }),
  cancelFarmScout: (id) => ({ id }),
  // importBuildTemplate takes the same label but has no mapper, so its target gets the bare
  // string.
  restoreDefaultBuildTemplate: (nameLabel) => ({ nameLabel }),
  previewBuildTemplateProposal: (templateId, villageId) => ({ templateId, villageId }),
  getDirectBuildSlotActions: (villageId) => ({ villageId }),
  // Parameter order is the page's order: ('v1', 19) becomes { villageId: 'v1', slotId: 19 }.
  getDirectBuildEmptySlotChooser: (villageId, slotId) => ({ villageId, slotId }),

  getDualAuditPage: (cursor) => ({ cursor }),
  revokeDualMember: (memberId) => ({ memberId }),
  setDualSettingsPermission: (memberId, canEditSettings) => ({ memberId, canEditSettings }),
  setDualExecutorEligibility: (memberId, canBecomeExecutor) => ({ memberId, canBecomeExecutor }),
  setDualSettingsPolicy: (allowAllDualsToEditSettings) => ({ allowAllDualsToEditSettings }),
  // A null second argument stays in the record as null, so the target can tell that nobody was
  // designated.
  setDualControlMode: (controlMode, designatedControllerMemberId) => ({ controlMode, designatedControllerMemberId }),
  forceTransferDualControl: (targetDeviceId) => ({ targetDeviceId }),
  publishDualSharedSettings: (expectedRevision) => ({ expectedRevision }),
  applyDualSharedSettings: (expectedRevision) => ({ expectedRevision }),

  setWebAccessCredential: (username, password) => ({ username, password }),
  setWebAccessSwitches: (viewEnabled, controlEnabled) => ({ viewEnabled, controlEnabled }),
  setWebAccessMember: (memberId, enabled, grants) => ({ memberId, enabled, grants }),
  getWebAccessMemberSessions: (memberId) => ({ memberId }),
  revokeWebAccessMemberSessions: (memberId) => ({ memberId }),
  confirmWebTotp: (code) => ({ code }),
  resetWebMemberTotp: (memberId) => ({ memberId }),
} satisfies { readonly [Key in keyof CommandOperations]?: (...args: Parameters<CommandOperations[Key]>) => object };

/** Builds the object over whatever targets there are; an operation that nobody serves answers a refusal at once. */
export function createCommandObject(targets: CommandTargets): CommandObject {
  // The two lookups are widened to plain string keys because Object.entries gives its keys as
  // strings. The keys still come from the constant tables, not from the page.
  const targetByKey: Readonly<Record<string, unknown>> = targets;
  const recordByKey: Readonly<Record<string, ((...args: never[]) => object) | undefined>> = TARGET_RECORDS;

  const operations = Object.entries(COMMAND_OPERATIONS).map(([key, arity]) => {
    // Looked up once, while the object is being built; a target added to the record afterwards is
    // not picked up.
    const target = targetByKey[key];
    const record = recordByKey[key];
    // Being async, it turns even a synchronous throw in the target into a rejected promise, so the
    // page has one way to catch failures.
    const operation = async (...passed: unknown[]) => {
      if (typeof target !== 'function') return refuseUnserved('operation-not-served');
      // Drops what the page passes beyond the arity but does not fill gaps: setFarmSettings(patch)
      // gives [patch], and the target sees its options as undefined.
      const args = passed.slice(0, arity);
      // The target runs with this undefined, so a method that relies on its instance must be bound
      // before it is passed in. With a mapper, the trimmed arguments become one record, the
      // target's sole argument.
      return Reflect.apply(target, undefined, record ? [Reflect.apply(record, undefined, args)] : args);
    };
    return [key, operation];
  });
  const subscriptions = COMMAND_EVENTS.map((key) => {
    const subscribe = targetByKey[key];
    const subscription = (callback: unknown) => {
      // Thrown at once, not as a rejection, because subscribing is synchronous. The check comes
      // first, so a bad callback fails even when nobody serves the event.
      if (typeof callback !== 'function') throw new TypeError(`${key} requires a function callback.`);
      // The page can call the answer to unsubscribe without asking whether the event is served.
      if (typeof subscribe !== 'function') return () => {};
      // The wrapper passes on one argument, so extras from the emitter stay behind. The target's
      // own unsubscribe function goes back to the page unchanged.
      return Reflect.apply(subscribe, undefined, [(event: unknown) => callback(event)]);
    };
    return [key, subscription];
  });
  return Object.freeze(Object.fromEntries([...operations, ...subscriptions]));
}

/**
 * One code goes under three names because readers differ: a command refusal carries its reason,
 * while judgeWorkspaceChange reads a code.
 */
export function refuseUnserved(code: string): UnservedAnswer {
  return { ok: false, success: false, code, reason: code, error: code };
}
