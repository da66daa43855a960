/*
 * Runs the relay client against a simulated control plane whose clock moves only by pass(). setUp
 * joins an owner's device, opens web access and lets one browser knock; each test then starts the
 * relay, moves time and compares calls, state or console lines. The tests lean on exact times, so
 * a changed value in WEB_RELAY_CLIENT_TIMING shows up here.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openPlaneInTime } from '../../../../modules/workspace/planeInTime.fixture.ts';
import { createListeners } from '../../../../utils/listeners.ts';
import { openWebAccess } from '../webAccess.fixture.ts';
import { observeWebAccessOperations } from '../webAccessOperations.ts';
import type { ExecutorStanding } from './gate.ts';
import type { RelayDispatcher } from './terms.ts';
import { createWebRelayTransport } from './transport.ts';
import { createWebRelayClient } from './webRelayClient.ts';

/**
 * Long enough for a poll that brings nothing to be answered: the back-off test sees the next poll
 * exactly 20 seconds after such a one.
 */
const HOLD_MS = 20_000;

async function setUp() {
  const { plane, join, pass } = await openPlaneInTime({ controlMode: 'SHARED' });
  const { deviceAuth } = join(plane.owner);
  const owner = openWebAccess(plane, plane.owner, deviceAuth);
  // One mutable object, handed out anew on each look, so a test changes the device's standing by
  // assigning to a field.
  const standing: { -readonly [Field in keyof ExecutorStanding]: ExecutorStanding[Field] } = {
    role: 'OWNER',
    holding: false,
    coordinationRequired: false,
  };
  // Its isEmpty() tells a test whether the relay is subscribed at the moment.
  const logLines = createListeners<[unknown]>();
  const dispatch = vi.fn<RelayDispatcher['dispatch']>(async ({ channel }) => ({ ok: true, value: channel }));
  const dispatchWrite = vi.fn<RelayDispatcher['dispatchWrite']>(async () => ({ ok: true, value: null }));
  const transport = createWebRelayTransport(deviceAuth);
  const relay = createWebRelayClient({
    transport,
    operations: owner.operations,
    getExecutorState: () => standing,
    dispatcher: { dispatch, dispatchWrite },
    eventSources: [{ kind: 'bot:log', subscribe: logLines.add }],
    recheckSources: [],
    toEventPayload: (value) => ({ ok: true, value }),
  });
  // Keeps the relay's lines off the console and records them for the test that compares them.
  const said = vi.spyOn(console, 'log').mockImplementation(() => {});
  onTestFinished(() => {
    relay.stop();
    said.mockRestore();
  });
  await owner.open();
  const { browser, sessionId } = await owner.knock();
  // Deciding through the observed operations pokes the relay. Through the plain ones it would
  // learn of the approval only at its next recheck.
  const observed = observeWebAccessOperations(owner.operations, relay.poke);
  const approve = () => observed.decideApproval({ sessionId, decision: 'approve' });

  return {
    plane,
    pass,
    transport,
    relay,
    browser,
    approve,
    standing,
    logLines,
    dispatch,
    dispatchWrite,
    said,
    async serve() {
      // Approved before the start, so that the first policy read already counts a session. The
      // wait then lets the first poll come back, which is what turns the phase to polling.
      await approve();
      relay.start();
      await pass(HOLD_MS);
    },
    /** A browser's request must be answered without any time passing. */
    async atOnce<T>(request: Promise<T>): Promise<T> {
      let isAnswered = false;
      // A rejected request must end the loop below as well, hence finally and not then.
      const answer = request.finally(() => (isAnswered = true));
      // The clock stands still here, and nextTurn lets pending work go on between looks. A request
      // that needed time to pass would keep this loop turning until the test times out.
      while (!isAnswered) await pass(0).then(() => nextTurn());
      // Lets what the answer has set off at zero delay, such as the next poll, run before the test
      // looks.
      await pass(0);
      return answer;
    },
  };
}

test('it polls only for an approved browser, at once when there is one, and only while it drives the account', async () => {
  const { plane, pass, relay, approve, standing, said } = await setUp();
  relay.start();
  await pass(119_000);
  // The policy is read at 0 and at 60 seconds; 119 stops just short of a third read.
  expect([plane.calls('getWebRelayPolicy').length, plane.calls('pollWebRelay').length]).toEqual([2, 0]);

  await approve();
  await pass(0);
  expect(plane.calls('pollWebRelay')).toMatchObject([{ body: { capabilities: ['web-write-v1', 'web-member-v1'] } }]);
  await pass(HOLD_MS);
  expect(relay.relayStatus()).toEqual({ ok: true, serving: true, viewers: 0 });

  // The poll already out is left to end; only the turn after it sees the new standing.
  standing.coordinationRequired = true;
  await pass(HOLD_MS);
  const asked = plane.ledger.length;
  await pass(600_000);
  // The device's own standing is judged before the policy, so while it refuses, the rechecks cost
  // no call at all.
  expect(plane.ledger).toHaveLength(asked);
  standing.holding = true;
  // Five seconds cover the recheck of the local gate, and the rest lets the new poll come back.
  await pass(5_000 + HOLD_MS);
  // Four lines for many turns: a reason is logged when it differs from the last one logged, not at
  // each recheck.
  expect(said.mock.calls.flat()).toEqual([
    '🌐 WEB RELAY | Not serving the web panel (web-relay-no-sessions).',
    '🌐 WEB RELAY | Serving the web panel.',
    '🌐 WEB RELAY | Not serving the web panel (web-relay-not-executor).',
    '🌐 WEB RELAY | Serving the web panel.',
  ]);
});

test('failures in a row are tried ever more seldom, and a success begins anew', async () => {
  const { plane, pass, relay, approve } = await setUp();
  await approve();
  plane.fault('down', { method: 'pollWebRelay', times: 6 });
  relay.start();
  await pass(80_000);
  // Six polls fail, at 0, 1, 3, 8, 18 and 48 seconds. The seventh left at 78 and is still
  // unanswered at 80, so the phase is the one from before it.
  expect(relay.getState()).toMatchObject({ phase: 'backoff', code: 'NETWORK_ERROR' });
  plane.fault('broken', { method: 'pollWebRelay', times: 1 });
  await pass(HOLD_MS);
  const times = plane.calls('pollWebRelay').map(({ at }) => at);
  // The seventh poll succeeds after its 20 seconds and resets the count, so the broken eighth is
  // followed after 1 second and not after 30.
  expect(times.slice(1).map((at, index) => (at - Number(times[index])) / 1_000)).toEqual([1, 2, 5, 10, 30, 30, 20, 1]);
});

test('a poll that gives way to another one of this device is not repeated at once', async () => {
  const { pass, transport, relay, serve } = await setUp();
  await serve();
  const other = transport.poll();
  // Less than the first back-off of one second, so the relay has not polled again yet and the
  // other poll is still the one in place.
  await pass(500);
  expect(relay.getState()).toMatchObject({ phase: 'backoff', code: 'web-relay-superseded' });
  await pass(1_000 + HOLD_MS);
  expect(await other).toMatchObject({ body: { superseded: true } });
  expect(relay.getState().phase).toBe('polling');
});

test('a request is judged by a policy as new as its stamp, or by none', async () => {
  const { plane, serve, browser, atOnce, dispatch, dispatchWrite } = await setUp();
  await serve();
  expect(await atOnce(browser.read('echo'))).toEqual({ ok: true, value: 'echo' });
  await atOnce(browser.write('toggle'));
  // The read and the write are both judged by the policy fetched before the first poll.
  expect(plane.calls('getWebRelayPolicy')).toHaveLength(1);

  plane.web.switches.controlEnabled = false;
  // The cached policy is far from a minute old, and nothing has marked it stale. It is the newer
  // stamp on this request that forces a fetch and brings in the changed switch.
  await atOnce(browser.write('toggle'));
  expect(dispatchWrite.mock.calls.map(([{ controlEnabled }]) => controlEnabled)).toEqual([true, false]);

  plane.addDual('Dana');
  plane.fault('down', { method: 'getWebRelayPolicy' });
  dispatch.mockRejectedValueOnce(new Error('with a secret in it'));
  // The browser learns a fixed code, never the text of the error thrown.
  expect(await atOnce(browser.read('echo'))).toEqual({ ok: false, code: 'web-relay-handler-failed' });
  // With the fetch down, the request still reaches the dispatcher, but with null in place of the
  // outdated policy.
  expect(dispatch.mock.lastCall?.[0].policy).toBeNull();
});

test('a policy that was read before a change is not taken for fresh', async () => {
  const { plane, pass, relay, approve } = await setUp();
  plane.fault('slow', { method: 'getWebRelayPolicy', times: 1, ms: 2_000 });
  relay.start();
  await pass(1_000);
  // The first fetch is still out. Its answer, due a second later, is dropped and the policy
  // fetched again, so the poll follows at once and not after an idle minute.
  await approve();
  await pass(1_000);
  expect(plane.calls('pollWebRelay')).toHaveLength(1);
});

test('events are gathered only while a browser watches', async () => {
  const { plane, pass, relay, serve, browser, atOnce, logLines } = await setUp();
  await serve();
  expect(logLines.isEmpty()).toBe(true);
  await atOnce(browser.read('echo'));

  logLines.notify('one');
  // The 250 ms run from the first event and are not begun again by the second: 200 and 50 bring
  // both out in one batch.
  await pass(200);
  logLines.notify('two');
  expect(plane.relay.events).toEqual([]);
  await pass(50);
  expect(plane.relay.events.map(({ payload }) => payload)).toEqual(['one', 'two']);
  // Fifty events fill a batch, which leaves without waiting for the timer; with the two before,
  // that makes 52.
  for (let line = 0; line < 50; line++) logLines.notify(line);
  await pass(0);
  expect(plane.relay.events).toHaveLength(52);

  await pass(60_000);
  logLines.notify('unseen');
  // The viewer is gone but the subscription lingers for 30 seconds. An event heard meanwhile is
  // not queued.
  expect(relay.getState()).toMatchObject({ viewers: 0, subscribed: true, pendingEvents: 0 });
  await pass(30_000);
  expect(logLines.isEmpty()).toBe(true);
});

test('a lost delivery changes nothing; one refused for good ends serving at once', async () => {
  const { plane, pass, relay, serve, browser, atOnce, logLines } = await setUp();
  await serve();
  await atOnce(browser.read('echo'));
  plane.fault('down', { method: 'deliverWebRelay', times: 1 });
  logLines.notify('lost');
  await pass(1_000);
  // The event is given up and not sent again, and polling goes on undisturbed.
  expect(relay.getState()).toMatchObject({ phase: 'polling', pendingEvents: 0 });

  // Another member now holds control, so the next delivery is refused for a lasting reason.
  plane.controller.grant(plane.addDual('Dana'));
  logLines.notify('refused');
  await pass(250);
  const idle = { phase: 'idle', code: 'web-relay-not-executor', subscribed: false };
  expect(relay.getState()).toMatchObject(idle);
  plane.controller.release();
  await pass(HOLD_MS);
  // Getting control back does not wake the relay by itself: nothing pokes it here, and its fixed
  // recheck is not due yet.
  expect(relay.getState()).toMatchObject(idle);

  relay.stop();
  const asked = plane.ledger.length;
  await pass(600_000);
  expect(plane.ledger).toHaveLength(asked);
});

test('one that is started again waits for no delivery of the run before', async () => {
  const { plane, pass, relay, serve, browser, atOnce, logLines } = await setUp();
  await serve();
  await atOnce(browser.read('echo'));
  plane.fault('slow', { method: 'deliverWebRelay', times: 1, ms: 10_000 });
  logLines.notify('slow');
  await pass(250);

  // The delivery still has most of its ten seconds to go. Unless stop() let go of it, the result
  // of the next read would have to queue behind it.
  relay.stop();
  relay.start();
  await pass(0);
  expect(await atOnce(browser.read('echo'))).toEqual({ ok: true, value: 'echo' });
});
