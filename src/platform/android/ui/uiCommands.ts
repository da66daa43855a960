/*
 * Connects the page to the methods that serve it. A ui-call message has its id checked, runs
 * through executeUiCommand and is answered under the same id; log lines, activity changes and new
 * attacks travel the other way as events without an id. Both directions share one quiet send. The
 * returned execute runs the same checks without the transport.
 */
import { COMMAND_OPERATIONS } from '../../../control/commandObject.ts';
import { activityFeed } from '../../../core/activityFeed.ts';
import { onNewAttackEvent } from '../../../core/newAttackEvents.ts';
import { logStore } from '../../../logging/logStore.ts';
import { quietly } from '../../../utils/quietly.ts';
import type { JsonRecord } from '../../../utils/readers.ts';
import { refusal } from '../../../utils/results.ts';
import type { LineTransport } from '../transport/lineTransport.ts';
import { asRequestId } from '../transport/requestId.ts';
import { isServed, SERVED_OPERATIONS, UI_EVENT_CHANNEL } from './served.ts';
import { MODULE_OFF_CODE, UI_COMMAND_CODE, type UiContext, type UiResult } from './uiCall.ts';
import { UI_METHODS } from './uiMethods.ts';

export type UiCommands = Readonly<{
  execute(method: unknown, args: unknown): Promise<UiResult>;
  /** Ends the events. */
  close(): void;
}>;

const UI_BRIDGE_COMMAND = 'ui-call';

/** Serves the control page in the app's web view: its calls, and what it subscribes to. */
export function registerUiCommands(
  transport: Pick<LineTransport, 'send' | 'onCommand'>,
  context: UiContext,
): UiCommands {
  // A log line about a failed write would come straight back here.
  const send = quietly((message: JsonRecord) => transport.send({ type: 'ui', ...message }));
  // The channel is fixed when subscribing; the payload comes with each event.
  const forward = (channel: string) => (payload: unknown) => send({ kind: 'event', channel, payload });
  const execute = (method: unknown, args: unknown) => executeUiCommand(context, method, args);

  transport.onCommand(UI_BRIDGE_COMMAND, async (call) => {
    const requestId = asRequestId(call.requestId);
    if (requestId === null) return;
    const result = await execute(call.method, call.args);
    // An operation that returns nothing is answered with null, so a successful reply has a defined
    // value.
    send({ kind: 'reply', requestId, ...result, ...(result.ok && { value: result.value ?? null }) });
  });
  // Each subscribing call returns the function that ends it, which close runs.
  const subscriptions = [
    logStore.onLogEntry(forward(UI_EVENT_CHANNEL.onLog)),
    activityFeed.onActivityChange(forward(UI_EVENT_CHANNEL.onActivity)),
    onNewAttackEvent(forward(UI_EVENT_CHANNEL.onNewAttack)),
  ];

  return Object.freeze({
    execute,
    close() {
      for (const leave of subscriptions) leave();
    },
  });
}

/** Every failure is only a code: an error's text may quote what the owner typed. */
async function executeUiCommand(context: UiContext, method: unknown, args: unknown): Promise<UiResult> {
  if (!isServed(method)) return refusal(UI_COMMAND_CODE.UNKNOWN);
  // COMMAND_OPERATIONS holds the largest number of arguments that an operation takes. Fewer are
  // let through, so the methods must cope with missing ones.
  if (!Array.isArray(args) || args.length > COMMAND_OPERATIONS[method]) return refusal(UI_COMMAND_CODE.INVALID);
  const module = SERVED_OPERATIONS[method];
  if (module && !context.workers.isAndroidWorkerAllowed(module)) return refusal(MODULE_OFF_CODE[module]);
  try {
    // The await matters: a promise returned without it would reject outside this try, and the
    // error itself would reach the caller.
    return await UI_METHODS[method]({ ...context, method, args });
  } catch {
    return refusal(UI_COMMAND_CODE.FAILED);
  }
}
