/*
 * Runs the attack protection commands against a store kept in memory and a faked workspace, and
 * checks which of the two receives which part of a change. createScene records the patches saved
 * on this device in one list and the changes sent to the workspace in another, and the tests
 * compare these with the answers. Its options set whether control is shared, what the workspace
 * holds and replies, and whether inspection mode is on. The guard and its policies are the real
 * ones.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createInspectionPolicy } from '../../application/inspectionPolicy.ts';
import type { LocalOperationalState } from '../../application/moduleSwitches.ts';
import type { OperationalChange, SharedChange } from '../../application/sharedOperationalState.ts';
import { INACTIVE_SHARED_CONTROL } from '../../application/unshared.fixture.ts';
import { createConfig } from '../../config/config.ts';
import { createStoragePersistencePolicy } from '../../modules/storage/persistencePolicy.ts';
import { fieldsOf } from '../../utils/readers.ts';
import { createAttackProtectionCommands, type OperationalFields } from './attackProtectionCommands.ts';
import { createSettingsCommandGuard } from './settingsGuard.ts';
import { NO_SHARED_SETTINGS } from './unshared.fixture.ts';

type Settings = OperationalFields & { telegramEnabled: boolean };

const DEFAULTS: Settings = { attackDetectionEnabled: true, autoDodgeMode: 'confirm-dry-run', telegramEnabled: true };
/**
 * Stands for the workspace's state and for this device's own switches alike. Detection is false
 * here and true in DEFAULTS, the mode live here and confirm-dry-run there, so a result shows which
 * side it came from.
 */
const WORKSPACE: LocalOperationalState = {
  modules: {
    farm: false,
    build: false,
    military: false,
    npc: false,
    attackDetection: false,
    autoDodge: false,
    hero: false,
  },
  autoDodgeMode: 'live',
};

beforeEach(() => vi.spyOn(console, 'log').mockImplementation(() => {}));
afterEach(() => vi.restoreAllMocks());

function createScene({
  isControlShared = true,
  state = WORKSPACE as LocalOperationalState | null,
  answer = { ok: true } as SharedChange,
  isPending = false,
  isInspecting = false,
} = {}) {
  const config = createConfig({});
  const saved: unknown[] = [];
  const switched: OperationalChange[] = [];
  let settings = DEFAULTS;
  // The patch is recorded as it came, before the merge, so the list shows exactly which fields
  // were handed over. A reset comes through here too, with the full defaults as its patch.
  const save = (patch: unknown) => {
    saved.push(patch);
    settings = { ...settings, ...fieldsOf(patch) };
    return { success: true, settings } as const;
  };
  const commands = createAttackProtectionCommands(
    {
      settings: {
        defaults: DEFAULTS,
        effective: () => settings,
        // Answers the whole settings and not just the patch, so the commands must look at the
        // patch itself to learn which switches were given.
        validatePatch: (patch) => ({ valid: true, value: { ...settings, ...fieldsOf(patch) } }),
        update: save,
        reset: () => save(DEFAULTS),
      },
      config,
      label: 'ATTACK PROTECTION SETTINGS',
      emoji: '🛡️',
      sharedKey: 'attackProtection',
      getDetails: () => ({}),
    },
    {
      guard: createSettingsCommandGuard({
        inspectionPolicy: createInspectionPolicy({ isInspectionModeActive: () => isInspecting }),
        persistencePolicy: createStoragePersistencePolicy(() => ({ evaluated: true, skipped: false, status: 'ready' })),
      }),
      shared: NO_SHARED_SETTINGS,
      readLocalOperationalState: () => WORKSPACE,
      // Village 1 stands at x -12, y 7, the tile that the dodge targets below aim at; village 2
      // has no known coordinates.
      readVillages: () => [
        { id: '1', x: -12, y: 7 },
        { id: '2', x: null, y: null },
      ],
      sharedOperationalState: {
        ...INACTIVE_SHARED_CONTROL,
        isSharedControlActive: () => isControlShared,
        isPending: () => isPending,
        getEffectiveState: () => state,
        async changeModules(change) {
          switched.push(change);
          return answer;
        },
      },
    },
  );
  return { commands, config, saved, switched };
}

test.each([
  { patch: { attackDetectionEnabled: true }, switched: [{ modules: { attackDetection: true } }], saved: [] },
  { patch: { autoDodgeMode: 'live', telegramEnabled: false }, switched: [], saved: [{ telegramEnabled: false }] },
  { patch: { autoDodgeMode: 'prepare-only' }, switched: [{ autoDodgeMode: 'prepare-only' }], saved: [] },
  { patch: { telegramEnabled: false }, switched: [], saved: [{ telegramEnabled: false }] },
])('of $patch the workspace gets the switches and this device the rest', async ({ patch, switched, saved }) => {
  // In the first row detection goes from false to true, so it is sent and nothing is left to save.
  // In the second the workspace is already on live, so no change goes out, yet the mode is still
  // kept out of the patch that is saved here.
  const scene = createScene();
  expect(await scene.commands.update(patch)).toMatchObject({ success: true });
  expect([scene.switched, scene.saved]).toEqual([switched, saved]);
});

test.each([
  { scene: { state: null }, code: 'shared-operational-state-unreachable' },
  {
    scene: { answer: { ok: false, code: 'shared-operational-state-conflict' } as const },
    code: 'shared-operational-state-conflict',
  },
])('nothing is saved when the workspace answers $code', async ({ scene, code }) => {
  const { commands, saved } = createScene(scene);
  // The patch mixes a switch with a plain field on purpose: telegramEnabled could be saved here,
  // but has to wait until the workspace has taken the switch.
  const answer = await commands.update({ attackDetectionEnabled: true, telegramEnabled: false });
  expect(answer).toMatchObject({ success: false, error: code, reason: code });
  expect(saved).toEqual([]);
});

// The target of village 3 was set before its place became an own village.
test.each([
  { target: { 1: { x: '-12', y: 7 } }, isSaved: false },
  { target: { 1: { x: -12, y: 8 } }, isSaved: true },
  { target: { 2: { x: -12, y: 7 } }, isSaved: false },
  { target: { 1: { x: -12, y: 8 }, 3: { x: -12, y: 7 } }, isSaved: true },
])('troops may dodge to any place but an own village: $target is saved: $isSaved', async ({ target, isSaved }) => {
  const { commands, config, saved } = createScene({ isControlShared: false });
  // This is the tile of village 1. The last row repeats it unchanged for village 3 and passes; as
  // a new target it is refused in the first row, where the text '-12' counts as the number, and in
  // the third, where village 2 would send its troops there.
  config.autoDodge.targetsByVillageId = { 3: { x: -12, y: 7 } };
  const answer = await commands.update({ targetsByVillageId: target });
  expect([answer.success, saved.length]).toEqual([isSaved, Number(isSaved)]);
});

test('a change that is refused here does not reach the workspace either', async () => {
  const { commands, switched } = createScene({ isInspecting: true });
  expect(await commands.update({ attackDetectionEnabled: true })).toMatchObject({ error: 'inspection-mode-active' });
  expect(switched).toEqual([]);
});

test('until the workspace is known, a change counts against the switches of this device', async () => {
  // With no workspace state to compare with, the mode is held against this device's own, which is
  // live already. So nothing is sent, and only telegramEnabled is saved.
  const { commands, switched, saved } = createScene({ isPending: true, state: null });
  expect(await commands.update({ autoDodgeMode: 'live', telegramEnabled: false })).toMatchObject({ success: true });
  expect([switched, saved]).toEqual([[], [{ telegramEnabled: false }]]);
});

test.each([
  { isControlShared: true, detection: false, mode: 'live' },
  { isControlShared: false, detection: true, mode: 'confirm-dry-run' },
] as const)(
  'a reset leaves the switches to the workspace: $isControlShared',
  async ({ isControlShared, detection, mode }) => {
    const { commands, config } = createScene({ isControlShared });
    // Both values differ from DEFAULTS, so after the reset they can only come from the config.
    // Under shared control false and live are written back over the defaults; without it true and
    // confirm-dry-run stand.
    config.attackDetection.enabled = false;
    config.autoDodge.mode = 'live';
    expect(await commands.reset()).toMatchObject({
      settings: { attackDetectionEnabled: detection, autoDodgeMode: mode, telegramEnabled: true },
    });
  },
);
