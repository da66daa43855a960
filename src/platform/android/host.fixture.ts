import { setImmediate as nextTurn } from 'node:timers/promises';
import { vi } from 'vitest';
import { authorizeGameplay } from '../../application/gameplayGate.ts';
import { createPlatformGameplay } from '../../application/platformGameplay.ts';
import { createRuntimeState } from '../../application/runtimeState.ts';
import { createConfig } from '../../config/config.ts';
import { type CommandTargets, createCommandObject } from '../../control/commandObject.ts';
import { makeFolder } from '../../modules/workspace/device.fixture.ts';
import type { JsonRecord } from '../../utils/readers.ts';
import { createPagePowerPolicy } from './browser/pagePowerPolicy.ts';
import { createScriptedPage } from './page/nativeSide.fixture.ts';
import { createAndroidComposition } from './runtime/androidComposition.ts';
import { createAndroidRuntime } from './runtime/androidRuntime.ts';
import { registerCompositionCommands, registerRuntimeCommands } from './runtime/commands.ts';
import type { HostedComposition } from './runtime/hostedComposition.ts';
import { createAndroidWorkers } from './runtime/workers.ts';
import { createGameLoginCredentialStore } from './secrets/gameLoginStore.ts';
import { registerUiCommands } from './ui/uiCommands.ts';

export const handoverOf = (fill: number, bytes = 32) => ({
  available: true,
  key: Buffer.alloc(bytes, fill).toString('base64'),
});

/** The upper half of the host over a bot whose every step a test can spoil. */
export function createScriptedHost({
  modules = ['farm', 'npcExchange', 'hero'],
  operations = {},
}: {
  modules?: string[];
  operations?: { [Name in keyof CommandTargets]?: ReturnType<typeof vi.fn<() => never>> };
} = {}) {
  const { transport, page, sent, feed } = createScriptedPage();
  const facts = { isPackaged: true, isStorageReady: true, isAdopted: true, holdsLease: false, hasPage: false };
  const state = createRuntimeState();
  const gameplay = createPlatformGameplay({ isPlatformRuntime: true, authorizeStart: vi.fn() });
  const bot = {
    ...state,
    enterGame: vi.fn(async () => state.moveTo('running')),
    start: vi.fn(async () => {
      state.moveTo('starting');
      facts.hasPage = (await gameplay.authorizeStart({ shouldAbort: () => false })).ok;
      return facts.hasPage ? bot.enterGame() : state.moveTo('error');
    }),
    stop: vi.fn(async () => {
      if (state.getLifecycleState() !== 'stopped') state.moveTo('stopping');
      facts.hasPage = false;
      state.moveTo('stopped');
    }),
  };
  const composition = {
    commandObject: createCommandObject(operations),
    configureDesktop: vi.fn(),
    shutDown: vi.fn(async () => {}),
    buildSanitizedLifecycleStatus: () => ({}),
    executorAuthority: {
      getExecutorAuthority: () => ({ status: 'not-configured', hasAuthority: facts.holdsLease }),
      async prepareGameplayStart() {
        facts.holdsLease = true;
        return { ok: true, code: 'executor-ready' };
      },
      release: async () => Object.assign(facts, { holdsLease: false }),
    },
    platformAccess: {
      config: createConfig(),
      pageCoverGuard: 'the guard',
      configurePlatformGameplay: (policy) => gameplay.configure(policy, bot),
      authorizeGameplayStartCommand: () => authorizeGameplay({ storageReady: facts.isStorageReady, appReady: true }),
      getSelectedGameWorldUrl: () => null,
      clearWorldSelectionRequired: vi.fn(),
      isOnLongBreak: vi.fn(() => false),
    },
  } satisfies HostedComposition;

  const loadComposition = vi.fn(async () => composition);
  const androidComposition = createAndroidComposition({ loadComposition, isPackaged: () => facts.isPackaged });
  const folder = makeFolder();
  const credentialStore = createGameLoginCredentialStore(() => folder, androidComposition.getCredentialCipher());
  const workers = createAndroidWorkers({ moduleProfile: 'test', modules });
  const installedGuard = vi.fn(() => 'the guard');
  const runtime = createAndroidRuntime({
    androidComposition,
    credentialStore,
    workers,
    installedGuard,
    browserRuntime: { isStarted: () => facts.hasPage },
    power: createPagePowerPolicy({ page, isWorking: () => false }),
    isAdopted: () => facts.isAdopted,
  });
  registerCompositionCommands({ transport, androidComposition });
  const { reportStatus } = registerRuntimeCommands({ transport, runtime, credentialStore });
  const ui = registerUiCommands(transport, { androidComposition, runtime, workers, reportStatus });
  ui.close();

  return {
    facts,
    bot,
    gameplay,
    composition,
    loadComposition,
    installedGuard,
    credentialStore,
    runtime,
    ui,
    ask,
    init: async (secureStorage: unknown = handoverOf(1)) => (await ask('host-init', { secureStorage }))[0],
  };

  /** Answers all that the host sends until it has nothing left to do. */
  async function ask(name: string, fields: JsonRecord = {}): Promise<JsonRecord[]> {
    const mark = sent.length;
    feed({ ...fields, type: 'command', name });
    await nextTurn();
    return sent.slice(mark);
  }
}
