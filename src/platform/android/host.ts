import {
  isPlatformBrowserRuntimeAdopted,
  registerPlatformBrowserRuntime,
} from '../../application/browser/platformBrowserRuntime.ts';
import { logStore } from '../../logging/logStore.ts';
import { getInstalledPageCoverGuard } from '../../modules/pageSafety/installedGuard.ts';
import { getAppDataRootDecision } from '../../modules/storage/appDataRoot.ts';
import { SETTINGS_ROOT } from '../../modules/storage/dataRoots.ts';
import { letGo } from '../../utils/letGo.ts';
import { assertPageInputAllowed } from '../../utils/pageInputGate.ts';
import { quietly } from '../../utils/quietly.ts';
import { registerAttackAlerts } from './attackAlerts.ts';
import { createAndroidBrowserRuntime } from './browser/androidBrowserRuntime.ts';
import { createAndroidLoginInput } from './browser/loginInput.ts';
import { createPagePowerPolicy } from './browser/pagePowerPolicy.ts';
import { describeAndroidBundleInfo, readAndroidBundleInfo } from './bundleInfo.ts';
import { registerHostChecks } from './checks/hostChecks.ts';
import { log } from './log.ts';
import { registerLogBundleCommand } from './logBundle/logBundleCommand.ts';
import { createGeckoPage } from './page/geckoPage.ts';
import { createAndroidComposition } from './runtime/androidComposition.ts';
import { type AndroidRuntime, createAndroidRuntime } from './runtime/androidRuntime.ts';
import { registerCompositionCommands, registerRuntimeCommands } from './runtime/commands.ts';
import type { LoadComposition } from './runtime/hostedComposition.ts';
import { createAndroidWorkers } from './runtime/workers.ts';
import { createGameLoginCredentialStore } from './secrets/gameLoginStore.ts';
import type { LineTransport } from './transport/lineTransport.ts';
import { registerUiCommands } from './ui/uiCommands.ts';

export type AndroidHostOptions = { transport: LineTransport; loadComposition: LoadComposition };

/** All that the back end needs on a phone. It stands before the bot is composed, which then finds its page here. */
export function createAndroidHost({ transport, loadComposition }: AndroidHostOptions) {
  const androidComposition = createAndroidComposition({
    loadComposition,
    isPackaged: () => getAppDataRootDecision().packaged,
  });
  const credentialStore = createGameLoginCredentialStore(
    SETTINGS_ROOT.resolveActiveRoot,
    androidComposition.getCredentialCipher(),
  );
  const access = () => androidComposition.getComposition()?.platformAccess;
  const info = readAndroidBundleInfo();
  const workers = createAndroidWorkers(info);
  log.info(describeAndroidBundleInfo(info));

  const page = createGeckoPage({ transport, allowedOrigins: allowedGotoOrigins, inputGate: assertPageInputAllowed });
  const power = createPagePowerPolicy({ page, isWorking: () => runtime.isWorking() });
  const browserRuntime = createAndroidBrowserRuntime({
    page,
    power,
    enterLoginField: createAndroidLoginInput({
      notify: quietly((notice) => transport.send({ type: 'runtime', kind: 'attention', ...notice })),
    }),
    lobbyUrl: () => access()?.config.lobbyUrl ?? '',
    shouldAbortStart: () => runtime.isStopRequested(),
  });
  const registration = registerPlatformBrowserRuntime(browserRuntime);
  const runtime: AndroidRuntime = createAndroidRuntime({
    androidComposition,
    browserRuntime,
    power,
    credentialStore,
    workers,
    isAdopted: isPlatformBrowserRuntimeAdopted,
    installedGuard: getInstalledPageCoverGuard,
  });

  const checks = registerHostChecks({ transport, page, runtime, registration, loadComposition });
  registerCompositionCommands({ transport, androidComposition });
  const { reportStatus } = registerRuntimeCommands({ transport, runtime, credentialStore });
  const ui = registerUiCommands(transport, { androidComposition, runtime, workers, reportStatus });
  const stopAttackAlerts = registerAttackAlerts({ transport });
  registerLogBundleCommand({
    transport,
    collectSecrets,
    readInfo: () => info,
    readRuntimeEntries: logStore.getLogHistory,
    describeRoot: getAppDataRootDecision,
  });
  // Without the app there is no page and nobody to say stop, and no other device could take the account.
  transport.onClose(() => letGo(runtime.close()));

  return { page, androidComposition, runtime, power, browserRuntime, registration, ui, stopAttackAlerts, ...checks };

  function allowedGotoOrigins(): string[] {
    return [access()?.config.lobbyUrl, access()?.getSelectedGameWorldUrl()].flatMap((address) => address || []);
  }

  function collectSecrets(): string[] {
    const saved = credentialStore.read();
    const config = access()?.config;
    const secrets = [saved?.username, saved?.password, config?.username, config?.password, config?.telegram.botToken];
    return secrets.flatMap((secret) => secret ?? []);
  }
}
