import { randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createSecureStorage } from '../../desktop/secureStorage.ts';
import {
  type ControlPlane,
  type ControlPlaneOptions,
  startControlPlane,
} from '../../world/controlPlane/controlPlane.ts';
import type { Device } from '../../world/controlPlane/model.ts';
import { type Bot, type BotSetting, loadBot } from './rig.ts';
import { createStage, type StageSetting } from './stage.ts';

/** One world, one date and one control plane, for all the devices that share the account. */
export async function openWorkspace(options: Omit<ControlPlaneOptions, 'time'> = {}, setting: StageSetting = {}) {
  const stage = createStage(setting);
  const time = { ...stage.clock.join(() => false), now: stage.clock.now };
  const plane = await startControlPlane({ time, worldHost: new URL(stage.world.worldUrl).hostname, ...options });

  return {
    plane,
    stage,
    /** The whole program on a device that has joined; it is still stopped. */
    load: (device: Device, { files, ...more }: BotSetting = {}): Promise<Bot> =>
      loadBot({
        beside: { stage },
        manifest: plane.manifest,
        files: { ...filesOfMember(plane, device), ...files },
        fetch: fetchAtOnce,
        countHeldRequests: () => plane.countHeldRequests(device),
        ...more,
      }),
    [Symbol.dispose]() {
      plane[Symbol.dispose]();
      time.leave();
    },
  };
}

/** The data folder of a device that has joined: its credential, sealed under a fresh key of the desktop's kind. */
export function filesOfMember(plane: ControlPlane, device: Device): Record<string, unknown> {
  const folder = mkdtempSync(join(tmpdir(), 'rig-key-'));
  const keyFile = join(folder, 'key');
  const key = randomBytes(16).toString('hex');
  writeFileSync(keyFile, key);
  const files = plane.filesOf(device, createSecureStorage(() => keyFile).encrypt);
  rmSync(folder, { recursive: true });
  return { ...files, 'state/secure-storage.key': key };
}

/** Time stands only while a request is out: an answer of a known length is whole before it moves again. */
const fetchAtOnce: typeof fetch = async (request, options) => {
  if (!String(request).startsWith('http://127.0.0.1:')) throw new TypeError('fetch failed');
  const response = await fetch(request, options);
  if (!response.body || !response.headers.has('content-length')) return response;
  return new Response(await response.arrayBuffer(), response);
};
