import { type Bot, SECOND } from './rig.ts';

type StoredJob = {
  status: string;
  dispatchAt: number;
  attackArrivalAt: number;
  completedAt: number | null;
  result: { reason: string | null; step: string | null } | null;
};

/** By then the overview is read, and the dodge only waits. */
const SETTLED_AFTER_MS = 1_500;

export function dodgeJobsOf(bot: Bot): StoredJob[] {
  return Object.values(bot.files.read<{ jobs: Record<string, StoredJob> }>('state/auto-dodge-jobs.json')?.jobs ?? {});
}

/** The rig skips no time while the page is held; a dodge holds it for most of a minute without touching it. */
export async function skipIdleWait(bot: Bot): Promise<void> {
  const holder = bot.pageHolder();
  if (holder?.label !== 'AUTO_DODGE') return;
  const press = bot.presses().at(-1);
  if (!press?.leadsTo.endsWith('tt=1')) return;
  if (press.at < holder.startedAt || bot.now() < press.at + SETTLED_AFTER_MS) return;
  const dispatches = dodgeJobsOf(bot).flatMap(({ status, dispatchAt }) => (status === 'executing' ? dispatchAt : []));
  if (dispatches.length === 0) return;
  bot.stage.clock.jump(Math.min(...dispatches) - SECOND);
  await bot.stage.clock.show();
}
