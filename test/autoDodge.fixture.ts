import { expect } from 'vitest';
import type { AutoDodgeMode } from '../src/config/protection.ts';
import type { MarchPlan } from '../world/scenario.ts';
import { type Bot, type BotSetting, loadBot, SECOND } from './rig/rig.ts';

export type DodgeSetting = BotSetting & { incoming: MarchPlan[]; mode?: AutoDodgeMode; leadSeconds?: number };

type StoredJob = {
  status: string;
  dispatchAt: number;
  attackArrivalAt: number;
  completedAt: number | null;
  result: { reason: string | null; step: string | null } | null;
};

export const OAKFORD = 20001;
export const MILLBROOK = 20002;
/** An oasis without animals, half an hour away. */
export const REFUGE = { x: -13, y: 3 };

/** By then the overview is read, and the dodge only waits. */
const SETTLED_AFTER_MS = 1_500;

/** An army that kills every soldier it meets. */
export const attackOn = (on: number, travelsSeconds: number, plan: Partial<MarchPlan> = {}): MarchPlan => ({
  ...{ on, from: { x: -3, y: 12 }, kind: 'attack', troops: { t1: 20_000 }, travelsSeconds, ...plan },
});

/** A playing bot whose owner has set the dodge up and switched it on, and what his phone is told. */
export async function startDodging({ incoming, mode = 'live', leadSeconds = 60, ...setting }: DodgeSetting) {
  const messages: string[] = [];
  const bot = await loadBot({
    pagePace: 20,
    ...setting,
    scenario: { ...(typeof setting.scenario === 'object' && setting.scenario), incoming },
    env: { TELEGRAM_BOT_TOKEN: '123456:practice', TELEGRAM_CHAT_ID: '42' },
    async fetch(_address, request) {
      messages.push(JSON.parse(String(request?.body)).text);
      return Response.json({ ok: true, result: { message_id: messages.length } });
    },
  });
  const saved = await bot.commands.setAttackProtectionSettings({
    autoDodgeMode: mode,
    sendBeforeAttackSecondsMin: leadSeconds - 1,
    sendBeforeAttackSecondsMax: leadSeconds,
    targetsByVillageId: { [OAKFORD]: REFUGE, [MILLBROOK]: REFUGE },
  });
  expect(saved).toMatchObject({ success: true });
  await bot.start();
  await bot.run('autoDodge.toggle');

  const jobs = () => jobsOf(bot).sort((a, b) => a.attackArrivalAt - b.attackArrivalAt);
  /** Like `until`, and skips the dodge's wait on the overview too. */
  const hurryUntil = <T>(goal: () => T) =>
    bot.until(async () => {
      await skipIdleWait(bot);
      return goal();
    });
  return Object.assign(bot, {
    jobs,
    hurryUntil,
    /** Lets time pass until the job of the attack that lands first, second … has ended. */
    untilEnded: (index = 0) => hurryUntil(() => jobs().find((job, place) => place === index && job.completedAt)),
    confirms: () => bot.presses().filter(({ element }) => element.includes('confirmSendTroops')),
    raids: () => bot.changes('troops set out').filter(({ kind, village }) => kind === 'raid' && village !== null),
    dodgeAlerts: () => messages.filter((text) => text.includes('AutoDodge')),
  });
}

function jobsOf(bot: Bot): StoredJob[] {
  return Object.values(bot.files.read<{ jobs: Record<string, StoredJob> }>('state/auto-dodge-jobs.json')?.jobs ?? {});
}

/** The rig skips no time while the page is held; a dodge holds it for most of a minute without touching it. */
export async function skipIdleWait(bot: Bot): Promise<void> {
  const holder = bot.pageHolder();
  const press = bot.presses().at(-1);
  if (holder?.label !== 'AUTO_DODGE' || !press?.leadsTo.endsWith('tt=1')) return;
  if (press.at < holder.startedAt || bot.now() < press.at + SETTLED_AFTER_MS) return;
  const dispatches = jobsOf(bot).flatMap(({ status, dispatchAt }) => (status === 'executing' ? dispatchAt : []));
  bot.stage.clock.jump(Math.min(...dispatches) - SECOND);
  await bot.stage.clock.show();
}
