import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { onTestFinished } from 'vitest';
import type { ControlPlane } from '../../../world/controlPlane/controlPlane.ts';
import type { Device } from '../../../world/controlPlane/model.ts';
import { resolveControlPlaneDeployment } from '../controlPlane/deployment.ts';
import { createControlPlaneHttpClient } from '../controlPlane/httpClient.ts';
import type { CredentialCipher } from '../storage/sealedText.ts';
import { createDeviceAuthService, type DeviceAuthDeps } from './deviceAuthService.ts';

/**
 * XOR with the same byte undoes itself: 'c' is 0x63 and becomes 0xc6, and 0xc6 becomes 0x63 again.
 * One function therefore serves both directions.
 */
const flip = (bytes: Buffer) => Buffer.from(bytes.map((byte) => byte ^ 0xa5));

export const FLIPPING_CIPHER: CredentialCipher = {
  isAvailable: () => ({ ok: true, code: 'secure-storage-available' }),
  encrypt: (text) => flip(Buffer.from(text)),
  decrypt: (sealed) => flip(sealed).toString(),
};

export function makeFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'workspace-'));
  // Registers the clean-up with the running test, so this must be called from inside a test and
  // not at module level.
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return folder;
}

/** The real gateway of a device that has joined, over a folder that lasts as long as the test. */
export function joinPlane(
  plane: ControlPlane,
  device: Device,
  { fetchImpl = fetch, ...deps }: Partial<DeviceAuthDeps> & { fetchImpl?: typeof fetch } = {},
) {
  const folder = makeFolder();
  for (const [name, record] of Object.entries(plane.filesOf(device, FLIPPING_CIPHER.encrypt))) {
    // Reducing the name to its last part keeps the file directly inside the folder.
    writeFileSync(join(folder, basename(name)), JSON.stringify(record));
  }
  // The manifest is spread last, so a release channel of its own would win over 'dev'.
  const packageMetadata = { releaseChannel: 'dev', ...plane.manifest };
  const deviceAuth = createDeviceAuthService({
    folder: () => folder,
    isPersistenceBlocked: () => false,
    cipher: FLIPPING_CIPHER,
    resolveDeployment: () => resolveControlPlaneDeployment({ env: {}, packaged: false, packageMetadata }),
    // `fetchImpl` was taken out of the overrides above and takes effect here. The remaining
    // overrides are spread last and replace the defaults, this factory included.
    createControlPlaneClient: ({ baseUrl }) => createControlPlaneHttpClient({ baseUrl, fetchImpl }),
    ...deps,
  });
  return { deviceAuth, folder };
}
