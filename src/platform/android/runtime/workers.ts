import type { AndroidBundleInfo } from '../bundleInfo.ts';

/** Which workers this build may run on a phone. */
export type AndroidWorkers = Readonly<{
  moduleProfile: string;
  moduleWorkerAllowlist: readonly string[];
  runtimeWorkerAllowlist: readonly string[];
  isAndroidWorkerAllowed(name: string): boolean;
}>;

/** A build can only narrow this. */
const ANDROID_MODULE_WORKER_ALLOWLIST = ['attackDetection', 'farm', 'npcExchange', 'hero'];
/** A phone's one source of what the villages hold. */
const ANDROID_RUNTIME_WORKER_ALLOWLIST = ['liveStatus'];

export function createAndroidWorkers(info: Pick<AndroidBundleInfo, 'moduleProfile' | 'modules'>): AndroidWorkers {
  const ofModules = ANDROID_MODULE_WORKER_ALLOWLIST.filter((name) => info.modules.includes(name));
  return Object.freeze<AndroidWorkers>({
    moduleProfile: info.moduleProfile,
    moduleWorkerAllowlist: ofModules,
    runtimeWorkerAllowlist: ANDROID_RUNTIME_WORKER_ALLOWLIST,
    isAndroidWorkerAllowed: (name) => ofModules.includes(name) || ANDROID_RUNTIME_WORKER_ALLOWLIST.includes(name),
  });
}
