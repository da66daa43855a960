/*
 * Connects the app's line commands to the composition, the runtime and the stored login, and sends
 * the answers back over the same transport. A start or stop is answered with its outcome first and
 * then with a fresh status, which carries a null request id because nobody asked for it. The same
 * unasked status goes out when a run ends by itself. Login changes are turned down while a run is
 * active.
 */
import { quietly } from '../../../utils/quietly.ts';
import { asRecord, type JsonRecord } from '../../../utils/readers.ts';
import type { GameLoginCredentialStore, GameLoginOutcome } from '../secrets/gameLoginStore.ts';
import type { LineTransport } from '../transport/lineTransport.ts';
import { asRequestId } from '../transport/requestId.ts';
import type { AndroidComposition } from './androidComposition.ts';
import type { AndroidRuntime, RuntimeOutcome } from './androidRuntime.ts';
import { ANDROID_COMPOSITION_CODE } from './gameplayGrant.ts';
import { ANDROID_RUNTIME_CODE } from './runtimeCodes.ts';

type Transport = Pick<LineTransport, 'send' | 'onCommand'>;

export function registerCompositionCommands(deps: { transport: Transport; androidComposition: AndroidComposition }) {
  const { transport, androidComposition } = deps;

  transport.onCommand('host-init', async ({ secureStorage }) => {
    const { ok, code } = await androidComposition.configure({ secureStorage });
    // Read after `configure` has settled, since that is what updates it. The two results are
    // independent: composing may fail with the storage available, or succeed without it.
    const storage = androidComposition.getSecureStorageState();
    // A key accepted earlier stays held, but it isn't offered on a root that no longer counts as
    // packaged.
    const secureStorageAvailable = storage.available && code !== ANDROID_COMPOSITION_CODE.NOT_PACKAGED;
    transport.send({ type: 'host', kind: 'init', ok, code, secureStorageAvailable, secureStorageCode: storage.code });
  });
}

/** The app's commands for the run and for the game login. Answers the way to tell it the status unasked. */
export function registerRuntimeCommands(deps: {
  transport: Transport;
  runtime: AndroidRuntime;
  credentialStore: GameLoginCredentialStore;
}): { reportStatus(): void } {
  const { transport, runtime, credentialStore } = deps;
  const send = (kind: string, fields: JsonRecord) => transport.send({ type: 'runtime', kind, ...fields });
  const sendStatus = (requestId: string | null) => send('status', { requestId, status: runtime.status() });
  const reportStatus = quietly(() => sendStatus(null));

  transport.onCommand('runtime-start', () => tellOutcome('start', runtime.start()));
  transport.onCommand('runtime-stop', () => tellOutcome('stop', runtime.stop()));
  // Answered with the kind `stop`, like a plain stop; the `shutdown` field tells the two apart.
  transport.onCommand('runtime-shutdown', () =>
    tellOutcome('stop', runtime.stop({ stopServices: true }), { shutdown: true }),
  );
  // An id that isn't acceptable is echoed as null, and the status is sent all the same.
  transport.onCommand('runtime-status', ({ requestId }) => sendStatus(asRequestId(requestId)));
  transport.onCommand('game-login-set', ({ payload }) =>
    changeLogin(() => credentialStore.save(asRecord(payload) ?? {})),
  );
  transport.onCommand('game-login-clear', () => changeLogin(credentialStore.clear));
  transport.onCommand('game-login-status', () => tellLogin({ ok: true, code: null }));
  runtime.onRunEnded(reportStatus);
  return { reportStatus };

  // The caller has already begun the work, so a busy answer can overtake the outcome of the call
  // before it.
  async function tellOutcome(kind: string, outcome: Promise<RuntimeOutcome>, more: JsonRecord = {}): Promise<void> {
    const { ok, code } = await outcome;
    send(kind, { ok, code, ...more });
    reportStatus();
  }

  // Arming copies the login into the bot's configuration, so a change during a run wouldn't reach
  // it. `isActive` also covers a start or stop under way.
  function changeLogin(change: () => GameLoginOutcome): void {
    tellLogin(runtime.isActive() ? { ok: false, code: ANDROID_RUNTIME_CODE.ALREADY_ACTIVE } : change());
  }

  function tellLogin(outcome: { ok: boolean; code: string | null }): void {
    // The change has been made by the time this runs, so the status describes the store after it.
    send('game-login', { ...outcome, status: credentialStore.describe() });
  }
}
