import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { LocalOperationalState } from '../../application/moduleSwitches.ts';
import type { NotifyWebAction } from '../../application/workspace/webAccess/headsUp.ts';
import type { WriteRequest } from '../../application/workspace/webAccess/relay/terms.ts';
import { WEB_MEMBER_GRANT_CODES, type WebGrant } from '../../modules/controlPlane/answers/webGrants.ts';
import type { PolicyMember } from '../../modules/controlPlane/answers/webRelay.ts';
import { COMMAND_EVENTS, COMMAND_OPERATIONS, createCommandObject } from '../commandObject.ts';
import { createRelayDispatcher } from './relayDispatcher.ts';
import { toWireValue } from './wireValue.ts';

const GOLD = { enabled: true, dailyCapGold: 50, reserveGold: 20, secondEntryWaitMinutes: 30 };
const ALL_DANGERS = ['bot-lifecycle', 'build-queue-clear', 'gold', 'autododge-live', 'hero-live'];
const DONE = { ok: true, value: { success: true } };
const refused = (code: string) => ({ ok: false, code: `web-relay-${code}` });

beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));
afterEach(() => void vi.restoreAllMocks().useRealTimers());

/** The owner without a word; with rights, a member. */
function callerWith(rights?: Partial<PolicyMember>) {
  const member = {
    memberId: 'dana',
    role: 'DUAL',
    enabled: true,
    grants: [],
    mayEditSettings: true,
    ...rights,
  } as const;
  const switches = { viewEnabled: true, controlEnabled: true, revision: 1 };
  return {
    actor: rights ? { memberId: 'dana', role: 'DUAL' } : { memberId: 'olive', role: 'OWNER' },
    policy: { switches, approvedSessions: 1, revision: 1, members: [member] },
  };
}

function setUp({ isLive = false, isOn = false } = {}) {
  const mode = isLive ? 'live' : 'dry-run';
  const reads: Record<string, unknown> = {
    getNpcSettings: { settings: { dailyMaxSpendGold: 9 } },
    getBuildGoldSettings: { settings: GOLD },
    getHeroOverview: { mode },
    getMarketSettings: { settings: { enabled: isOn, mode, offersMode: 'off' } },
    getWorkspaceSharedState: { operational: { mayEdit: true }, settings: { mayEdit: true } },
  };
  const switches: LocalOperationalState = {
    modules: { farm: isOn, build: isOn, military: isOn, hero: isOn, npc: isOn, autoDodge: isOn, attackDetection: isOn },
    autoDodgeMode: isLive ? 'live' : 'confirm-dry-run',
  };
  const run = vi.fn(async (_name: string): Promise<unknown> => DONE.value);
  const targets = Object.keys(COMMAND_OPERATIONS).map((name) => [name, () => reads[name] ?? run(name)]);
  const commands = createCommandObject(Object.fromEntries(targets));
  const notifyWebAction = vi.fn<NotifyWebAction>(async () => ({ ok: true }));
  const dispatcher = createRelayDispatcher({
    getBot: () => ({ commands, readSwitches: () => switches }),
    toWireValue: (value) => toWireValue(value, { credentials: ['hunter2-game'], names: ['Marcus'] }),
    notifyWebAction,
  });
  let keys = 0;

  return {
    run,
    switches,
    notifyWebAction,
    read: (channel: string, caller: object = callerWith()) => dispatcher.dispatch({ channel, args: [], ...caller }),
    write: (channel: string, args: unknown = [], more: Partial<WriteRequest> & { confirmed?: string[] } = {}) =>
      dispatcher.dispatchWrite({
        channel,
        args,
        controlEnabled: true,
        write: { key: `write-key-${keys++}`, confirmed: more.confirmed },
        ...callerWith(),
        ...more,
      }),
  };
}

test('tokens, proxy, files, updates, membership and web access are out of reach, and no read changes anything', async () => {
  const { read, write, run } = setUp();
  const names = [...Object.keys(COMMAND_OPERATIONS), ...COMMAND_EVENTS, 'constructor', '__proto__'];
  const closed = /Telegram|Proxy|[eE]xport|[iI]mport|Update|Dual|Web|World|Session|^on|constructor|__/;
  for (const name of names.filter((one) => closed.test(one))) {
    expect([name, await read(name), await write(name)]).toEqual([name, ...Array(2).fill(refused('channel-refused'))]);
  }
  for (const name of names) await read(name);
  expect(run.mock.calls.flat().filter((name) => !name.startsWith('get'))).toEqual([]);
});

test.each<{ why: string; more: Partial<WriteRequest>; code: string; channel?: string; args?: unknown }>([
  { why: 'nobody', more: { actor: undefined }, code: 'permission-denied' },
  { why: 'the owner under an old policy', more: { policy: null }, code: 'permission-denied' },
  {
    why: 'the owner while nobody may look',
    more: { policy: { ...callerWith().policy, switches: { viewEnabled: false, controlEnabled: true, revision: 1 } } },
    code: 'permission-denied',
  },
  { why: 'one who only calls himself owner', more: { actor: 'OWNER' }, code: 'permission-denied' },
  { why: 'the owner while control is off', more: { controlEnabled: false }, code: 'control-disabled' },
  { why: 'a member without the grant', more: callerWith({ grants: ['actions.farm'] }), code: 'permission-denied' },
  {
    why: 'a member without web access',
    more: callerWith({ grants: ['settings.farm'], enabled: false }),
    code: 'permission-denied',
  },
  {
    why: 'a member who may not edit settings',
    more: callerWith({ grants: ['settings.farm'], mayEditSettings: false }),
    code: 'permission-denied',
  },
  { why: 'one without a key', more: { write: {} }, code: 'args-refused' },
  { why: 'one with wrong arguments', more: {}, args: ['patch'], code: 'args-refused' },
  { why: 'an unknown command', more: {}, channel: 'executeCommand', args: ['toString'], code: 'channel-refused' },
  {
    why: 'one who would redirect the alerts',
    more: {},
    channel: 'setAttackProtectionSettings',
    args: [{ telegramChatIds: ['1'] }],
    code: 'args-refused',
  },
  {
    why: 'the market going live',
    more: {},
    channel: 'setMarketSettings',
    args: [{ mode: 'live' }],
    code: 'args-refused',
  },
])('a write of $why is refused', async ({ more, code, channel = 'setFarmSettings', args = [{}] }) => {
  const { write, run } = setUp();
  expect(await write(channel, args, { ...more, confirmed: ALL_DANGERS })).toEqual(refused(code));
  expect(run).not.toHaveBeenCalled();
});

test.each<[channel: string, args: unknown[], danger: string | null, state?: Parameters<typeof setUp>[0]]>([
  ['startBot', [], 'bot-lifecycle'],
  ['stopBot', [], 'bot-lifecycle'],
  ['clearBotBuildQueue', [{}], 'build-queue-clear'],
  ['executeCommand', ['npcExchange.run-now'], 'gold'],
  ['executeCommand', ['npcExchange.auto.toggle'], 'gold'],
  ['executeCommand', ['npcExchange.auto.toggle'], null, { isOn: true }],
  ['setNpcSettings', [{ dailyMaxSpendGold: '1e3' }], 'gold'],
  ['setNpcSettings', [{ dailyMaxSpendGold: null }], 'gold'],
  ['setNpcSettings', [{ dailyMaxSpendGold: 3 }], null],
  ['setNpcSettings', [{ scheduleMode: 'timer' }], null],
  ['resetNpcSettings', [], 'gold'],
  ['setBuildGoldSettings', [{ ...GOLD, reserveGold: 0 }], 'gold'],
  ['setBuildGoldSettings', [{ ...GOLD, dailyCapGold: 10 }], null],
  ['setBotBuildTaskFinishWithGold', [{ finishWithGold: true }], 'gold'],
  ['setBotBuildTaskFinishWithGold', [{ finishWithGold: false }], null],
  ['queueBuildTemplateProposal', [{ approvalRecord: { templateSnapshot: { finishWithGold: true } } }], 'gold'],
  ['setAttackProtectionSettings', [{ autoDodgeMode: 'live' }], 'autododge-live'],
  ['setAttackProtectionSettings', [{ attackDetectionEnabled: true }], 'autododge-live', { isLive: true }],
  ['setAttackProtectionSettings', [{ autoDodgeMode: 'live' }], null, { isLive: true }],
  ['executeCommand', ['autoDodge.toggle'], 'autododge-live', { isLive: true }],
  ['executeCommand', ['autoDodge.toggle'], null],
  ['setHeroMode', [{ mode: 'live' }], 'hero-live'],
  ['setHeroMode', [{ mode: 'dry-run' }], null, { isLive: true }],
  ['executeCommand', ['hero.toggle'], 'hero-live', { isLive: true }],
  ['executeCommand', ['hero.toggle'], null, { isLive: true, isOn: true }],
  ['saveHeroSettings', [{ oases: { enabled: true } }], 'hero-live', { isLive: true }],
  ['setMarketSettings', [{ mode: 'live', donorReservePercent: 5 }], null, { isLive: true, isOn: true }],
])('%s %j is dangerous as: %s (%j)', async (channel, args, danger, state) => {
  const { write, run, notifyWebAction } = setUp(state);
  const notifyMemberAction = vi.fn<NotifyWebAction>(async () => ({ ok: true }));
  const asMember = (grants: readonly WebGrant[], confirmed: string[]) =>
    write(channel, args, { ...callerWith({ grants }), confirmed, notifyMemberAction });
  const otherGrants = WEB_MEMBER_GRANT_CODES.filter((grant) => grant !== `danger.${danger}`);
  const otherDangers = ALL_DANGERS.filter((kind) => kind !== danger);

  if (danger) {
    expect(await asMember(otherGrants, [danger])).toEqual(refused('permission-denied'));
    expect(await write(channel, args, { confirmed: otherDangers })).toEqual(refused('confirmation-required'));
    expect(run).not.toHaveBeenCalled();
  }
  const confirmed = danger ? [danger] : [];
  expect([await asMember(WEB_MEMBER_GRANT_CODES, confirmed), await write(channel, args, { confirmed })]).toEqual([
    DONE,
    DONE,
  ]);
  const told = confirmed.map((kind) => [kind, 'ok']);
  expect([notifyMemberAction.mock.calls, notifyWebAction.mock.calls]).toEqual([told, told]);
});

test('a write runs once for its key, also when it is slow, and Stop All goes past it', async () => {
  vi.useFakeTimers();
  const { write, run, switches } = setUp({ isOn: true });
  const toggle = (name: string) => write('executeCommand', [name], { write: { key: 'the-one-key' } });
  run.mockImplementationOnce(() => vi.waitUntil(() => !switches.modules.npc, 60_000).then(() => DONE.value));

  const first = toggle('npcExchange.auto.toggle');
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await first).toEqual(refused('outcome-pending'));
  expect(await write('executeCommand', ['npcExchange.auto.toggle'])).toEqual(refused('busy'));
  expect(await write('stopAllAutomation', [], callerWith({ grants: [] }))).toEqual(DONE);

  switches.modules.npc = false;
  expect(await toggle('npcExchange.auto.toggle')).toEqual(DONE);
  expect(await toggle('farm.toggle')).toEqual(refused('idempotency-mismatch'));
  expect(run.mock.calls.flat()).toEqual(['executeCommand', 'stopAllAutomation']);
});

test('a write that asked for its confirmation runs under the same key; one that failed is not run again', async () => {
  const { write, run, notifyWebAction } = setUp();
  const stop = (confirmed: string[]) => write('stopBot', [], { write: { key: 'the-one-key', confirmed } });
  run.mockRejectedValue(new Error('half done'));
  expect(await stop([])).toEqual(refused('confirmation-required'));
  await expect(stop(['bot-lifecycle'])).rejects.toThrow();
  await expect(stop(['bot-lifecycle'])).rejects.toThrow();
  expect([run.mock.calls.length, notifyWebAction.mock.calls]).toEqual([1, [['bot-lifecycle', 'failed']]]);
});

test('a reader gets no secret, and his own right in place of the device’s', async () => {
  const { read, run } = setUp();
  run.mockResolvedValueOnce({
    village: 'Marcus town',
    note: 'typed hunter2-game',
    telegramChatIds: ['4711'],
    message: 'Marcus sent Authorization: Bearer abcdefghijklmnopqrstuvwxyz',
  });
  const { value } = { value: null, ...(await read('getLogHistory')) };
  expect(value).toEqual({ village: 'Marcus town', note: 'typed [REDACTED]', message: expect.any(String) });
  expect(JSON.stringify(value)).not.toMatch(/Marcus sent|abcdefgh/);

  run.mockResolvedValueOnce({ big: 1n });
  expect(await read('getBotStatus')).toEqual(refused('unserializable'));
  expect(await read('getBotStatus', callerWith({ enabled: false }))).toEqual(refused('permission-denied'));
  expect(await read('workspace:shared-state:get', callerWith({ mayEditSettings: false }))).toMatchObject({
    value: { operational: { mayEdit: false }, settings: { mayEdit: false } },
  });
});
