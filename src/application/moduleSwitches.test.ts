/*
 * Tests the switches of a device together with the owner's commands that work on them. A scene
 * joins both around one config and notes in happened what the modules and the stop listener were
 * told, while lines takes the console output. Comparing these lists whole also proves the order of
 * events and that nothing else took place. Tests of saving and of following build their switches
 * directly, with callbacks of their own.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createConfig } from '../config/config.ts';
import { createModuleCommands } from './moduleCommands.ts';
import { createModuleSwitches, type ModuleKey, type ModuleSwitches, type SwitchedModule } from './moduleSwitches.ts';
import { INACTIVE_SHARED_CONTROL } from './unshared.fixture.ts';

const lines: string[] = [];

beforeEach(() => {
  // Emptied in place, since the console spies of each test push into this same array.
  lines.length = 0;
  for (const method of ['log', 'warn'] as const) {
    vi.spyOn(console, method).mockImplementation((line) => lines.push(String(line)));
  }
});
afterEach(() => vi.restoreAllMocks());

/**
 * Connects three modules, each with other callbacks: farm saves and is told, build is only told,
 * hero only starts on. The others stay unconnected; they can still be switched, but nobody hears
 * of it.
 */
function createScene({ isReadOnly = false, shared = INACTIVE_SHARED_CONTROL, isStorageBlocked = false } = {}) {
  const config = createConfig({});
  const happened: string[] = [];
  const follow = (module: ModuleKey): SwitchedModule => ({
    onSwitched: (isOn) => happened.push(`${module} ${isOn ? 'woken' : 'forgotten'}`),
    savePreference: (isOn) => happened.push(`${module} saved ${isOn}`),
  });
  const switches = createModuleSwitches({
    config,
    // The same flag steers this and the policy below, so the gates and the commands agree on the
    // mode.
    isExecutionAllowed: () => !isReadOnly,
  });
  // Connecting reads startsOn without calling onSwitched, so happened is still empty when the test
  // begins.
  switches.connect({
    farm: follow('farm'),
    build: { onSwitched: follow('build').onSwitched },
    hero: { startsOn: () => true },
  });
  const commands = createModuleCommands({
    switches,
    inspectionPolicy: { isReadOnly: () => isReadOnly },
    sharedOperationalState: shared,
    persistencePolicy: { isPersistenceBlocked: () => isStorageBlocked },
  });
  commands.onAllStopped(() => happened.push('all stopped'));
  return { config, happened, switches, commands };
}

/**
 * Lists the modules whose gate is open now, in the order of the gates object; toEqual depends on
 * that order.
 */
function whoMayAct({ MODULE_EXECUTION_GATES: gates }: ModuleSwitches): string[] {
  return Object.entries(gates).flatMap(([module, mayAct]) => (mayAct() ? [module] : []));
}

test('a toggle keeps the preference before the module is woken', async () => {
  const { happened, commands, switches } = createScene();
  expect(await commands.toggleFarmEnabledCommand()).toBe(true);
  expect(await commands.toggleBuildEnabledCommand()).toBe(true);
  // Hero starts on, so its toggle answers false. It has no callbacks here, and only the log line
  // tells of it.
  expect(await commands.toggleHeroEnabledCommand()).toBe(false);
  expect(happened).toEqual(['farm saved true', 'farm woken', 'build woken']);
  expect(lines).toEqual([
    '🎛️ CONTROL | FARM ON (operator)',
    '🎛️ CONTROL | BUILD ON (operator)',
    '🎛️ CONTROL | HERO OFF (operator)',
  ]);
  expect(switches.readLocalOperationalState().modules).toMatchObject({ farm: true, build: true, hero: false });
});

test('the NPC exchange and the dodge also tell of their switch among their own lines', async () => {
  const { commands } = createScene();
  await commands.toggleNpcExchangeAutoEnabledCommand();
  await commands.toggleAutoDodgeEnabledCommand();
  // Without the lines of the switch log, only the printed headings are left. The dodge is on in
  // the default config, so one toggle turns it off.
  expect(lines.filter((line) => !line.includes('CONTROL'))).toEqual(['🪙 NPC AUTO: ON', '🛡️ AUTO DODGE: OFF']);
});

// A failed save makes toggle throw for npc and autoDodge, which must be kept; for hero it only
// leaves a warning.
test.each([
  { module: 'hero', is: 'told in the log' },
  { module: 'npc', is: 'an error' },
  { module: 'autoDodge', is: 'an error' },
] as const)('a switch of $module that can not be kept holds for this run, and is $is', ({ module, is }) => {
  const savePreference = () => {
    throw new Error('disk full');
  };
  const switches = createModuleSwitches({
    config: createConfig({}),
    isExecutionAllowed: () => true,
  });
  switches.connect({ [module]: { savePreference } });
  // The starting state differs: hero is off, having no startsOn here, while autoDodge is on by its
  // config. The checks therefore compare with it.
  const wasOn = switches.isOn(module);
  if (is === 'an error') expect(() => switches.toggle(module)).toThrow('until the next start');
  else expect(switches.toggle(module)).toBe(!wasOn);
  // The switch is set before the save is tried, so it holds even after toggle has thrown.
  expect(switches.isOn(module)).toBe(!wasOn);
  expect(lines.at(-1)).toContain('could not be saved on this device: disk full');
});

test('what another program has switched is taken over, what could not be kept holds on', () => {
  // Stands for what lies on the disk, shared with another program.
  const files = { farm: false, hero: true, npc: true };
  const follow = (module: keyof typeof files): SwitchedModule => ({
    startsOn: () => files[module],
    savePreference(isOn) {
      if (module === 'npc') throw new Error('disk full');
      files[module] = isOn;
    },
  });
  const switches = createModuleSwitches({ config: createConfig({}), isExecutionAllowed: () => true });
  switches.connect({ farm: follow('farm'), hero: follow('hero'), npc: follow('npc'), build: {} });
  // Hero goes from on to off and is saved so; build goes on and has nothing to keep it.
  for (const module of ['hero', 'build'] as const) switches.toggle(module);
  expect(() => switches.toggle('npc')).toThrow();
  files.farm = true;
  files.hero = true;
  // Compares each startsOn with the value last read or saved, not with the switch. Farm is true
  // against false and hero true against false, so both go on. For npc the file still says true, as
  // at the last reading, so its unsaved off holds. Build has no startsOn and is passed over.
  switches.followKept();
  expect(switches.readLocalOperationalState().modules).toMatchObject({
    farm: true,
    hero: true,
    npc: false,
    build: true,
  });
});

test('in inspection mode nothing is switched and nothing may act but attack detection', async () => {
  const { happened, commands, switches } = createScene({ isReadOnly: true });
  expect(await commands.toggleHeroEnabledCommand()).toBe(true);
  expect(happened).toEqual([]);
  // The switches themselves don't ask for the mode, so these four do go on. Their gates stay shut
  // all the same; the gate of attack detection asks only for its own switch.
  for (const module of ['farm', 'build', 'military', 'npc'] as const) switches.toggle(module);
  expect(whoMayAct(switches)).toEqual(['attackDetection']);
});

test('only a module that is on may act, and the NPC exchange only where it is there at all', () => {
  const { config, switches } = createScene();
  expect(whoMayAct(switches)).toEqual(['attackDetection', 'autoDodge', 'hero']);
  switches.toggle('farm');
  switches.toggle('npc');
  // Shuts the gate of npc while its switch stays on, so setting this back opens the gate without
  // another toggle.
  config.npcExchange.enabled = false;
  expect(whoMayAct(switches)).toEqual(['farm', 'attackDetection', 'autoDodge', 'hero']);
  config.npcExchange.enabled = true;
  expect(whoMayAct(switches)).toContain('npc');
});

test('in a shared workspace the switch follows what the workspace took', async () => {
  const { happened, commands, switches } = createScene({
    shared: {
      ...INACTIVE_SHARED_CONTROL,
      isPending: () => true,
      async toggleModule(module) {
        const state = switches.readLocalOperationalState();
        state.modules[module] = true;
        // Applied before the promise resolves, since the command reads the switch right
        // afterwards. Without persist, farm is woken but not saved.
        switches.applyLocalOperationalState(state, { source: 'shared workspace', persist: false });
        return { ok: true };
      },
      stopAll: async () => ({ ok: false, code: 'shared-operational-state-unreachable' }),
    },
  });
  expect(await commands.toggleFarmEnabledCommand()).toBe(true);
  expect(happened).toEqual(['farm woken']);
  expect(lines).toEqual(['🎛️ CONTROL | FARM ON (shared workspace)']);
  expect(await commands.stopAllAutomationCommand()).toEqual({
    ok: false,
    code: 'shared-operational-state-unreachable',
  });
  // The same list as before the stop: after a refusal neither the modules nor the stop listener
  // are told anything.
  expect(happened).toEqual(['farm woken']);
});

// Farm is off already, so it isn't told of a switch, yet it is saved: applying a state saves the
// unchanged modules too. Blocked storage leaves that out, and only the stop listener is heard.
test.each([
  { isStorageBlocked: false, told: ['farm saved false', 'all stopped'] },
  { isStorageBlocked: true, told: ['all stopped'] },
])('stop all switches every module off; storage blocked: $isStorageBlocked', async ({ isStorageBlocked, told }) => {
  const { config, happened, commands } = createScene({ isStorageBlocked });
  // The npc switch is this very setting, so the stop has to show in the config as well.
  config.npcExchange.auto.enabled = true;
  const off = {
    farm: false,
    build: false,
    military: false,
    npc: false,
    attackDetection: false,
    autoDodge: false,
    hero: false,
  };
  expect(await commands.stopAllAutomationCommand()).toEqual({
    ok: true,
    local: true,
    state: { modules: off, autoDodgeMode: 'confirm-dry-run' },
  });
  expect([config.npcExchange.auto.enabled, config.attackDetection.enabled, config.autoDodge.enabled]).toEqual([
    false,
    false,
    false,
  ]);
  expect(happened).toEqual(told);
  expect(lines.at(-1)).toBe('🛑 STOP ALL | every automation module is OFF on this device.');
});
