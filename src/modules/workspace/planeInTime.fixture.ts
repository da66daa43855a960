/*
 * Runs a control plane for one test on a clock that moves only when told to. The plane and the
 * app's time source share one set of sleeps; `pass` waits until things are quiet, moves the date
 * to the earliest sleep, runs it and repeats up to the end of its span. Joined devices send their
 * requests through a counting fetch, which is how `pass` knows when it is quiet.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { onTestFinished, vi } from 'vitest';
import type { Time } from '../../../world/controlPlane/clock.ts';
import { type ControlPlaneOptions, startControlPlane } from '../../../world/controlPlane/controlPlane.ts';
import type { Device } from '../../../world/controlPlane/model.ts';
import { getTimeSource, setTimeSource } from '../../utils/timeSource.ts';
import { joinPlane } from './device.fixture.ts';

/** A control plane and its devices' gateways under a date that stands still but in `pass`, for one test. */
export async function openPlaneInTime(options: ControlPlaneOptions = {}) {
  const sleeps = new Map<NodeJS.Timeout, { at: number; run(): void }>();
  const time: Time = {
    now: () => Date.now(),
    setTimer(run, delayMs) {
      // The real timer does nothing: it is only the handle and the map's key, while `run` waits in
      // `sleeps` for `pass`.
      const timer = setTimeout(() => {}, 0);
      sleeps.set(timer, { at: Date.now() + delayMs, run });
      return timer;
    },
    clearTimer: (timer) => void sleeps.delete(timer),
  };
  const realTime = getTimeSource();
  const plane = await startControlPlane({ time, ...options });
  let requests = 0;

  vi.useFakeTimers({ toFake: ['Date'] });
  setTimeSource({ ...realTime, ...time });
  onTestFinished(() => {
    plane[Symbol.dispose]();
    setTimeSource(realTime);
    vi.useRealTimers();
  });

  return {
    plane,
    join: (device: Device) => joinPlane(plane, device, { fetchImpl }),
    /** Ends every sleep at its instant, and lets its requests be answered before the next. */
    async pass(ms: number): Promise<void> {
      for (const endsAt = Date.now() + ms; ; ) {
        await untilQuiet();
        const [timer, sleep] = [...sleeps].sort(([, a], [, b]) => a.at - b.at)[0] ?? [];
        // With sleeps due in 100 and 300 ms, `pass(200)` stops the date at 100, runs the first,
        // then ends at 200 and leaves the second waiting.
        vi.setSystemTime(Math.min(sleep?.at ?? endsAt, endsAt));
        if (!timer || !sleep || sleep.at > endsAt) return;
        sleeps.delete(timer);
        sleep.run();
      }
    },
  };

  async function untilQuiet(): Promise<void> {
    // Requests that the plane holds stay open meanwhile, so quiet is when as many are under way as
    // are held, not when there are none.
    const countHeld = () => plane.workspace.devices.reduce((sum, device) => sum + plane.countHeldRequests(device), 0);
    do await nextTurn();
    while (requests !== countHeld());
  }

  async function fetchImpl(...request: Parameters<typeof fetch>): Promise<Response> {
    requests += 1;
    try {
      const response = await fetch(...request);
      // Reading the whole body here keeps the request counted until its last byte is in.
      return response.body ? new Response(await response.arrayBuffer(), response) : response;
    } finally {
      requests -= 1;
    }
  }
}
