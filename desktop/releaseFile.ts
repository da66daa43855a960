import { execFileSync } from 'node:child_process';
import type { KeyObject } from 'node:crypto';
import { copyFileSync, mkdirSync, mkdtempSync, rmSync, statSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, join } from 'node:path';
import { REPOSITORY_ROOT_DIR, readAppManifest } from '../src/modules/storage/appManifest.ts';
import { computeFileSha512Base64 } from '../src/modules/updater/engines/artifactFile.ts';
import { signUpdateManifestPayload } from '../src/modules/updater/plan/manifestEnvelope.ts';
import { toUpdateManifestPayload } from '../src/modules/updater/plan/manifestPayload.ts';
import type { TrustedUpdateKey } from '../src/modules/updater/plan/trustedKeys.ts';
import {
  feedFolderOf,
  UPDATE_MANIFEST_FILE_NAME,
  type UpdateTarget,
} from '../src/modules/updater/plan/updateConfiguration.ts';
import { nowIso } from '../src/utils/isoTime.ts';
import { asRecord, type JsonRecord } from '../src/utils/readers.ts';

/** What is stamped into a released file. */
export type Stamp = UpdateTarget & {
  version: string;
  buildId: string;
  feedUrl: string;
  trustedUpdateKeys: readonly TrustedUpdateKey[];
};

/** Unpacks what follows it into a folder for the time of the run, and hands an interrupt on. */
const HEADER = `#!/bin/sh
dir=$(mktemp -d) || exit 1
trap 'rm -rf "$dir"' EXIT
tail -n +9 "$0" | tar -xz -C "$dir" || exit 1
node "$dir/scripts/start.mjs" "$(realpath "$0")" "$@" &
trap "kill $!" INT TERM HUP
until wait $!; code=$?; ! kill -0 $! 2>/dev/null; do :; done
exit $code
`;

const ENTRY = `import { runPackaged } from '../dist/desktop/packaged.js';
const [launcherPath, ...args] = process.argv.slice(2);
const { platform, arch } = process;
process.exit(await runPackaged(args, { platform, arch, launcherPath, targetPath: launcherPath }));
`;

/** What the checkout says of the product, such as its control plane, goes into the release too. */
export function stampManifest(manifest: JsonRecord | null, stamp: Stamp): JsonRecord {
  const { version, buildId, channel: releaseChannel, feedUrl, trustedUpdateKeys, distribution } = stamp;
  const update = { feedUrl, trustedUpdateKeys, macCodeSigning: 'ad-hoc', distribution };
  return { ...manifest, version, buildId, releaseChannel, taloven: { ...asRecord(manifest?.taloven), update } };
}

/** Packs the built program into one file that runs wherever there are a shell, tar and Node. */
export function packRelease(path: string, stamp: Stamp, entry = ENTRY): void {
  const folder = mkdtempSync(join(tmpdir(), 'taloven-release-'));
  const place = (name: string) => {
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    return join(folder, name);
  };
  try {
    writeFileSync(place('package.json'), JSON.stringify(stampManifest(readAppManifest(), stamp), null, 2));
    writeFileSync(place('scripts/start.mjs'), entry);
    for (const name of ['dist', 'node_modules/playwright-core'])
      symlinkSync(join(REPOSITORY_ROOT_DIR, name), place(name));
    const archive = execFileSync('tar', ['-czh', '--exclude=./dist/bench', '-C', folder, '.'], { maxBuffer: 2 ** 31 });
    writeFileSync(path, Buffer.concat([Buffer.from(HEADER), archive]), { mode: 0o755 });
  } finally {
    rmSync(folder, { recursive: true });
  }
}

/** Lays a file and its signed manifest into a folder that is to be served as the feed; answers where they lie. */
export async function publishRelease(
  feedRoot: string,
  path: string,
  { version, channel, platform, arch, distribution }: UpdateTarget & { version: string },
  signer: { keyId: string; privateKey: KeyObject },
): Promise<string> {
  const target = { channel, platform, arch, distribution };
  const artifact = { fileName: basename(path), sha512: await computeFileSha512Base64(path), size: statSync(path).size };
  const payload = toUpdateManifestPayload({ ...target, version, releasedAt: nowIso(), artifact });
  const folder = join(feedRoot, feedFolderOf(target));
  mkdirSync(folder, { recursive: true });
  copyFileSync(path, join(folder, artifact.fileName));
  writeFileSync(
    join(folder, UPDATE_MANIFEST_FILE_NAME),
    JSON.stringify(signUpdateManifestPayload(payload, signer), null, 2),
  );
  return folder;
}
