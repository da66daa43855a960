/*
 * Checks the path of a page's call from its arrival to the command object's operation and back.
 * Tests that use ask go through the ui-call command and see the messages sent; those that use
 * ui.execute see the bare result. A scripted host stands in for the app, with one mocked operation
 * whose calls show what was let through. The tables cover the order of the refusals, the arguments
 * passed on, and how little an answer tells of a failure.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { createScriptedHost } from '../host.fixture.ts';

const INVALID = 'android-ui-arguments-invalid';
const NO_GRANT = 'android-executor-grant-required';

/** A host whose one operation answers as told, and notes what it got. */
async function serving(method: string, respond: () => unknown, { modules = ['farm', 'npcExchange', 'hero'] } = {}) {
  // The mock is the only operation given to the host, so its recorded calls are exactly what got
  // through to it.
  const operation = vi.fn(respond);
  const host = createScriptedHost({ modules, operations: Object.fromEntries([[method, operation]]) });
  await host.init();
  // Runs also after a failed expectation, so no test leaves a run going.
  onTestFinished(async () => void (await host.runtime.stop()));
  return { ...host, operation };
}

/**
 * Its text must not turn up in any answer. The return type never lets it stand wherever a respond
 * function or a mock implementation is wanted.
 */
function fail(): never {
  throw new Error('it quotes a secret');
}

// The host here is not initialised, so these rows also fix the order of the checks: name,
// arguments, module, then readiness. getFarmSettings is therefore told that its module is off and
// not that the host isn't ready, while getBotStatus, which needs no module, gets as far as
// android-ui-not-ready. getLogHistory answers all the same because it reads the log store
// directly.
test.each([
  ['constructor', [], { code: 'android-ui-method-unknown' }],
  ['stopAllAutomation', [], { code: 'android-ui-method-unknown' }],
  ['getBotStatus', undefined, { code: INVALID }],
  ['getBotStatus', [1], { code: INVALID }],
  ['getBotStatus', [], { code: 'android-ui-not-ready' }],
  ['getWorkspaceSharedState', [], { code: 'android-composition-not-configured' }],
  ['getFarmSettings', [], { code: 'android-farm-not-allowed' }],
  ['getNpcSettings', [], { code: 'android-npc-not-allowed' }],
  ['setHeroMode', [{}], { code: 'android-hero-not-allowed' }],
  ['getLogHistory', [], { value: [] }],
  ['executeCommand', ['build.toggle'], { value: { success: false, reason: 'command-not-supported' } }],
  ['executeCommand', ['farm.toggle'], { code: 'android-ui-not-ready' }],
  ['startBot', [], { value: { ok: false, code: 'android-runtime-not-configured' } }],
])('before the key, and without modules, %s(%j) answers %j', async (method, args, reply) => {
  const sent = await createScriptedHost({ modules: [] }).ask('ui-call', { requestId: 'r1', method, args });
  // Only the last message is compared, since startBot sends a status before its reply. A refusal
  // by the runtime is still a value, so ok is true there.
  expect(sent.at(-1)).toEqual({ type: 'ui', kind: 'reply', requestId: 'r1', ok: 'value' in reply, ...reply });
});

test('a call without a proper id is not run; one that answers nothing replies null', async () => {
  const { ask, operation } = await serving('resetFarmSettings', () => undefined);
  const call = (requestId: unknown) => ask('ui-call', { requestId, method: 'resetFarmSettings', args: [] });
  // Without a usable id no reply could be matched to its call, so nothing at all is sent back.
  for (const requestId of ['', 'a.b', 7]) expect(await call(requestId)).toEqual([]);
  expect(operation).not.toHaveBeenCalled();
  expect(await call('r1')).toMatchObject([{ ok: true, value: null }]);
});

// Each row holds the method, the page's arguments, and what the operation gets. Fields that aren't
// known are dropped (force, troops, villageId), and a flag counts only as the boolean true, so
// confirmed: 'true' vanishes. Some arguments are reshaped after uiMethods.ts: cancelFarmScout
// hands on 's1', and the operation receives { id: 's1' }.
test.each([
  ['setFarmSettings', [{ a: 1 }], [{ a: 1 }, { reapply: false }]],
  ['setNpcSettings', [{}, { reapply: true, force: true }], [{}, { reapply: true }]],
  ['setTelegramBotToken', [{ token: 1 }], [null]],
  ['saveHeroSettings', [[]], [null]],
  ['setHeroMode', ['live'], [{}]],
  ['getFarmInactiveFinder', [7], [{ filters: {} }]],
  ['cancelFarmScout', ['s1'], [{ id: 's1' }]],
  ['enqueueFarmScout', [{ targetVid: 3, count: 1, troops: 'all' }], [{ targetVid: 3, count: 1 }]],
  [
    'executeCommand',
    ['npcExchange.run-now', { confirmed: true, villageId: '1' }],
    ['npcExchange.run-now', { confirmed: true }],
  ],
  ['executeCommand', ['npcExchange.run-now', { confirmed: 'true' }], ['npcExchange.run-now', {}]],
  ['executeCommand', ['farm.run-now', { confirmed: true }], ['farm.run-now', {}]],
])('%s(%j) passes on %j', async (method, args, passed) => {
  const { ui, runtime, operation } = await serving(method, () => ({}));
  // The run supplies the lease; without it enqueueFarmScout and the run-now commands would be
  // refused before they reach the operation.
  await runtime.start();
  await ui.execute(method, args);
  // Comparing the whole list of calls also proves that there was just one. Fields that are
  // undefined, such as missions, count as absent for toEqual.
  expect(operation.mock.calls).toEqual([passed]);
});

// The runtime is not started, so there is no lease, and hero is missing from the modules. Each
// refusal arrives as the value of a successful call, in the shape that the operation's own
// refusals have.
test.each([
  ['setNpcSettings', [[]], { success: false, error: INVALID, reason: INVALID }],
  ['enqueueFarmScout', [{}], { ok: false, code: NO_GRANT }],
  ['executeCommand', ['farm.run-now'], { success: false, reason: NO_GRANT }],
  ['executeCommand', ['npcExchange.run-now'], { success: false, reason: NO_GRANT }],
  ['executeCommand', ['hero.toggle'], { success: false, reason: 'android-hero-not-allowed' }],
])('without a lease or a hero, %s(%j) never reaches the bot', async (method, args, value) => {
  const { ui, operation } = await serving(method, () => ({}), { modules: ['farm', 'npcExchange'] });
  expect(await ui.execute(method, args)).toEqual({ ok: true, value });
  expect(operation).not.toHaveBeenCalled();
});

// A failure becomes either a refused call, as for getHeroOverview, or a value with the feature's
// own code, as for the farm scout. An inactive finder's answer with data but no view counts as
// failed, and the chatId of a test notification is left out.
test.each([
  ['getHeroOverview', fail, { code: 'android-ui-command-failed' }],
  ['getWorkspaceSharedState', fail, { code: 'android-composition-command-failed' }],
  ['getFarmScoutStatus', fail, { value: { ok: false, code: 'farm-scout-failed' } }],
  ['getFarmInactiveFinder', fail, { value: { ok: false, code: 'farm-inactive-failed' } }],
  ['getFarmInactiveFinder', () => ({ data: {} }), { value: { ok: false, code: 'farm-inactive-failed' } }],
  [
    'sendTestTelegramNotification',
    () => ({ success: true, result: { chatId: 1 } }),
    { value: { success: true, reason: null } },
  ],
])('%s tells no more than it must', async (method, respond, result) => {
  const { ui } = await serving(method, respond);
  expect(await ui.execute(method, [])).toEqual({ ok: 'value' in result, ...result });
});

// Ending the run and switching the modules off are reported apart: in the last row the modules are
// off, yet the failed stop alone makes the whole command unsuccessful.
test.each([
  { respond: () => ({ success: true }), stops: true, reason: null, modulesOff: true },
  {
    respond: () => ({ success: false, reason: 'NETWORK_ERROR' }),
    stops: true,
    reason: 'NETWORK_ERROR',
    modulesOff: false,
  },
  { respond: fail, stops: true, reason: 'command-failed', modulesOff: false },
  { respond: () => ({ success: true }), stops: false, reason: 'android-runtime-stop-failed', modulesOff: true },
])(
  'Stop All succeeds only when the run ended and the modules are off: $reason',
  async ({ respond, stops, ...told }) => {
    const { ui, runtime, bot, facts } = await serving('executeCommand', respond, { modules: [] });
    await runtime.start();
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    // Fails once only, so that later stops, such as the one at the end of the test, work again.
    if (!stops) bot.stop.mockImplementationOnce(fail);
    expect(await ui.execute('executeCommand', ['automation.stop-all'])).toMatchObject({
      value: { success: told.reason === null, ...told },
    });
    // The lease is given up in every row, even when the bot's own stop throws.
    expect(facts.holdsLease).toBe(false);
  },
);

// The first retry starts the run. From then on continue and retry are refused as busy until cancel
// stops it.
test('the question of the world is answered through the runtime, and not while it plays', async () => {
  const { ui, ask, composition, operation } = await serving('retrySessionEstablishment', fail);
  const { clearWorldSelectionRequired } = composition.platformAccess;
  expect(await ui.execute('retrySessionEstablishment', [])).toMatchObject({ value: { ok: true } });
  for (const method of ['continueSessionEstablishment', 'retrySessionEstablishment']) {
    // The status goes out before the reply, also when the change was refused.
    expect(await ask('ui-call', { requestId: 'r1', method, args: [] })).toMatchObject([
      { kind: 'status' },
      { ok: true, value: { ok: false, code: 'session-setup-not-allowed' } },
    ]);
  }
  expect(await ui.execute('cancelSessionEstablishment', [])).toEqual({ ok: true, value: { success: true } });
  // Once for the first retry and once for cancel: the refused retry must leave the question as it
  // is.
  expect(clearWorldSelectionRequired).toHaveBeenCalledTimes(2);
  expect(operation).not.toHaveBeenCalled();
});
