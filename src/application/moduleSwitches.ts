import type { Config } from '../config/config.ts';
import type { AutoDodgeMode } from '../config/protection.ts';
import { createLogger } from '../logging/logger.ts';
import { safeErrorMessage } from '../utils/errors.ts';

export type ModuleKey = keyof typeof CONTROL_MODULE_LABEL;

/** Which modules are on, and how far a dodge may go. */
export type LocalOperationalState = { modules: Record<ModuleKey, boolean>; autoDodgeMode: AutoDodgeMode };

/** Who switched. */
export type ControlSource = (typeof CONTROL_SOURCE)[keyof typeof CONTROL_SOURCE];

/** What a module has to do with its switch. */
export type SwitchedModule = {
  /** How an earlier run left it; off when it is not kept. */
  startsOn?: () => boolean;
  /** Wakes the module, or forgets what only an active one needs. */
  onSwitched?: (isOn: boolean) => void;
  /** Keeps the switch for the next start; throws when it can't. */
  savePreference?: (isOn: boolean) => void;
};

export type ModuleSwitchTable = { readonly [Key in ModuleKey]: SwitchedModule };

/** The switches of this device. Every worker asks at its next cycle. */
export type ModuleSwitches = {
  /** Takes the modules in, each switched as it was left. */
  connect(modules: Partial<ModuleSwitchTable>): void;
  /** Takes over what another program has switched since; what could not be kept holds on. */
  followKept(): void;
  isOn(module: ModuleKey): boolean;
  /** Switches the module over and answers how it is now. Throws where the next start would forget what must be kept. */
  toggle(module: ModuleKey): boolean;
  readLocalOperationalState(): LocalOperationalState;
  applyLocalOperationalState(state: LocalOperationalState, options: { source: ControlSource; persist?: boolean }): void;
  /** Whether a module may act now. */
  readonly MODULE_EXECUTION_GATES: Readonly<Record<ModuleKey, () => boolean>>;
};

export type ModuleSwitchesDeps = {
  config: Pick<Config, 'npcExchange' | 'attackDetection' | 'autoDodge'>;
  /** Whether the bot may do more than observe. */
  isExecutionAllowed: () => boolean;
};

const CONTROL_MODULE_LABEL = {
  farm: 'FARM',
  build: 'BUILD',
  military: 'MILITARY',
  npc: 'NPC AUTO',
  attackDetection: 'ATTACK DETECTION',
  autoDodge: 'AUTODODGE',
  hero: 'HERO',
} as const;

export const CONTROL_SOURCE = { OPERATOR: 'operator', SHARED_WORKSPACE: 'shared workspace' } as const;

const MODULES = Object.keys(CONTROL_MODULE_LABEL) as ModuleKey[];
const PREFERENCE_LABEL: Record<ModuleKey, string> = {
  farm: 'Farm',
  build: 'Build',
  military: 'Military',
  npc: 'Automatic NPC exchange',
  attackDetection: 'Attack Detection',
  autoDodge: 'AutoDodge',
  hero: 'Hero',
};

/** One spends gold, the other saves the army: whoever switches them must know if the next start switches them back. */
const MUST_BE_KEPT: readonly ModuleKey[] = ['npc', 'autoDodge'];

const log = createLogger('CONTROL', '🎛️');
const storeLog = createLogger('SHARED STATE', '🔁');

export function createModuleSwitches({ config, isExecutionAllowed }: ModuleSwitchesDeps): ModuleSwitches {
  let modules: Partial<ModuleSwitchTable> = {};
  const switches: Readonly<Record<ModuleKey, { enabled: boolean }>> = {
    farm: { enabled: false },
    build: { enabled: false },
    military: { enabled: false },
    hero: { enabled: false },
    // These are settings as well.
    get npc() {
      return config.npcExchange.auto;
    },
    get attackDetection() {
      return config.attackDetection;
    },
    get autoDodge() {
      return config.autoDodge;
    },
  };
  /** How each was last read or saved. */
  const kept: Partial<Record<ModuleKey, boolean>> = {};
  const isOn = (module: ModuleKey) => switches[module].enabled;
  const mayAct = (module: ModuleKey) => isOn(module) && isExecutionAllowed();

  return {
    isOn,
    connect(table) {
      modules = table;
      followKept();
    },
    followKept,
    toggle(module) {
      const isNowOn = !isOn(module);
      switches[module].enabled = isNowOn;
      logControlSwitch(CONTROL_MODULE_LABEL[module], isNowOn, CONTROL_SOURCE.OPERATOR);
      const isKept = savePreference(module);
      modules[module]?.onSwitched?.(isNowOn);
      if (!isKept && MUST_BE_KEPT.includes(module)) throw new Error('it holds only until the next start');
      return isNowOn;
    },
    readLocalOperationalState: () => ({
      modules: {
        farm: isOn('farm'),
        build: isOn('build'),
        military: isOn('military'),
        npc: isOn('npc'),
        attackDetection: isOn('attackDetection'),
        autoDodge: isOn('autoDodge'),
        hero: isOn('hero'),
      },
      autoDodgeMode: config.autoDodge.mode,
    }),
    applyLocalOperationalState(state, { source, persist = true }) {
      const changed = MODULES.filter((module) => isOn(module) !== state.modules[module]);
      // All of them first: whatever a module does next sees how the others stand.
      for (const module of changed) switches[module].enabled = state.modules[module];
      config.autoDodge.mode = state.autoDodgeMode;
      for (const module of changed) {
        logControlSwitch(CONTROL_MODULE_LABEL[module], isOn(module), source);
        modules[module]?.onSwitched?.(isOn(module));
      }
      // Unchanged ones too: an earlier state may have been applied without being stored.
      if (persist) for (const module of MODULES) savePreference(module);
    },
    MODULE_EXECUTION_GATES: Object.freeze({
      farm: () => mayAct('farm'),
      build: () => mayAct('build'),
      military: () => mayAct('military'),
      npc: () => config.npcExchange.enabled && mayAct('npc'),
      attackDetection: () => isOn('attackDetection'),
      autoDodge: () => mayAct('autoDodge'),
      hero: () => mayAct('hero'),
    }),
  };

  function followKept(): void {
    for (const module of MODULES) {
      const isKeptOn = modules[module]?.startsOn?.();
      if (isKeptOn === undefined || isKeptOn === kept[module]) continue;
      kept[module] = isKeptOn;
      switches[module].enabled = isKeptOn;
    }
  }

  /** The switch holds for this run, whether or not it can be kept. */
  function savePreference(module: ModuleKey): boolean {
    try {
      modules[module]?.savePreference?.(isOn(module));
      kept[module] = isOn(module);
      return true;
    } catch (error) {
      storeLog.warn(`${PREFERENCE_LABEL[module]} could not be saved on this device: ${safeErrorMessage(error)}`);
      return false;
    }
  }
}

export function logControlSwitch(label: string, isOn: boolean, source: ControlSource): void {
  log.info(`${label} ${isOn ? 'ON' : 'OFF'} (${source})`);
}
