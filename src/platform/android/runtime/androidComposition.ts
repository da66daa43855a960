/*
 * Takes the secure key from the app, loads the bot and starts its background services, then keeps
 * the result for the callers that need it. `configure` handles the key first and composes second,
 * so a failed load doesn't lose a key that was accepted. The gameplay grant reads the composition
 * through the same getter that is exposed here, and therefore refuses until composing has
 * succeeded. `stop` ends the services but keeps both the composition and the key, and
 * `resumeServices` starts the services again for a later run.
 */
import type { HostServices } from '../../../composition/host.ts';
import type { CredentialCipher } from '../../../modules/storage/sealedText.ts';
import { createSafeStorageCredentialCipher } from '../../../modules/workspace/secureCredentialCipher.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import { singleFlight } from '../../../utils/singleFlight.ts';
import { log } from '../log.ts';
import { createAndroidSafeStorage } from '../secrets/safeStorage.ts';
import { parseSecureKeyHandover } from '../secrets/secureKeyHandover.ts';
import { ANDROID_COMPOSITION_CODE, createGameplayGrant, type GameplayGrant } from './gameplayGrant.ts';
import type { HostedComposition, LoadComposition } from './hostedComposition.ts';

/** Holds the secure storage, and the bot, which is composed when the app hands over the key. */
export type AndroidComposition = Readonly<
  GameplayGrant & {
    /** May be asked again: that completes what failed before, but never changes a key that is held. */
    configure(init: { secureStorage?: unknown }): Promise<{ ok: boolean; code: string | null }>;
    getComposition(): HostedComposition | null;
    getCredentialCipher(): CredentialCipher;
    getSecureStorageState(): SecureStorageState;
    resumeServices(): void;
    /** Ends what the modules do in the background. */
    stop(): Promise<void>;
  }
>;

export type AndroidCompositionDeps = { loadComposition: LoadComposition; isPackaged(): boolean };

type SecureStorageState = Readonly<{ available: boolean; code: string | null }>;

export function createAndroidComposition({ loadComposition, isPackaged }: AndroidCompositionDeps): AndroidComposition {
  const safeStorage = createAndroidSafeStorage();
  const cipher = createSafeStorageCredentialCipher({ safeStorage, platform: 'android' });
  /** Nothing that a phone serves asks the owner, or touches a file of his. */
  const services: HostServices = {
    safeStorage: cipher,
    confirm: async () => false,
    reviewSignIn: async () => null,
    tellSignInUndecided() {},
    saveText: async () => null,
    chooseFile: async () => null,
    openInBrowser: async () => false,
  };
  let composition: HostedComposition | null = null;
  let areServicesStarted = false;
  // A null code means that no hand-over has been parsed yet, as after a `configure` that was
  // turned down for not being packaged.
  let secureStorageState: SecureStorageState = { available: false, code: null };

  const getComposition = () => composition;
  // Calls that overlap share one run, so two hand-overs at once load the bot once. A composition
  // that is already held is used again.
  const composing = singleFlight(async () => {
    const loaded = composition ?? (await loadComposition());
    // Services come before the assignment: if they throw, `composition` stays null, a start is
    // answered as not configured, and the next `configure` goes through the whole step again.
    startServices(loaded);
    composition = loaded;
  });

  return Object.freeze<AndroidComposition>({
    ...createGameplayGrant({ getComposition, isPackaged }),
    getComposition,
    getCredentialCipher: () => cipher,
    getSecureStorageState: () => secureStorageState,
    async configure({ secureStorage }) {
      // This comes before the key is parsed, so a hand-over on an unpackaged root leaves the
      // storage state as it was.
      if (!isPackaged()) return { ok: false, code: ANDROID_COMPOSITION_CODE.NOT_PACKAGED };
      takeKey(secureStorage);
      try {
        await composing.run();
        return { ok: true, code: null };
      } catch (error) {
        log.error(`the bot could not be composed: ${safeErrorMessage(error)}`);
        return { ok: false, code: ANDROID_COMPOSITION_CODE.COMPOSITION_FAILED };
      }
    },
    resumeServices() {
      // Does nothing before the bot is composed, and nothing while the services still run, because
      // `startServices` checks the flag.
      if (composition && isPackaged()) startServices(composition);
    },
    async stop() {
      // Joins a composing that is under way, so that services it is about to start are shut down
      // too. `allSettled` keeps its failure from ending the stop early.
      if (composing.isRunning()) await Promise.allSettled([composing.run()]);
      // The flag falls even when the shutdown rejects, so the next run configures the services
      // again; the rejection itself still reaches the caller.
      await composition?.shutDown().finally(() => {
        areServicesStarted = false;
      });
    },
  });

  function takeKey(handover: unknown): void {
    const { key, code } = parseSecureKeyHandover(handover);
    // The first accepted key wins. Until then each hand-over replaces the state and its code: a
    // malformed one followed by a good one ends as available.
    if (!secureStorageState.available) {
      secureStorageState = { available: key !== null && safeStorage.replaceKey(key), code };
    }
    // The parsed bytes are wiped whether the key was just taken or ignored because another is
    // held.
    key?.fill(0);
  }

  // The flag is set after the call returns, so a throw leaves it false and the services can be
  // tried again.
  function startServices(loaded: HostedComposition): void {
    if (!areServicesStarted) loaded.configureDesktop(services);
    areServicesStarted = true;
  }
}
