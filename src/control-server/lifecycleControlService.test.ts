import { expect, test, vi } from 'vitest';
import { createInspectionMode } from '../application/inspectionMode.ts';
import type { LifecycleState } from '../application/runtimeState.ts';
import { createStatusScene } from '../control/status/statusScene.fixture.ts';
import { createLifecycleControlService } from './lifecycleControlService.ts';
import { projectLifecycleStatus } from './lifecycleStatus.ts';

function scene({ state = 'stopped' as LifecycleState, inspecting = false } = {}) {
  const inspectionMode = createInspectionMode();
  if (inspecting) inspectionMode.activate({ reason: 'operator-request' });
  const botApplication = { start: vi.fn(async () => {}), stop: vi.fn(async () => {}) };
  const { buildControlStatusSnapshot } = createStatusScene({ state, inspectionMode });
  const buildSanitizedStatus = vi.fn(() =>
    projectLifecycleStatus({ snapshot: buildControlStatusSnapshot(), activeWorkerNames: [], serverHost: null }),
  );
  const { execute } = createLifecycleControlService({
    botApplication,
    getLifecycleState: () => state,
    inspectionMode,
    buildSanitizedStatus,
  });
  return { execute, botApplication, buildSanitizedStatus };
}

test.each<{
  action: unknown;
  params?: unknown;
  state?: LifecycleState;
  inspecting?: boolean;
  code: string;
  says?: string;
}>([
  { action: 'status.write', code: 'unknown-action' },
  { action: 'constructor', code: 'unknown-action' },
  { action: 'status.read', params: [], code: 'invalid-params' },
  {
    action: 'lifecycle.start',
    params: { mode: 'normal', force: true, debug: 1 },
    code: 'invalid-params',
    says: 'Unsupported parameter(s): debug, force.',
  },
  {
    action: 'lifecycle.start',
    params: { mode: null },
    code: 'invalid-params',
    says: 'mode must be "normal" or "inspection".',
  },
  { action: 'lifecycle.start', state: 'running', code: 'already-running' },
  { action: 'lifecycle.start', state: 'stopping', code: 'transition-in-progress' },
  { action: 'lifecycle.start', inspecting: true, code: 'inspection-mode-active' },
  { action: 'inspection.disable', state: 'running', inspecting: true, code: 'invalid-lifecycle-state' },
])('$action is refused with $code', async ({ action, params, code, says, ...where }) => {
  const { execute, botApplication } = scene(where);
  const result = await execute(action, params);
  expect(result).toMatchObject({ ok: false, action, error: { code, message: says ?? expect.any(String) } });
  expect(botApplication.start).not.toHaveBeenCalled();
});

test('starts for inspection from an error, and says so', async () => {
  const { execute, botApplication } = scene({ state: 'error' });
  expect(await execute('lifecycle.start', { mode: 'inspection' })).toMatchObject({
    ok: true,
    changed: true,
    status: { lifecycle: { state: 'error' }, inspection: { active: true, reason: 'lifecycle-start-option' } },
  });
  expect(botApplication.start).toHaveBeenCalledOnce();
});

test('what is already so changes nothing', async () => {
  const { execute, botApplication } = scene();
  const changes = [
    'lifecycle.stop',
    'inspection.enable',
    'inspection.enable',
    'inspection.disable',
    'inspection.disable',
  ];
  const results = [];
  for (const action of changes) results.push(await execute(action, null));
  expect(results.map((result) => result.ok && result.changed)).toEqual([false, true, false, true, false]);
  // It may be about to start again by itself.
  expect(botApplication.stop).toHaveBeenCalledOnce();
});

test('one change at a time; reading goes on meanwhile, and a failure frees the way', async () => {
  const { execute, botApplication } = scene({ state: 'running' });
  let fail = (_: Error) => {};
  const stopping = new Promise<void>((_, reject) => {
    fail = reject;
  });
  botApplication.stop.mockReturnValueOnce(stopping);
  const first = execute('lifecycle.stop');
  expect(await execute('lifecycle.stop')).toMatchObject({ ok: false, error: { code: 'lifecycle-busy' } });
  expect(await execute('status.read')).toMatchObject({ ok: true, changed: false });
  fail(new Error('inner matter'));
  expect(await first).toEqual({
    ok: false,
    action: 'lifecycle.stop',
    error: { code: 'stop-failed', message: 'Stop failed.' },
  });
  expect(await execute('lifecycle.stop')).toMatchObject({ ok: true, changed: true });
});

test('says when the status cannot be produced', async () => {
  const { execute, buildSanitizedStatus } = scene();
  buildSanitizedStatus.mockImplementation(() => {
    throw new Error('broken');
  });
  expect(await execute('status.read')).toMatchObject({ ok: false, error: { code: 'status-unavailable' } });
});
