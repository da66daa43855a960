import { homedir } from 'node:os';
import { isAbsolute, join, resolve } from 'node:path';
import { isFilesystemRoot } from './paths.ts';

export type AppDataRootSource = 'injected-user-data' | 'environment-override' | 'platform-default';

/** What became of the folder named in the environment; no decision when none is named. */
type RootOverride = {
  readonly decision: 'applied' | 'ignored' | 'rejected' | null;
  readonly code: string | null;
};

/** Where the owner's data lies, and why there. */
export type AppDataRootDecision = {
  readonly root: string;
  readonly source: AppDataRootSource;
  readonly packaged: boolean;
  /** Whether the browser profile of this root is another than the owner's usual one. */
  readonly isolatedProfile: boolean;
  readonly defaultRoot: string;
  readonly override: RootOverride;
  /** Whether somebody asked for another root after this one was decided. */
  readonly injectionConflict: boolean;
};

export type RootInjection = { injectedRoot?: string | null; packaged?: boolean };

type RootInjectionResult =
  { applied: true; code: null; root: string } | { applied: false; code: string; root: string | null };

export type AppDataRoot = {
  configure(injection: RootInjection): RootInjectionResult;
  getDecision(): AppDataRootDecision;
};

const PRODUCT_FOLDER = 'Taloven';

export const APP_DATA_DIR_ENV_VAR = 'TRAVIAN_APP_DATA_DIR';

const APP_DATA_ROOT_CODE = {
  INJECTION_CONFLICT: 'app-data-root-injection-conflict',
  INJECTION_INVALID: 'app-data-root-injection-invalid',
  OVERRIDE_INVALID: 'app-data-root-override-invalid',
  OVERRIDE_IGNORED: 'app-data-root-override-ignored-when-packaged',
} as const;

export function createAppDataRoot(env: () => NodeJS.ProcessEnv = () => process.env): AppDataRoot {
  let decided: AppDataRootDecision | null = null;

  return {
    configure(injection) {
      if (injection.injectedRoot != null && !isUsableRoot(injection.injectedRoot)) {
        return { applied: false, code: APP_DATA_ROOT_CODE.INJECTION_INVALID, root: decided?.root ?? null };
      }
      const wanted = decide(injection, env());
      if (decided && decided.root !== wanted.root) {
        decided = Object.freeze({ ...decided, injectionConflict: true });
        return { applied: false, code: APP_DATA_ROOT_CODE.INJECTION_CONFLICT, root: decided.root };
      }
      // Once packaged, always packaged: development allowances must not come back.
      if (!decided?.packaged) {
        decided = Object.freeze({ ...wanted, injectionConflict: decided?.injectionConflict ?? false });
      }
      return { applied: true, code: null, root: wanted.root };
    },
    getDecision() {
      decided ??= decide({}, env());
      return decided;
    },
  };
}

const appDataRoot = createAppDataRoot();

/** Names the data root from outside, before anything has asked for it. */
export const configureAppDataRoot = appDataRoot.configure;

/** Where this process keeps its data, decided on the first call. */
export const getAppDataRootDecision = appDataRoot.getDecision;

/** The platform's folder for the owner's data, whichever root is in use. */
export function resolveDefaultAppDataRoot(
  env: NodeJS.ProcessEnv = process.env,
  platform: NodeJS.Platform = process.platform,
): string {
  return join(userDataFolder(env, platform), PRODUCT_FOLDER);
}

function userDataFolder(env: NodeJS.ProcessEnv, platform: NodeJS.Platform): string {
  if (platform === 'darwin') return join(homedir(), 'Library', 'Application Support');
  if (platform === 'win32') return env.APPDATA || join(homedir(), 'AppData', 'Roaming');
  const { XDG_DATA_HOME: named } = env;
  return named && isAbsolute(named) ? named : join(homedir(), '.local', 'share');
}

function decide({ injectedRoot, packaged = false }: RootInjection, env: NodeJS.ProcessEnv): AppDataRootDecision {
  const named = env[APP_DATA_DIR_ENV_VAR]?.trim() ?? '';
  const override = judgeOverride(named, packaged);
  const defaultRoot = resolve(resolveDefaultAppDataRoot(env));
  const [source, chosen]: [AppDataRootSource, string] =
    override.decision === 'applied'
      ? ['environment-override', named]
      : injectedRoot
        ? ['injected-user-data', injectedRoot]
        : ['platform-default', defaultRoot];
  const root = resolve(chosen);
  return Object.freeze({
    root,
    source,
    packaged,
    isolatedProfile: root !== defaultRoot,
    defaultRoot,
    override: Object.freeze(override),
    injectionConflict: false,
  });
}

function judgeOverride(named: string, packaged: boolean): RootOverride {
  if (named === '') return { decision: null, code: null };
  if (packaged) return { decision: 'ignored', code: APP_DATA_ROOT_CODE.OVERRIDE_IGNORED };
  if (!isUsableRoot(named)) return { decision: 'rejected', code: APP_DATA_ROOT_CODE.OVERRIDE_INVALID };
  return { decision: 'applied', code: null };
}

function isUsableRoot(path: string): boolean {
  return isAbsolute(path) && !isFilesystemRoot(resolve(path));
}
