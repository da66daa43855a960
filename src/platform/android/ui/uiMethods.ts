/*
 * Holds one method for each served name, built mostly by three wrappers. composed finds the
 * command object's operation of the same name and lets a small function choose its arguments;
 * farmScoutCall adds a failure code of its own; lifecycle changes the run through the runtime and
 * then reports the status. What these inner functions return, refusals included, becomes the value
 * of a successful result. An error that isn't caught here is left to executeUiCommand, which turns
 * it into a code.
 */
import { activityFeed } from '../../../core/activityFeed.ts';
import { logStore } from '../../../logging/logStore.ts';
import { asRecord, asText, isRecord } from '../../../utils/readers.ts';
import { refusal } from '../../../utils/results.ts';
import { ANDROID_COMPOSITION_CODE } from '../runtime/gameplayGrant.ts';
import { executeSubsetCommand } from './commandSubsets.ts';
import type { UiMethodName } from './served.ts';
import {
  answer,
  UI_COMMAND_CODE as CODE,
  gameplayRefusalCode,
  type UiCall,
  type UiMethod,
  type UiResult,
} from './uiCall.ts';

/** Calls the command object's operation of the same name. */
type Operation = (...args: unknown[]) => Promise<unknown>;
type Serve = (operation: Operation, call: UiCall) => unknown;

const plain = composed((operation) => operation());
/**
 * Anything but text reaches the operation as null: { token: 1 } is passed on as null.
 */
const withText = composed((operation, { args }) => operation(asText(args[0])));

/**
 * Only reapply is taken from the options, and only the boolean true sets it. A patch that isn't a
 * record, such as an empty list, is answered without calling the operation.
 */
const settingsPatch = composed((operation, { args: [patch, options] }) =>
  isRecord(patch)
    ? operation(patch, { reapply: asRecord(options)?.reapply === true })
    : { success: false, error: CODE.INVALID, reason: CODE.INVALID },
);

/** The run begins and ends only through the runtime, never through the command object's own start. */
export const UI_METHODS: Readonly<Record<UiMethodName, UiMethod>> = {
  startBot: lifecycle(({ runtime }) => runtime.start()),
  stopBot: lifecycle(({ runtime }) => runtime.stop()),
  getBotStatus: plain,
  // These three read their stores directly, so they answer even before there is a composition.
  getLogHistory: () => answer(logStore.getLogHistory()),
  getActivitySnapshot: () => answer(activityFeed.getActivitySnapshot()),
  getActivityJournal: () => answer(activityFeed.getActivityJournal()),
  getWorkspaceSharedState: readWorkspaceSharedState,

  getAttackProtectionSettings: plain,
  setAttackProtectionSettings: settingsPatch,
  resetAttackProtectionSettings: plain,
  sendTestTelegramNotification: composed(async (send) => {
    const { success, reason } = asRecord(await send()) ?? {};
    // Picks out two fields, so that the rest of the result, such as a chat id, stays behind.
    return { success: success === true, reason: asText(reason) };
  }),
  getTelegramBotTokenStatus: plain,
  setTelegramBotToken: withText,
  clearTelegramBotToken: plain,
  getLongBreakSettings: plain,
  setLongBreakSettings: settingsPatch,
  resetLongBreakSettings: plain,
  getAppSettings: plain,
  setLanguage: withText,

  getSessionSetupState: plain,
  selectGameWorld: withText,
  continueSessionEstablishment: lifecycle(({ runtime }) =>
    runtime.isActive() ? refusal(CODE.SESSION_BUSY) : runtime.start(),
  ),
  retrySessionEstablishment: lifecycle((call) => {
    // Must come before the question is forgotten: a refused retry may not touch what the active
    // run is asking.
    if (call.runtime.isActive()) return refusal(CODE.SESSION_BUSY);
    forgetWorldQuestion(call);
    return call.runtime.start();
  }),
  cancelSessionEstablishment: lifecycle(async (call) => {
    // No check for an active run here, since cancelling is also how such a run is ended.
    forgetWorldQuestion(call);
    await call.runtime.stop();
    return { success: true };
  }),
  executeCommand: executeSubsetCommand,

  getFarmSettings: plain,
  setFarmSettings: settingsPatch,
  resetFarmSettings: plain,
  getFarmInactiveFinder: composed(async (read, { args }) => {
    const found = asRecord(await read(asRecord(args[0]) ?? {}).catch(() => null));
    // Both parts must be there: { data: {} } alone is refused just like a read that failed.
    return isRecord(found?.data) && isRecord(found.view) ? found : refusal(CODE.FARM_INACTIVE_FAILED);
  }),
  enqueueFarmScout: farmScoutCall((enqueue, call) => {
    const obstacle = gameplayRefusalCode(call);
    // Copied field by field, so whatever else the page sent goes no further.
    const { targetVid, missions, count, sourceVillageId } = asRecord(call.args[0]) ?? {};
    return obstacle ? refusal(obstacle) : enqueue({ targetVid, missions, count, sourceVillageId });
  }),
  cancelFarmScout: farmScoutCall((cancel, { args }) => cancel(args[0])),
  getFarmScoutStatus: farmScoutCall((read) => read()),
  getFarmScoutSettings: farmScoutCall((read) => read()),
  setFarmScoutSettings: farmScoutCall((save, { args }) => save(asRecord(args[0]) ?? {})),

  getNpcSettings: plain,
  setNpcSettings: settingsPatch,
  resetNpcSettings: plain,

  getHeroOverview: plain,
  saveHeroSettings: composed((save, { args }) => save(asRecord(args[0]))),
  setHeroMode: composed((set, { args }) => set(asRecord(args[0]) ?? {})),
};

/**
 * Looks the composition up at each call, as there may be none yet. These wrappers must stay
 * function declarations: the constants above call them while the module loads, which works only
 * because they are hoisted.
 */
function composed(serve: Serve): UiMethod {
  return async (call) => {
    const commands = call.androidComposition.getComposition()?.commandObject;
    if (!commands) return refusal(CODE.NOT_READY);
    return answer(await serve((...args) => Reflect.apply(commands[call.method], undefined, args), call));
  };
}

function farmScoutCall(serve: Serve): UiMethod {
  // A rejected operation becomes a value with the scout's own code instead of
  // android-ui-command-failed. A missing composition is still refused by composed, outside this
  // catch.
  return composed((operation, call) =>
    Promise.resolve(serve(operation, call)).catch(() => refusal(CODE.FARM_SCOUT_FAILED)),
  );
}

function lifecycle(change: (call: UiCall) => unknown): UiMethod {
  return async (call) => {
    const outcome = await change(call);
    // Runs after the change has settled and before the answer, so the app hears of the new state
    // ahead of the reply.
    call.reportStatus();
    return answer(outcome);
  };
}

function forgetWorldQuestion({ androidComposition }: UiCall): void {
  // Without a composition there is no question to forget, and retry and cancel simply go on.
  androidComposition.getComposition()?.platformAccess.clearWorldSelectionRequired();
}

/**
 * Not built with composed because it answers with the composition's own codes, both when there is
 * none and when the read fails.
 */
async function readWorkspaceSharedState({ androidComposition }: UiCall): Promise<UiResult> {
  const commands = androidComposition.getComposition()?.commandObject;
  if (!commands) return refusal(ANDROID_COMPOSITION_CODE.NOT_CONFIGURED);
  return commands.getWorkspaceSharedState().then(answer, () => refusal('android-composition-command-failed'));
}
