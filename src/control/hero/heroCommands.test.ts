/*
 * Runs the hero's commands against a real test runtime and its settings store, and checks both the
 * answers and what is stored afterwards. Each test opens its own runtime with "using", which
 * disposes of it when the test's scope ends, so no saved mode or setting reaches the next one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createInspectionPolicy } from '../../application/inspectionPolicy.ts';
import { openRuntime } from '../../modules/hero/heroRuntime.fixture.ts';
import { createSettingsCommandGuard } from '../settings/settingsGuard.ts';
import { commandsOn } from './heroCommands.fixture.ts';

/**
 * The spaces are deliberate: the confirmation is accepted with blanks around the name.
 */
const LIVE = { mode: 'live', confirmation: ' Home ' };

beforeEach(() => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
});

test('live mode takes the name of his home, and holds for that world alone', () => {
  using hero = openRuntime();
  const { setHeroModeCommand: setMode, getHeroOverviewCommand: overview } = commandsOn(hero);
  expect(setMode({ mode: 'live' })).toMatchObject({ error: 'hero-live-confirmation-mismatch' });
  expect(setMode(null)).toMatchObject({ errors: [{ field: 'mode', code: 'invalid-value' }] });
  expect(overview().mode).toBe('dry-run');
  expect(setMode(LIVE)).toEqual({ success: true, mode: 'live' });
  expect(overview().live).toMatchObject({ otherServer: false, staticGate: { allowed: true } });

  // The stored mode stays live, but the world's key no longer matches the one it was saved with.
  // The gate therefore closes, and arming again is blocked even with the right name.
  hero.scene.serverKey = null;
  expect(overview().live).toMatchObject({ otherServer: true, staticGate: { allowed: false } });
  expect(setMode(LIVE)).toMatchObject({ error: 'hero-live-arming-blocked', blockers: ['HERO_LIVE_OTHER_SERVER'] });
});

// The first four cases name what is refused. A null for oases is reported as the field itself, and
// the pause of [4, 9] has a known name but fails in the store, which is why its path is the long
// one. An array is no record, so it is refused with an empty list of errors.
test.each([
  [{ mode: 'live', clicksPerDay: 1 }, ['mode', 'clicksPerDay']],
  [{ oases: { enabled: false, radiusFields: 2 } }, ['oases.radiusFields']],
  [{ oases: null }, ['oases']],
  [{ maxSendsPerDay: 1, decisionIntervalMinutes: [4, 9] }, ['features.oases.decisionIntervalMinutes']],
  [[], []],
])('%j is refused whole', (values, fields) => {
  using hero = openRuntime();
  const before = hero.settings.loadHeroSettings();
  const errors = fields.map((field) => ({ field }));
  expect(commandsOn(hero).saveHeroSettingsCommand(values)).toMatchObject({
    error: 'hero-settings-patch-invalid',
    errors,
  });
  // The valid maxSendsPerDay in one case must not be saved beside the refused pause.
  expect(hero.settings.loadHeroSettings()).toEqual(before);
});

test('a pause that is left as configured goes on following the configuration', () => {
  using hero = openRuntime();
  const pauses = { decisionIntervalMinutes: [45, 75], discoveryIntervalMinutes: [5, 9] };
  expect(commandsOn(hero).saveHeroSettingsCommand({ ...pauses, adventures: { enabled: true } })).toMatchObject({
    adventureSettings: { enabled: true },
    pacing: { values: pauses },
  });
  // The pause of [45, 75] equals the configured one, so null is stored, while [5, 9] differs and
  // is kept as a value.
  expect(hero.settings.loadHeroSettings().settings.features.oases.decisionIntervalMinutes).toBeNull();
  expect(hero.runtime.getDiscoveryIntervalMinutes()).toEqual([5, 9]);
});

test('inspection mode changes nothing', () => {
  using hero = openRuntime();
  const inspectionPolicy = createInspectionPolicy({ isInspectionModeActive: () => true });
  const commands = commandsOn(hero, createSettingsCommandGuard({ inspectionPolicy }));
  // Both requests would pass without this guard, so the refusals can come from nowhere else.
  const answers = [commands.setHeroModeCommand(LIVE), commands.saveHeroSettingsCommand({ maxSendsPerDay: 1 })];
  expect(answers).toMatchObject([{ success: false }, { success: false }]);
});
