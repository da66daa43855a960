/*
 * Writes one line with version, channel and runtime, and puts the build in its tooltip. The
 * identity is fetched once and kept, while the line is drawn again with each status draw, so it
 * follows a change of language.
 */
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import { setText, setTitle } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import { fieldsOf, filledText } from '../../parts/fields.ts';
import { letGo } from '../../parts/letGo.ts';
import type { Page } from '../page.ts';

type ReleaseIdentity = { version?: unknown; build?: unknown; channel?: unknown; runtime?: unknown };

const CHANNEL_KEYS = {
  dev: 'release.channel.dev',
  beta: 'release.channel.beta',
  stable: 'release.channel.stable',
} as const;

const RUNTIME_KEYS = {
  development: 'release.runtime.development',
  packaged: 'release.runtime.packaged',
} as const;

/** Which release is running; what the back end doesn't say is shown as unknown. */
export function startReleaseLine({ status, commands: { getReleaseIdentity } }: Page): void {
  const line = byId('releaseIdentityLine');
  // Empty until the answer comes, so the first draws show all three parts as unknown.
  let identity: ReleaseIdentity = {};

  const draw = () => {
    setText(line, formatReleaseIdentityLine(identity));
    setTitle(line, filledText(identity.build) ?? '');
  };
  status.onDraw('release line', draw);
  letGo(
    getReleaseIdentity().then((answer) => {
      // Both levels are read as loose fields, and each value is checked only when it is formatted.
      identity = fieldsOf(fieldsOf(answer).identity);
      draw();
    }),
  );
}

/**
 * For example, version '1.2.0' with channel 'beta' and no runtime gives 'v1.2.0', the word for
 * beta and the word for unknown, joined by dots.
 */
function formatReleaseIdentityLine({ version, channel, runtime }: ReleaseIdentity): string {
  const known = filledText(version);
  return [
    known ? `v${known}` : translate('release.unknown'),
    translate(keyOf(CHANNEL_KEYS, channel)),
    translate(keyOf(RUNTIME_KEYS, runtime)),
  ].join(' · ');
}

function keyOf(keys: Readonly<Record<string, TextKey>>, code: unknown): TextKey {
  // Asks for own keys only: a code such as 'toString' would otherwise find an inherited function
  // instead of a text key.
  return (typeof code === 'string' && Object.hasOwn(keys, code) && keys[code]) || 'release.unknown';
}
