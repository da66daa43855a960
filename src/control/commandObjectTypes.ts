import type { LocalOperationalState } from '../application/moduleSwitches.ts';
import type { ReleaseProjection } from '../application/release/releaseService.ts';
import type { SharedChange } from '../application/sharedOperationalState.ts';
import type { LongBreakSettings } from '../config/longBreak.ts';
import type { ActivityJournal, ActivitySnapshot } from '../core/activityFeed.ts';
import type { NewAttackEvent } from '../core/newAttackEvents.ts';
import type { LogEntry } from '../logging/logStore.ts';
import type { AppSettings, Language } from '../modules/appSettings/appSettings.ts';
import type { AttackProtectionSettings } from '../modules/attackProtection/protectionFields.ts';
import type { DataHubScreenSnapshot } from '../modules/dataHub/screenSnapshot.ts';
import type { FarmSettings } from '../modules/farm/farmSettings.ts';
import type { VillageSelection } from '../modules/liveStatus/liveStatusStore.ts';
import type { TelegramBotTokenStatus } from '../modules/notifications/telegramBotToken.ts';
import type { BrowserProxyService, ProxySaveResult } from '../modules/proxy/browserProxyService.ts';
import type { SelectWorldResult, SessionSetupState } from '../modules/session/sessionSetup.ts';
import type { UpdateAnswer } from '../modules/updater/updateService.ts';
import type { UpdateStatus } from '../modules/updater/updateState.ts';
import type { DebugCursorRefusal, DebugCursorState } from '../utils/hand/debugCursor.ts';
import type {
  ClearQueueAnswer,
  DeleteTaskAnswer,
  ForceDeleteTaskAnswer,
  GoldMarkAnswer,
  OrderModeAnswer,
  ResumeTaskAnswer,
} from './build/queueAnswers.ts';
import type { ControlCommandResult } from './commandDispatcher.ts';
import type { ControlCommandName } from './controlCommands.ts';
import type { LiveStatusRefreshAnswer } from './liveStatusCommands.ts';
import type { FarmSettingsDetails } from './settings/farmSettingsSection.ts';
import type { LongBreakDetails } from './settings/longBreakSettingsSection.ts';
import type { SettingsAnswer, SettingsRefusal } from './settings/settingsAnswer.ts';
import type { TelegramTokenAnswer, TestNotificationAnswer } from './settings/telegramCommands.ts';
import type { VillageAnswer } from './settings/villageSettingsCommands.ts';
import type { StatusSnapshot } from './status/statusSnapshot.ts';
import type { VillageOverviewAnswer } from './villageOverviewCommands.ts';

/** The one thing through which the control page reaches the back end. Nobody can change it. */
export type CommandObject = {
  readonly [Key in keyof CommandOperations]: (
    ...args: Parameters<CommandOperations[Key]>
  ) => Promise<ReturnType<CommandOperations[Key]>>;
} & {
  /** Answers the function that ends the subscription. */
  readonly [Key in keyof CommandEvents]: (callback: (event: CommandEvents[Key]) => void) => () => void;
};

/** What the page's subscriptions deliver. */
export type CommandEvents = {
  onLog: LogEntry;
  onActivity: ActivitySnapshot;
  onNewAttack: NewAttackEvent;
  onUpdateStatus: UpdateStatus;
  onWorkspaceStateChanged: unknown;
};

/** Writes the owner's change over what another device has changed meanwhile. */
type SaveOptions = { reapply?: boolean };
/** The patch is what the owner typed; the back end judges it. */
type Update<S> = (patch: object, options?: SaveOptions) => SettingsAnswer<{ settings: S }>;
type Reset<S> = () => SettingsAnswer<{ settings: S }>;
type UnknownUpdate = (patch: object, options?: SaveOptions) => unknown;
type TaskOfVillage = { villageId: string; taskId: string };
type QueuedApproval = { villageId: string; approvalRecord: unknown; approvalEventId: string };
type Approval = { villageId: string; reviewedProposalDigest: string; approvedAt: string };

/** What the page passes, and what it gets in the end. */
export type CommandOperations = {
  startBot: () => StatusSnapshot;
  stopBot: () => StatusSnapshot;
  getBotStatus: () => StatusSnapshot;
  getLogHistory: () => LogEntry[];
  getActivitySnapshot: () => ActivitySnapshot;
  getActivityJournal: () => ActivityJournal;
  getReleaseIdentity: () => Pick<ReleaseProjection, 'identity'>;
  getWorkspaceContext: () => unknown;

  getSessionSetupState: () => SessionSetupState;
  selectGameWorld: (wuid: string) => SelectWorldResult;
  continueSessionEstablishment: () => StatusSnapshot;
  retrySessionEstablishment: () => StatusSnapshot;
  cancelSessionEstablishment: () => { success: true };

  executeCommand: (
    name: ControlCommandName,
    options?: { villageId?: string; confirmed?: boolean },
  ) => ControlCommandResult<StatusSnapshot>;
  stopAllAutomation: () => SharedChange | { ok: true; local: true; state: LocalOperationalState };
  getWorkspaceSharedState: () => unknown;
  refreshVillageOverview: () => ControlCommandResult<StatusSnapshot>;
  refreshCapital: () => ControlCommandResult<StatusSnapshot>;

  getFarmSettings: () => { success: true; settings: FarmSettings } & FarmSettingsDetails;
  setFarmSettings: Update<FarmSettings>;
  resetFarmSettings: Reset<FarmSettings>;
  getFarmInactiveFinder: (filters: object) => unknown;
  openFarmInactiveTile: (x: number, y: number) => unknown;
  enqueueFarmScout: (request: object) => unknown;
  cancelFarmScout: (id: string) => unknown;
  getFarmScoutStatus: () => unknown;
  getFarmScoutSettings: () => unknown;
  setFarmScoutSettings: (settings: object) => unknown;

  getNpcSettings: () => unknown;
  setNpcSettings: UnknownUpdate;
  resetNpcSettings: () => unknown;
  getBuildGoldSettings: () => unknown;
  setBuildGoldSettings: (values: object) => unknown;

  getLongBreakSettings: () => { success: true; settings: LongBreakSettings } & LongBreakDetails;
  setLongBreakSettings: Update<LongBreakSettings>;
  resetLongBreakSettings: Reset<LongBreakSettings>;
  getAppSettings: () => { success: true; settings: AppSettings };
  setLanguage: (language: Language) => SettingsAnswer<{ settings: AppSettings }>;
  setCombineVillageVisits: (enabled: boolean) => SettingsAnswer<{ settings: AppSettings }>;
  getDebugCursorState: () => DebugCursorState;
  setDebugCursorEnabled: (enabled: boolean) => DebugCursorState | DebugCursorRefusal;

  getMarketSettings: () => unknown;
  setMarketSettings: UnknownUpdate;
  resetMarketSettings: () => unknown;
  getMarketStatus: (options?: { limit?: number }) => unknown;
  updateVillageMilitarySettings: (villageId: string, patch: object) => VillageAnswer;
  getMilitaryEditorData: () => unknown;

  getHeroOverview: () => unknown;
  saveHeroSettings: (values: object) => unknown;
  setHeroMode: (request: { mode: string; confirmation?: string }) => unknown;

  getAttackProtectionSettings: () => { success: true; settings: AttackProtectionSettings };
  setAttackProtectionSettings: Update<AttackProtectionSettings>;
  resetAttackProtectionSettings: Reset<AttackProtectionSettings>;
  sendTestTelegramNotification: () => TestNotificationAnswer;
  getTelegramBotTokenStatus: () => { success: true; status: TelegramBotTokenStatus };
  setTelegramBotToken: (token: string) => TelegramTokenAnswer;
  clearTelegramBotToken: () => TelegramTokenAnswer;

  getBrowserProxySettings: () => ReturnType<BrowserProxyService['getSettings']>;
  saveBrowserProxySettings: (input: object) => ProxySaveResult | SettingsRefusal;
  checkBrowserProxy: () => Awaited<ReturnType<BrowserProxyService['check']>>;
  exportSettings: () => unknown;
  chooseSettingsImportFile: () => unknown;
  applySettingsImport: (token: string) => unknown;

  getBuildTemplateCatalog: () => unknown;
  getBuildTemplates: () => unknown;
  listBuildTemplates: () => unknown;
  createBuildTemplate: (template: object) => unknown;
  duplicateBuildTemplate: (sourceTemplateId: string, options: { id: string; name?: string }) => unknown;
  deleteBuildTemplate: (templateId: string) => unknown;
  saveBuildTemplate: (templateId: string, template: object) => unknown;
  exportBuildTemplate: (templateId: string) => unknown;
  /** The label goes behind a name that is taken. */
  importBuildTemplate: (nameLabel: string) => unknown;
  restoreDefaultBuildTemplate: (nameLabel: string) => unknown;
  reorderBuildTemplateSteps: (steps: readonly object[], stepId: string, operation: string) => unknown;
  previewBuildTemplateProposal: (templateId: string, villageId: string) => unknown;
  approveBuildTemplateProposal: (approval: Approval & { templateId: string }) => unknown;
  queueBuildTemplateProposal: (approved: QueuedApproval) => unknown;

  getVillageOverview: () => VillageOverviewAnswer;
  selectLiveStatusVillage: (
    villageId: string | null,
    options?: { userInitiated?: boolean },
  ) => VillageSelection & { ok: true };
  refreshLiveStatus: () => LiveStatusRefreshAnswer;
  getDataHubSnapshot: () => DataHubScreenSnapshot;

  getDirectBuildSlotActions: (villageId: string) => unknown;
  getDirectBuildEmptySlotChooser: (villageId: string, slotId: number) => unknown;
  previewDirectBuildProposal: (asked: { villageId: string; request: object }) => unknown;
  approveDirectBuildProposal: (approval: Approval & { request: object }) => unknown;
  queueDirectBuildProposal: (approved: QueuedApproval) => unknown;
  deleteBotBuildTask: (task: TaskOfVillage) => DeleteTaskAnswer;
  forceDeleteBotBuildTask: (task: TaskOfVillage) => ForceDeleteTaskAnswer;
  resumeBotBuildTask: (task: TaskOfVillage) => ResumeTaskAnswer;
  setBotBuildQueueOrderMode: (order: { villageId: string; mode: string }) => OrderModeAnswer;
  setBotBuildTaskFinishWithGold: (mark: TaskOfVillage & { finishWithGold: boolean }) => GoldMarkAnswer;
  clearBotBuildQueue: (queue: { villageId: string }) => ClearQueueAnswer;

  getDualOverview: () => unknown;
  getDualAuditPage: (cursor: string | null) => unknown;
  revokeDualMember: (memberId: string) => unknown;
  setDualSettingsPermission: (memberId: string, canEditSettings: boolean) => unknown;
  setDualExecutorEligibility: (memberId: string, canBecomeExecutor: boolean) => unknown;
  setDualSettingsPolicy: (allowAllDualsToEditSettings: boolean) => unknown;
  setDualControlMode: (controlMode: string, designatedControllerMemberId: string | null) => unknown;
  takeDualControl: () => unknown;
  releaseDualControl: () => unknown;
  forceReleaseDualControl: () => unknown;
  forceTransferDualControl: (targetDeviceId: string) => unknown;
  leaveDualWorkspace: () => unknown;
  disableDualSharedAccess: () => unknown;
  getDualSharedSettings: () => unknown;
  publishDualSharedSettings: (expectedRevision: number) => unknown;
  applyDualSharedSettings: (expectedRevision: number) => unknown;

  getWebAccess: () => unknown;
  setWebAccessCredential: (username: string, password: string) => unknown;
  disableWebAccessCredential: () => unknown;
  setWebAccessSwitches: (viewEnabled: boolean, controlEnabled: boolean) => unknown;
  getWebAccessApprovals: () => unknown;
  reviewWebAccessApproval: (sessionId: string) => unknown;
  getWebAccessSessions: () => unknown;
  revokeWebAccessSessions: () => unknown;
  getWebAccessMembers: () => unknown;
  setWebAccessMember: (memberId: string, enabled: boolean, grants: unknown) => unknown;
  getWebAccessMemberSessions: (memberId: string) => unknown;
  revokeWebAccessMemberSessions: (memberId: string) => unknown;
  getWebTotpStatus: () => unknown;
  beginWebTotp: () => unknown;
  confirmWebTotp: (code: string) => unknown;
  disableWebTotp: () => unknown;
  regenerateWebRecoveryCodes: () => unknown;
  resetWebMemberTotp: (memberId: string) => unknown;
  getWebRelayStatus: () => unknown;

  getUpdateStatus: () => UpdateStatus;
  checkForUpdates: () => UpdateAnswer;
  downloadUpdate: () => UpdateAnswer;
  installUpdate: () => UpdateAnswer;
};
