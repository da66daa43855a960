import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { buildPageBridge } from '../page/build.mjs';
import { findFirefox } from '../world/phone/findFirefox.mjs';
import { PHONE_WORLD_DOMAIN, type Phone, startPhone } from '../world/phone/phone.ts';
import { createPracticeWorld, type PracticeWorld, type PracticeWorldOptions } from '../world/world.ts';

export type PhoneInWorld = {
  phone: Phone;
  world: PracticeWorld;
  /** A folder that goes when the phone does. */
  scratch: string;
  [Symbol.asyncDispose](): Promise<void>;
};

/** Whether the Android roads are left out: for want of a Firefox, and never under CI. */
export function skipsAndroidRoads(): boolean {
  if (findFirefox() || process.env.CI) return false;
  process.stderr.write('No Firefox found: the Android roads are SKIPPED.\n');
  return true;
}

/** A phone with the bridge built from the sources, and a practice world of its own. */
export async function openPhone(options: PracticeWorldOptions = {}): Promise<PhoneInWorld> {
  const firefox = findFirefox();
  if (!firefox) throw new Error('No Firefox found. Install it, or name it in TALOVEN_FIREFOX.');
  const scratch = mkdtempSync(join(tmpdir(), 'taloven-android-'));
  const bridgeFolder = join(scratch, 'page');
  await buildPageBridge(bridgeFolder);
  const world = createPracticeWorld({ ...options, domain: PHONE_WORLD_DOMAIN });
  const phone = await startPhone({ world, firefox, bridgeFolder });
  return {
    phone,
    world,
    scratch,
    async [Symbol.asyncDispose]() {
      await phone[Symbol.asyncDispose]();
      rmSync(scratch, { recursive: true, force: true });
    },
  };
}
