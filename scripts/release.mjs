/** Stamps, packs and signs a release: `npm run release -- --version 0.2.0 --feed URL --key FILE --key-id ID`. */
import { createPrivateKey, createPublicKey } from 'node:crypto';
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { build } from './build.mjs';
import { installPackages, say } from './setup.mjs';

/**
 * Without a fallback the spread adds nothing, so the option has no default and stays undefined
 * when it isn't given. The check for needed options counts on that.
 */
const text = (fallback) => ({ type: 'string', ...(fallback && { default: fallback }) });
const { values } = parseArgs({
  options: {
    version: text(),
    feed: text(),
    key: text(),
    'key-id': text(),
    channel: text('stable'),
    out: text('release'),
  },
});
const { version, feed: feedUrl, key, 'key-id': keyId, channel, out } = values;
// An empty text counts as missing too.
if (!version || !feedUrl || !key || !keyId)
  refuse('--version, --feed, --key and --key-id are needed; --channel and --out may be given');

installPackages();
await build();
/**
 * Imported only here, because these modules lie in dist/ and the build above has just put them
 * there. A static import would be resolved before it ran.
 */
const { packRelease, publishRelease } = await import('../dist/desktop/releaseFile.js');
const { resolveBuildMetadata } = await import('../dist/src/application/release/buildMetadata.js');
const { portableStageIdForVersion } = await import('../dist/src/modules/updater/plan/stagingRecord.js');
const { resolveUpdateConfiguration } = await import('../dist/src/modules/updater/plan/updateConfiguration.js');
const { parseSemanticVersion } = await import('../dist/src/utils/semanticVersion.js');

const privateKey = createPrivateKey(readFileSync(key));
/**
 * The public half is derived from the signing key itself, so the key that the release trusts and
 * the one that signs its feed are a pair.
 */
const trustedUpdateKeys = [
  { keyId, publicKeyPem: createPublicKey(privateKey).export({ type: 'spki', format: 'pem' }) },
];
/**
 * One description serves the check, the packing and the feed, so the three can't disagree about
 * channel or platform.
 */
const target = { channel, platform: 'win32', arch: 'x64', distribution: 'portable' };
const update = { feedUrl, trustedUpdateKeys, macCodeSigning: 'ad-hoc', distribution: target.distribution };
const packageMetadata = { releaseChannel: channel, taloven: { update } };
/**
 * Asks the updater's own code, before anything is written, whether it would accept this version
 * and configuration. A complaint about the version comes first; without one, the configuration's
 * code decides.
 */
const problem =
  parseSemanticVersion(version).reason ??
  resolveUpdateConfiguration({ ...target, packaged: true, packageMetadata }).code;
if (problem) refuse(`this release could never update itself: ${problem}`);
// A download is staged in a folder that is named after its version.
if (!portableStageIdForVersion(version, '0'.repeat(12)))
  refuse('no build could update itself to this release: its version has a build part, or is too long');

const path = join(out, `Taloven-${version}.exe`);
/**
 * Falls back to the version where the metadata has no id.
 */
const buildId = resolveBuildMetadata(null, 'development').id ?? version;
mkdirSync(out, { recursive: true });
// Must come before publishRelease, which is given the path of the packed file.
packRelease(path, { ...target, version, buildId, feedUrl, trustedUpdateKeys });
say(
  `${path}; its feed lies in ${await publishRelease(join(out, 'feed'), path, { ...target, version }, { keyId, privateKey })}`,
);

/**
 * Ends the process, so the code after a call may count on the condition that was checked.
 */
function refuse(why) {
  say(why);
  process.exit(1);
}
