/*
 * Keeps one loop of long polls going between this device and the control plane. Each turn asks the
 * gate, polls, hands the requests to the dispatcher and schedules the next turn; results and
 * events leave by the delivery, whose answers may bring further requests. A refusal that lasts
 * makes the loop idle, any other makes it back off. Turns, pokes and deliveries overlap, so all of
 * them share phase, generation and isPollOut, and whatever follows an await must first check that
 * its turn is still current.
 */
import { createLogger } from '../../../../logging/logger.ts';
import { countOrZero } from '../../../../modules/controlPlane/answers/webAccess.ts';
import { readRelayRequests } from '../../../../modules/controlPlane/answers/webRelay.ts';
import type { GatewayAnswer, GatewayFailure } from '../../../../modules/workspace/deviceAuthContract.ts';
import { createAlarm } from '../../../../utils/alarm.ts';
import { letGo } from '../../../../utils/letGo.ts';
import type { WebRelayStatus } from '../terms.ts';
import type { WebAccessOperations } from '../webAccessOperations.ts';
import { createAudience } from './audience.ts';
import { createDelivery } from './delivery.ts';
import { type ExecutorStanding, refusalOfCall, refusalOfDevice, refusalOfPolicy, stalesThePolicy } from './gate.ts';
import { createPolicyCache } from './policyCache.ts';
import { serveRequest } from './serving.ts';
import {
  WEB_RELAY_CLIENT_CODE as CODE,
  type EventSource,
  WEB_RELAY_CLIENT_LIMITS as LIMITS,
  type RelayAnswer,
  type RelayDispatcher,
  type RelayPhase,
  type RelayRefusal,
  refuseRequest,
  WEB_RELAY_CLIENT_TIMING as TIMING,
} from './terms.ts';
import type { WebRelayTransport } from './transport.ts';

export type WebRelayClientDeps = {
  transport: WebRelayTransport;
  operations: Pick<WebAccessOperations, 'getRelayPolicy' | 'notifyMemberWebAction'>;
  getExecutorState(): ExecutorStanding;
  dispatcher: RelayDispatcher;
  eventSources: readonly EventSource[];
  /** Each tells when something that the gate reads may have changed. */
  recheckSources: readonly ((onChange: () => void) => () => void)[];
  toEventPayload(payload: unknown): RelayAnswer;
};

const log = createLogger('WEB RELAY', '🌐');

/** Serves the web panel for as long as this device drives the account and a browser is signed in. */
export function createWebRelayClient(deps: WebRelayClientDeps) {
  const { transport, operations, dispatcher } = deps;
  const loop = createAlarm();
  const policies = createPolicyCache(operations.getRelayPolicy);
  const delivery = createDelivery(transport, onDelivered);
  const audience = createAudience(deps.eventSources, (kind, payload) =>
    delivery.queueEvent(kind, deps.toEventPayload(payload)),
  );
  let phase: RelayPhase = 'stopped';
  let code: string | null = null;
  // Undefined until the first line is logged, as null already means serving and would swallow the
  // first such line.
  let loggedCode: string | null | undefined;
  let failures = 0;
  let rechecks: (() => void)[] = [];
  /** Raised by every turn of the loop and by whatever abandons one: an older turn's answers are ignored. */
  let generation = 0;
  // While a poll is out, a poke or recheck starts no second one, which could supersede it. The
  // turn after it sees the change.
  let isPollOut = false;

  const isRunning = () => phase !== 'stopped';
  // Backing off counts too: requests already taken are still worked on and their results sent.
  const isServing = () => phase === 'polling' || phase === 'backoff';

  return Object.freeze({
    start(): boolean {
      if (isRunning()) return false;
      phase = 'idle';
      failures = 0;
      // Only an idle loop is woken. One that backs off keeps its wait, and one that polls looks at
      // the gate on its next turn anyway.
      rechecks = deps.recheckSources.map((subscribe) => subscribe(() => phase === 'idle' && tickNow()));
      tickNow();
      return true;
    },
    stop(): void {
      // splice(0) empties the list as it hands it over, so a second stop() unsubscribes nothing
      // twice.
      for (const unsubscribe of rechecks.splice(0)) unsubscribe();
      loop.cancel();
      leaveOff('stopped', CODE.STOPPED);
      delivery.abandon();
    },
    /** For when web access has been changed. */
    poke(): boolean {
      policies.markStale();
      failures = 0;
      // Unlike a recheck, this also cuts a back-off short.
      if (isRunning()) tickNow();
      return isRunning();
    },
    getState: () => Object.freeze({ running: isRunning(), phase, code, ...audience.count(), ...delivery.count() }),
    relayStatus(): WebRelayStatus {
      // The audience keeps its count through a back-off, but here nobody is reported as watching
      // unless polls succeed.
      const serving = phase === 'polling';
      return Object.freeze({ ok: true, serving, viewers: serving ? audience.count().viewers : 0 });
    },
  });

  function tickNow(): void {
    if (!isPollOut) schedule(0);
  }

  function schedule(delayMs: number): void {
    generation += 1;
    const turn = generation;
    const isCurrent = () => turn === generation;
    // A turn that throws is treated as a passing failure, unless a newer turn has taken over,
    // whose schedule must not be disturbed.
    loop.set(delayMs, () => tick(isCurrent).catch(() => isCurrent() && backOff(CODE.TRANSPORT_FAILED)));
  }

  async function tick(isCurrent: () => boolean): Promise<void> {
    // The device is asked first, and only if it has no objection is the policy read, which may
    // cost a call.
    const refusal = refusalOfDevice(deps.getExecutorState()) ?? refusalOfPolicy(await policies.read());
    if (!isCurrent()) return;
    if (refusal) return heed(refusal);

    const startedAt = Date.now();
    const viewersBefore = audience.count().viewers;
    isPollOut = true;
    const answer = await transport.poll();
    // isPollOut is left alone here: whatever abandoned this turn has cleared it, and by now it may
    // stand for a newer poll.
    if (!isCurrent()) return;
    isPollOut = false;
    if (!answer.ok) return heedFailure(answer);

    const { requests, viewers, superseded } = answer.body ?? {};
    // Served even when the answer says superseded, since the requests in it have been handed to
    // this device.
    const served = serveAll(requests);
    if (superseded === true) return backOff(CODE.SUPERSEDED);
    phase = 'polling';
    code = null;
    failures = 0;
    note();
    audience.setViewers(countOrZero(viewers));
    const isNoNews = served === 0 && audience.count().viewers === viewersBefore;
    // An answer that came within a second and brought nothing new is followed by a pause of one
    // second, or the loop would spin. A poll held for 20 seconds, or one with a request in it, is
    // followed at once.
    schedule(isNoNews && Date.now() - startedAt < TIMING.quickPollFloorMs ? TIMING.quickPollFloorMs : 0);
  }

  function onDelivered(answer: GatewayAnswer): void {
    if (answer.ok) {
      if (phase === 'polling') audience.setViewers(countOrZero(answer.body?.viewers));
      // Idle, nobody would hear what came of them.
      if (isServing()) serveAll(answer.body?.requests);
    } else if (refusalOfCall(answer).recheckMs !== null) heedFailure(answer);
  }

  /** All at once; answers how many. */
  function serveAll(raw: unknown): number {
    const requests = readRelayRequests(raw, LIMITS.maxRequestsPerReply);
    for (const request of requests) {
      // Not awaited, so a slow request holds up neither the others nor the next poll. Results may
      // leave in another order and are told apart by id.
      const served = serveRequest(request, {
        dispatcher,
        policies,
        notifyMemberAction: operations.notifyMemberWebAction,
      });
      const answered = served.catch(() => refuseRequest('web-relay-handler-failed'));
      // Asked when the answer is there, not when the work began: a result that comes after serving
      // has ended is dropped.
      letGo(answered.then((answer) => isServing() && delivery.queueResult({ id: request.id, ...answer })));
    }
    return requests.length;
  }

  function heedFailure(failure: GatewayFailure): void {
    // Otherwise the next turn could be judged by the very policy that this failure has shown to be
    // outdated.
    if (stalesThePolicy(failure)) policies.markStale();
    heed(refusalOfCall(failure));
  }

  function heed({ code: reason, recheckMs }: RelayRefusal): void {
    if (recheckMs === null) backOff(reason);
    else goIdle(reason, recheckMs);
  }

  /** Viewers, subscriptions and the outbox stay. */
  function backOff(reason: string): void {
    phase = 'backoff';
    code = reason;
    isPollOut = false;
    // Failures 0 to 4 give 1, 2, 5, 10 and 30 seconds. The sixth in a row finds no entry and falls
    // back to the longest, 30.
    schedule(TIMING.backoffMs[failures] ?? Math.max(...TIMING.backoffMs));
    failures += 1;
  }

  function goIdle(reason: string, recheckMs: number): void {
    leaveOff('idle', reason);
    note();
    schedule(recheckMs);
  }

  function leaveOff(next: 'idle' | 'stopped', reason: string): void {
    phase = next;
    code = reason;
    failures = 0;
    // A refused delivery can bring us here with a poll still out. Its turn is abandoned below and
    // will not clear the flag, which would then block every later tickNow.
    isPollOut = false;
    // After stop() no schedule follows to raise it, and a late poll answer would otherwise set the
    // relay serving again.
    generation += 1;
    audience.dismiss();
    delivery.clear();
  }

  function note(): void {
    if (code === loggedCode) return;
    loggedCode = code;
    log.info(code === null ? 'Serving the web panel.' : `Not serving the web panel (${code}).`);
  }
}
