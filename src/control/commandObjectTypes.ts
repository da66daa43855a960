/*
 * Describes the contract between the control page and the back end as types alone, with nothing
 * left at run time. CommandOperations holds each signature as the page sees it, with the settled
 * answer in place of a promise, and CommandObject derives the callable form by wrapping those
 * answers in promises. CommandEvents does the same for subscriptions, giving the payload of each
 * event. createCommandObject and its tables are typed against these maps, so a changed key or
 * parameter here shows up there as a compile error wherever the tables depend on it.
 */
import type { LocalOperationalState } from '../application/moduleSwitches.ts';
import type { ReleaseProjection } from '../application/release/releaseService.ts';
import type { SharedChange } from '../application/sharedOperationalState.ts';
import type {
  DisableSharedAccessAnswer,
  DualAnswer,
  DualAuditAnswer,
  DualOverviewAnswer,
  ForceReleaseAnswer,
  ForceTransferAnswer,
  LeaveAnswer,
  ReleaseControlAnswer,
  TakeControlAnswer,
} from '../application/workspace/account/terms.ts';
import type {
  ApplySettingsAnswer,
  PublishSettingsAnswer,
  SharedSettingsOverviewAnswer,
} from '../application/workspace/settings/terms.ts';
import type { WorkspaceChange, WorkspaceSharedState } from '../application/workspace/sharedState.ts';
import type {
  RecoveryCodesAnswer,
  TotpAnswer,
  TotpDisableAnswer,
  TotpEnrolmentAnswer,
  WebApprovalsAnswer,
  WebChangeAnswer,
  WebMemberChangeAnswer,
  WebMemberSessionsAnswer,
  WebMemberSignOutAnswer,
  WebMembersAnswer,
  WebMemberTotpResetAnswer,
  WebOverviewAnswer,
  WebRelayStatus,
  WebReviewAnswer,
  WebSessionsAnswer,
  WebSignOutAnswer,
} from '../application/workspace/webAccess/terms.ts';
import type { LongBreakSettings } from '../config/longBreak.ts';
import type { ActivityJournal, ActivitySnapshot } from '../core/activityFeed.ts';
import type { NewAttackEvent } from '../core/newAttackEvents.ts';
import type { LogEntry } from '../logging/logStore.ts';
import type { AppSettings, Language } from '../modules/appSettings/appSettings.ts';
import type { AttackProtectionSettings } from '../modules/attackProtection/protectionFields.ts';
import type { DataHubScreenSnapshot } from '../modules/dataHub/screenSnapshot.ts';
import type { DirectBuildRequest } from '../modules/economy/direct/directBuildRequest.ts';
import type { FarmSettings } from '../modules/farm/farmSettings.ts';
import type { InactiveFinderFilters } from '../modules/farm/inactive/finderFilters.ts';
import type {
  SaveScoutSettingsAnswer,
  ScoutAnswer,
  ScoutSettingsAnswer,
} from '../modules/farm/scout/farmScoutFeature.ts';
import type { FarmScoutRequest } from '../modules/farm/scout/scoutRequest.ts';
import type { VillageSelection } from '../modules/liveStatus/liveStatusStore.ts';
import type { MarketStatus } from '../modules/market/marketStatusTypes.ts';
import type { MarketSettings } from '../modules/market/settings/marketFields.ts';
import type { TelegramBotTokenStatus } from '../modules/notifications/telegramBotToken.ts';
import type { NpcSettings } from '../modules/npcExchange/settings/npcSettingsFields.ts';
import type { BrowserProxyService, ProxySaveResult } from '../modules/proxy/browserProxyService.ts';
import type { SelectWorldResult, SessionSetupState } from '../modules/session/sessionSetup.ts';
import type { UpdateAnswer } from '../modules/updater/updateService.ts';
import type { UpdateStatus } from '../modules/updater/updateState.ts';
import type { DebugCursorRefusal, DebugCursorState } from '../utils/hand/debugCursor.ts';
import type { BuildGoldSettingsAnswer, SaveBuildGoldAnswer } from './build/goldCommands.ts';
import type {
  DirectApprovalAnswer,
  DirectPreviewAnswer,
  EmptySlotChooserAnswer,
  QueueProposalAnswer,
  SlotActionsAnswer,
  TemplateApprovalAnswer,
  TemplatePreviewAnswer,
} from './build/proposalAnswers.ts';
import type {
  ClearQueueAnswer,
  DeleteTaskAnswer,
  ForceDeleteTaskAnswer,
  GoldMarkAnswer,
  OrderModeAnswer,
  ResumeTaskAnswer,
} from './build/queueAnswers.ts';
import type {
  StepOrderAnswer,
  TemplateCatalogAnswer,
  TemplateChangeAnswer,
  TemplateExportAnswer,
  TemplateListAnswer,
} from './build/templateAnswers.ts';
import type { ControlCommandResult } from './commandDispatcher.ts';
import type { ControlCommandName } from './controlCommands.ts';
import type { HeroModeAnswer, HeroOverview, HeroSettingsAnswer } from './hero/heroAnswers.ts';
import type { InactiveFinderAnswer, OpenTileAnswer } from './inactiveFinderCommands.ts';
import type { LiveStatusRefreshAnswer } from './liveStatusCommands.ts';
import type { MilitaryEditorData } from './militaryEditorData.ts';
import type { FarmSettingsDetails } from './settings/farmSettingsSection.ts';
import type { LongBreakDetails } from './settings/longBreakSettingsSection.ts';
import type { MarketSettingsDetails } from './settings/marketSettingsSection.ts';
import type { SettingsAnswer, SettingsRefusal } from './settings/settingsAnswer.ts';
import type { TelegramTokenAnswer, TestNotificationAnswer } from './settings/telegramCommands.ts';
import type { ImportAnswer, ImportChoiceAnswer, SettingsExportAnswer } from './settings/transferCommands.ts';
import type { VillageAnswer } from './settings/villageSettingsCommands.ts';
import type { StatusSnapshot } from './status/statusSnapshot.ts';
import type { VillageOverviewAnswer } from './villageOverviewCommands.ts';

/** The one thing through which the control page reaches the back end. Nobody can change it. */
export type CommandObject = {
  /**
   * Keeps the parameters and wraps the answer in a promise, because an operation is async even
   * when its target answers at once. The refusal for an unserved operation is not part of these
   * answer types, so the page has to allow for it separately.
   */
  readonly [Key in keyof CommandOperations]: (
    ...args: Parameters<CommandOperations[Key]>
  ) => Promise<ReturnType<CommandOperations[Key]>>;
} & {
  /** Answers the function that ends the subscription. */
  readonly [Key in keyof CommandEvents]: (callback: (event: CommandEvents[Key]) => void) => () => void;
};

/** What the page's subscriptions deliver. */
export type CommandEvents = {
  /**
   * The same entry type as in getLogHistory, so a page can append what arrives here to the list it
   * loaded.
   */
  onLog: LogEntry;
  /**
   * Carries a whole snapshot of the type getActivitySnapshot answers, so one reader can serve
   * both.
   */
  onActivity: ActivitySnapshot;
  onNewAttack: NewAttackEvent;
  /**
   * The payload is the status itself, as in getUpdateStatus, and not the UpdateAnswer that the
   * update operations give.
   */
  onUpdateStatus: UpdateStatus;
  onWorkspaceStateChanged: WorkspaceChange;
};

/** Writes the owner's change over what another device has changed meanwhile. */
type SaveOptions = { reapply?: boolean };
/** The patch is what the owner typed; the back end judges it. */
type Update<S> = (patch: object, options?: SaveOptions) => SettingsAnswer<{ settings: S }>;
/**
 * Takes no options, so a reset has no reapply; this fits the arity of 0 that the reset operations
 * are listed with.
 */
type Reset<S> = () => SettingsAnswer<{ settings: S }>;
/**
 * The page passes this as one record, so the task operations have an arity of 1 and need no mapper
 * in TARGET_RECORDS.
 */
type TaskOfVillage = { villageId: string; taskId: string };
/**
 * approvalRecord is unknown, so the code that receives it must narrow it before reading any field.
 */
type QueuedApproval = { villageId: string; approvalRecord: unknown; approvalEventId: string };
/**
 * Holds what the template and direct-build approvals have in common; each adds its own part, a
 * templateId or a request.
 */
type Approval = { villageId: string; reviewedProposalDigest: string; approvedAt: string };

/** What the page passes, and what it gets in the end. */
export type CommandOperations = {
  /**
   * Listed with an arity of 0, so anything a page hands over by accident, such as a click event,
   * never reaches the target.
   */
  startBot: () => StatusSnapshot;
  stopBot: () => StatusSnapshot;
  getBotStatus: () => StatusSnapshot;
  getLogHistory: () => LogEntry[];
  getActivitySnapshot: () => ActivitySnapshot;
  getActivityJournal: () => ActivityJournal;
  /**
   * Only the identity is promised; a page that needs another field of the projection needs this
   * type widened first.
   */
  getReleaseIdentity: () => Pick<ReleaseProjection, 'identity'>;
  /**
   * Both names can be null, so the page must be able to show a context without them. A missing
   * isPractice reads the same as false in a plain condition.
   */
  getWorkspaceContext: () => { workspaceName: string | null; worldHost: string | null; isPractice?: boolean };

  getSessionSetupState: () => SessionSetupState;
  selectGameWorld: (wuid: string) => SelectWorldResult;
  continueSessionEstablishment: () => StatusSnapshot;
  retrySessionEstablishment: () => StatusSnapshot;
  /**
   * The type knows success alone, so a target that cannot cancel has to reject rather than answer
   * a failure.
   */
  cancelSessionEstablishment: () => { success: true };

  /**
   * The names come from the keys of CONTROL_COMMANDS, so a command added there can be called here
   * without a change to this signature.
   */
  executeCommand: (
    name: ControlCommandName,
    options?: { villageId?: string; confirmed?: boolean },
  ) => ControlCommandResult<StatusSnapshot>;
  /**
   * There are two shapes: a change to the shared state, or a local stop marked by local: true that
   * carries the state of this device.
   */
  stopAllAutomation: () => SharedChange | { ok: true; local: true; state: LocalOperationalState };
  getWorkspaceSharedState: () => WorkspaceSharedState;
  /**
   * Answers in the same form as executeCommand, so the page can read both with one piece of code.
   */
  refreshVillageOverview: () => ControlCommandResult<StatusSnapshot>;
  refreshCapital: () => ControlCommandResult<StatusSnapshot>;

  /**
   * The details sit beside settings, not inside it. Update and Reset name only settings in their
   * answers, so their types do not promise the details after a save.
   */
  getFarmSettings: () => { success: true; settings: FarmSettings } & FarmSettingsDetails;
  /**
   * Needs its arity of 2: with 1, the options would be cut off and a reapply would arrive as an
   * ordinary save.
   */
  setFarmSettings: Update<FarmSettings>;
  resetFarmSettings: Reset<FarmSettings>;
  /**
   * Partial lets the page send just the filters it has set; the target gets them as { filters }.
   */
  getFarmInactiveFinder: (filters: Partial<InactiveFinderFilters>) => InactiveFinderAnswer;
  /**
   * Has no mapper, so the target takes x and y as two arguments in this order.
   */
  openFarmInactiveTile: (x: number, y: number) => OpenTileAnswer;
  enqueueFarmScout: (request: FarmScoutRequest) => ScoutAnswer;
  /**
   * The page passes the bare id and the target gets { id }, whereas enqueueFarmScout hands its
   * request on as it is.
   */
  cancelFarmScout: (id: string) => ScoutAnswer;
  getFarmScoutStatus: () => ScoutAnswer;
  getFarmScoutSettings: () => ScoutSettingsAnswer;
  /**
   * Not an Update: there is no reapply option, and the arity of 1 would drop a second argument.
   */
  setFarmScoutSettings: (settings: object) => SaveScoutSettingsAnswer;

  getNpcSettings: () => { success: true; settings: NpcSettings };
  setNpcSettings: Update<NpcSettings>;
  resetNpcSettings: Reset<NpcSettings>;
  getBuildGoldSettings: () => BuildGoldSettingsAnswer;
  /**
   * object says nothing about the fields, so the values still have to be checked behind this call.
   */
  setBuildGoldSettings: (values: object) => SaveBuildGoldAnswer;

  getLongBreakSettings: () => { success: true; settings: LongBreakSettings } & LongBreakDetails;
  setLongBreakSettings: Update<LongBreakSettings>;
  resetLongBreakSettings: Reset<LongBreakSettings>;
  getAppSettings: () => { success: true; settings: AppSettings };
  /**
   * Takes the bare value instead of a patch but answers the whole AppSettings, as
   * setCombineVillageVisits does.
   */
  setLanguage: (language: Language) => SettingsAnswer<{ settings: AppSettings }>;
  setCombineVillageVisits: (enabled: boolean) => SettingsAnswer<{ settings: AppSettings }>;
  getDebugCursorState: () => DebugCursorState;
  setDebugCursorEnabled: (enabled: boolean) => DebugCursorState | DebugCursorRefusal;

  getMarketSettings: () => { success: true; settings: MarketSettings } & MarketSettingsDetails;
  setMarketSettings: Update<MarketSettings>;
  resetMarketSettings: Reset<MarketSettings>;
  /**
   * The options may be left out although the arity is 1: an empty call passes no arguments, and
   * the target has to cope with undefined.
   */
  getMarketStatus: (options?: { limit?: number }) => { success: true; status: MarketStatus };
  updateVillageMilitarySettings: (villageId: string, patch: object) => VillageAnswer;
  getMilitaryEditorData: () => MilitaryEditorData;

  getHeroOverview: () => HeroOverview;
  saveHeroSettings: (values: object) => HeroSettingsAnswer;
  /**
   * mode is any string as far as the compiler knows, so an unknown mode has to be dealt with by
   * the target.
   */
  setHeroMode: (request: { mode: string; confirmation?: string }) => HeroModeAnswer;

  getAttackProtectionSettings: () => { success: true; settings: AttackProtectionSettings };
  setAttackProtectionSettings: Update<AttackProtectionSettings>;
  resetAttackProtectionSettings: Reset<AttackProtectionSettings>;
  sendTestTelegramNotification: () => TestNotificationAnswer;
  getTelegramBotTokenStatus: () => { success: true; status: TelegramBotTokenStatus };
  setTelegramBotToken: (token: string) => TelegramTokenAnswer;
  clearTelegramBotToken: () => TelegramTokenAnswer;

  /**
   * Derived from the service's own method, so a change to what it answers reaches the page's
   * contract without an edit here.
   */
  getBrowserProxySettings: () => ReturnType<BrowserProxyService['getSettings']>;
  saveBrowserProxySettings: (input: object) => ProxySaveResult | SettingsRefusal;
  /**
   * Awaited takes off the promise of check, since CommandObject adds its own; these signatures
   * give settled answers.
   */
  checkBrowserProxy: () => Awaited<ReturnType<BrowserProxyService['check']>>;
  exportSettings: () => SettingsExportAnswer;
  chooseSettingsImportFile: () => ImportChoiceAnswer;
  applySettingsImport: (token: string) => ImportAnswer;

  getBuildTemplateCatalog: () => TemplateCatalogAnswer;
  getBuildTemplates: () => TemplateListAnswer;
  /**
   * The caller must narrow the answer before use, unlike that of getBuildTemplates, which has a
   * type of its own.
   */
  listBuildTemplates: () => unknown;
  createBuildTemplate: (template: object) => TemplateChangeAnswer;
  /**
   * The page must supply the id of the copy; only the name may be left out.
   */
  duplicateBuildTemplate: (sourceTemplateId: string, options: { id: string; name?: string }) => TemplateChangeAnswer;
  deleteBuildTemplate: (templateId: string) => TemplateListAnswer;
  saveBuildTemplate: (templateId: string, template: object) => TemplateChangeAnswer;
  exportBuildTemplate: (templateId: string) => TemplateExportAnswer;
  /** The label goes behind a name that is taken. */
  importBuildTemplate: (nameLabel: string) => TemplateChangeAnswer;
  /**
   * Same parameter as importBuildTemplate, but this target receives { nameLabel } instead of the
   * string.
   */
  restoreDefaultBuildTemplate: (nameLabel: string) => TemplateChangeAnswer;
  /**
   * Uses the full arity of 3, the highest that OperationArity allows. There is no mapper, so the
   * target takes the steps, the id and the operation in this order.
   */
  reorderBuildTemplateSteps: (steps: readonly object[], stepId: string, operation: string) => StepOrderAnswer;
  /**
   * Two strings in a row: the compiler does not notice swapped ids, and the mapper would put each
   * under the wrong key.
   */
  previewBuildTemplateProposal: (templateId: string, villageId: string) => TemplatePreviewAnswer;
  approveBuildTemplateProposal: (approval: Approval & { templateId: string }) => TemplateApprovalAnswer;
  /**
   * Asks for the approval record and its event id, not for the template. Direct builds are queued
   * with the same input and answer types.
   */
  queueBuildTemplateProposal: (approved: QueuedApproval) => QueueProposalAnswer;

  getVillageOverview: () => VillageOverviewAnswer;
  /**
   * null is a valid argument and must be passed explicitly. ok: true is merged into the selection
   * itself, so the page reads its fields at the top level.
   */
  selectLiveStatusVillage: (
    villageId: string | null,
    options?: { userInitiated?: boolean },
  ) => VillageSelection & { ok: true };
  refreshLiveStatus: () => LiveStatusRefreshAnswer;
  getDataHubSnapshot: () => DataHubScreenSnapshot;

  getDirectBuildSlotActions: (villageId: string) => SlotActionsAnswer;
  getDirectBuildEmptySlotChooser: (villageId: string, slotId: number) => EmptySlotChooserAnswer;
  previewDirectBuildProposal: (asked: { villageId: string; request: DirectBuildRequest }) => DirectPreviewAnswer;
  approveDirectBuildProposal: (approval: Approval & { request: DirectBuildRequest }) => DirectApprovalAnswer;
  queueDirectBuildProposal: (approved: QueuedApproval) => QueueProposalAnswer;
  deleteBotBuildTask: (task: TaskOfVillage) => DeleteTaskAnswer;
  /**
   * Takes the same task as deleteBotBuildTask but has its own answer type, so the two results must
   * not be read as one.
   */
  forceDeleteBotBuildTask: (task: TaskOfVillage) => ForceDeleteTaskAnswer;
  resumeBotBuildTask: (task: TaskOfVillage) => ResumeTaskAnswer;
  setBotBuildQueueOrderMode: (order: { villageId: string; mode: string }) => OrderModeAnswer;
  /**
   * States the wanted value instead of flipping it, so a repeated call asks for the same outcome.
   */
  setBotBuildTaskFinishWithGold: (mark: TaskOfVillage & { finishWithGold: boolean }) => GoldMarkAnswer;
  clearBotBuildQueue: (queue: { villageId: string }) => ClearQueueAnswer;

  getDualOverview: () => DualOverviewAnswer;
  /**
   * The cursor cannot be left out: a caller without one passes null, and the target gets { cursor:
   * null }.
   */
  getDualAuditPage: (cursor: number | null) => DualAuditAnswer;
  revokeDualMember: (memberId: string) => DualAnswer;
  setDualSettingsPermission: (memberId: string, canEditSettings: boolean) => DualAnswer;
  setDualExecutorEligibility: (memberId: string, canBecomeExecutor: boolean) => DualAnswer;
  setDualSettingsPolicy: (allowAllDualsToEditSettings: boolean) => DualAnswer;
  /**
   * The second argument is required even when nobody is designated; null says so explicitly.
   */
  setDualControlMode: (controlMode: string, designatedControllerMemberId: string | null) => DualAnswer;
  takeDualControl: () => TakeControlAnswer;
  releaseDualControl: () => ReleaseControlAnswer;
  forceReleaseDualControl: () => ForceReleaseAnswer;
  forceTransferDualControl: (targetDeviceId: string) => ForceTransferAnswer;
  leaveDualWorkspace: () => LeaveAnswer;
  disableDualSharedAccess: () => DisableSharedAccessAnswer;
  getDualSharedSettings: () => SharedSettingsOverviewAnswer;
  /**
   * A plain number here becomes a record for the target: 7 arrives as { expectedRevision: 7 }.
   */
  publishDualSharedSettings: (expectedRevision: number) => PublishSettingsAnswer;
  applyDualSharedSettings: (expectedRevision: number) => ApplySettingsAnswer;

  getWebAccess: () => WebOverviewAnswer;
  /**
   * Both arguments are strings, so only their order tells them apart when the record is built.
   */
  setWebAccessCredential: (username: string, password: string) => WebSignOutAnswer;
  disableWebAccessCredential: () => WebChangeAnswer;
  /**
   * Both switches travel in each call, so a page that changes one must send the current value of
   * the other as well.
   */
  setWebAccessSwitches: (viewEnabled: boolean, controlEnabled: boolean) => WebChangeAnswer;
  getWebAccessApprovals: () => WebApprovalsAnswer;
  reviewWebAccessApproval: (sessionId: string) => WebReviewAnswer;
  getWebAccessSessions: () => WebSessionsAnswer;
  revokeWebAccessSessions: () => WebSignOutAnswer;
  getWebAccessMembers: () => WebMembersAnswer;
  /**
   * grants is unknown and the mapper passes it on as it came, so the target has to check its
   * shape.
   */
  setWebAccessMember: (memberId: string, enabled: boolean, grants: unknown) => WebMemberChangeAnswer;
  getWebAccessMemberSessions: (memberId: string) => WebMemberSessionsAnswer;
  revokeWebAccessMemberSessions: (memberId: string) => WebMemberSignOutAnswer;
  getWebTotpStatus: () => TotpAnswer;
  beginWebTotp: () => TotpEnrolmentAnswer;
  /**
   * Answers recovery codes in the same type as regenerateWebRecoveryCodes, so the page can show
   * both alike.
   */
  confirmWebTotp: (code: string) => RecoveryCodesAnswer;
  disableWebTotp: () => TotpDisableAnswer;
  regenerateWebRecoveryCodes: () => RecoveryCodesAnswer;
  resetWebMemberTotp: (memberId: string) => WebMemberTotpResetAnswer;
  getWebRelayStatus: () => WebRelayStatus;

  /**
   * Gives the bare status, while the three operations below give an UpdateAnswer.
   */
  getUpdateStatus: () => UpdateStatus;
  checkForUpdates: () => UpdateAnswer;
  downloadUpdate: () => UpdateAnswer;
  installUpdate: () => UpdateAnswer;
};
