/*
 * Carries requests from browsers to the device that plays, and its answers back, all in memory. A
 * carried request is put into `waiting` and wakes the current poll; a poll or a delivery takes out
 * everything that waits. The answer finds its way back by the id given to the request, which
 * outlives the handing over until the hold ends.
 */
import { randomBytes } from 'node:crypto';
import type { Core } from '../core.ts';
import type { Device } from '../model.ts';
import { type Body, type Call, forMembers, isBody, type Methods, refuse } from '../routes.ts';
import type { Web } from '../web.ts';

export type Relay = ReturnType<typeof serveRelay>;

const RELAY = '/workspace/web-relay';
const POLL_HOLD_MS = 20_000;
const REQUEST_HOLD_MS = 25_000;
/** A browser watches for so long after it last asked for anything. */
const VIEWER_MS = 60_000;

/** Between browsers and the device that plays. It judges no request, so that the device's own judgement shows. */
export function serveRelay({ clock, controller }: Core, web: Web) {
  const waiting = new Set<Body>();
  const answerers = new Map<unknown, (result: Body) => void>();
  /** All that devices have sent for the browsers to see. */
  const events: Body[] = [];
  let poller: { wake(): void } | null = null;

  const methods: Methods = {
    getWebRelayPolicy: forMembers(`GET ${RELAY}/policy`, () => ({
      serverNow: clock.say(clock.now()),
      policy: web.policy(),
    })),
    pollWebRelay: forMembers(`POST ${RELAY}/poll`, async ({ device, hold }) => {
      admit(device);
      // Wakes the older poll, which resumes only after `poller` has been replaced below and so
      // finds itself superseded.
      poller?.wake();
      const own = { wake() {} };
      poller = own;
      const woken = new Promise<void>((wake) => Object.assign(own, { wake }));
      const isThere = waiting.size > 0 || (await hold(POLL_HOLD_MS, woken));
      // Must come before handOver, which empties `waiting`: requests given to an abandoned poll
      // would be lost.
      if (!isThere || poller !== own) return { superseded: true };
      // Up to 20 seconds may have passed, in which control or the switch can have changed.
      admit(device);
      return handOver();
    }),
    deliverWebRelay: forMembers(`POST ${RELAY}/deliver`, ({ device, body }) => {
      admit(device);
      for (const { id, ...result } of bodiesIn(body.results)) answerers.get(id)?.(result);
      events.push(...bodiesIn(body.events));
      return handOver();
    }),
  };

  return {
    methods,
    events,
    /** Keeps a browser waiting until the device has answered its request. */
    async carry(request: Body, hold: Call['hold']): Promise<Body> {
      const sent = { ...request, id: randomBytes(16).toString('base64url') };
      let result: Body = { ok: false, code: 'web-relay-timeout' };
      const answered = new Promise<Body>((resolve) => answerers.set(sent.id, resolve));
      waiting.add(sent);
      poller?.wake();
      await hold(
        REQUEST_HOLD_MS,
        answered.then((answer) => (result = answer)),
      );
      waiting.delete(sent);
      answerers.delete(sent.id);
      return result;
    },
  };

  function admit(device: Device): void {
    const holder = controller.live()?.device;
    if (!web.switches.viewEnabled) refuse(403, 'web-view-disabled');
    // While a device holds control only that one is admitted; while none does, any device of the
    // owner is.
    if (holder ? holder !== device : device.member.role !== 'OWNER') refuse(409, 'web-relay-not-executor');
  }

  function handOver(): Body {
    const requests = [...waiting];
    waiting.clear();
    // A browser seen 59,999 ms ago still counts, one seen 60,000 ms ago does not.
    const viewers = web.live('approved').filter(({ lastSeenAt }) => lastSeenAt && clock.now() - lastSeenAt < VIEWER_MS);
    return { requests, viewers: viewers.length };
  }
}

const bodiesIn = (list: unknown): Body[] => (Array.isArray(list) ? list.filter(isBody) : []);
