import { expect } from 'vitest';
import type { AutoDodgeMode } from '../src/config/protection.ts';
import type { MarchPlan } from '../world/scenario.ts';
import { dodgeJobsOf, skipIdleWait } from './rig/idleDodge.ts';
import { type BotSetting, loadBot } from './rig/rig.ts';

export type DodgeSetting = BotSetting & { incoming: MarchPlan[]; mode?: AutoDodgeMode; leadSeconds?: number };

export const OAKFORD = 20001;
export const MILLBROOK = 20002;
/** Has no dodge target at first. */
export const STONEHILL = 20003;
/** An oasis without animals, half an hour away. */
export const REFUGE = { x: -13, y: 3 };

/** An army that kills every soldier it meets. */
export const attackOn = (on: number, travelsSeconds: number, plan: Partial<MarchPlan> = {}): MarchPlan => ({
  on,
  from: { x: -3, y: 12 },
  kind: 'attack',
  troops: { t1: 20_000 },
  travelsSeconds,
  ...plan,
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
  const setAll = async (autoDodgeMode = mode) => {
    const saved = await bot.commands.setAttackProtectionSettings({
      autoDodgeMode,
      sendBeforeAttackSecondsMin: leadSeconds - 1,
      sendBeforeAttackSecondsMax: leadSeconds,
      targetsByVillageId: { [OAKFORD]: REFUGE, [MILLBROOK]: REFUGE },
    });
    expect(saved).toMatchObject({ success: true });
  };
  await setAll();
  await bot.start();
  await bot.run('autoDodge.toggle');

  const jobs = () => dodgeJobsOf(bot).sort((a, b) => a.attackArrivalAt - b.attackArrivalAt);
  /** Like `until`, and skips the dodge's wait on the overview too. */
  const hurryUntil = <T>(goal: () => T) =>
    bot.until(async () => {
      await skipIdleWait(bot);
      return goal();
    });
  return Object.assign(bot, {
    jobs,
    messages,
    /** The owner sets up the dodge again. */
    setAll,
    hurryUntil,
    /** Lets time pass until the job of the attack that lands first, second … has ended. */
    untilEnded: (index = 0) => hurryUntil(() => jobs().find((job, place) => place === index && job.completedAt)),
    confirms: () => bot.presses().filter(({ element }) => element.includes('confirmSendTroops')),
    raids: () => bot.changes('troops set out').filter(({ kind, village }) => kind === 'raid' && village !== null),
    dodgeAlerts: () => messages.filter((text) => text.includes('AutoDodge')),
  });
}
