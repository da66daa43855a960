/*
 * Plays one seed's account from set-up to the last hour and leaves a ledger for the judge. The
 * faults are taken one after another: time passes until one is due, it is lived through, and the
 * owner then looks for halted tasks. That waiting goes through playUntil, which skips idle time
 * and takes stock about once an hour. The bot, the plans and the begin of play are shared by the
 * inner functions, and the onlooker runs beside them in the same world.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { GoldSpendJournalEntry } from '../src/modules/gold/journalEntry.ts';
import { collectedHeapMb } from '../test/rig/heap.ts';
import { skipIdleWait } from '../test/rig/idleDodge.ts';
import { type Bot, HOUR, loadBot, MINUTE } from '../test/rig/rig.ts';
import { type Account, drawAccount } from './account.ts';
import { beginFault, drawFaults, endsALife, type Fault } from './faults.ts';
import { lookOn, slotsOf } from './onlooker.ts';
import { type Plans, removeHaltedTasks, setEverythingUp } from './owner.ts';
import { type Notes, note } from './record.ts';

export type Run = {
  seed: number;
  hours: number;
  /** Takes the scenario, the ledger and the bot's log. */
  folder: string;
};

export const LEDGER_FILE = 'ledger.jsonl';

/** By then the bot has looked again, even if it was on a break. */
const OWNER_LOOKS_AFTER_MS = 50 * MINUTE;

/** Lets the whole bot play the seed's account in skipped time, through the seed's faults. */
export async function play({ seed, hours, folder }: Run): Promise<void> {
  const account = drawAccount(seed, { hours });
  const { scenario } = account;
  const ledger = join(folder, LEDGER_FILE);
  const logFile = join(folder, 'bot.log');
  writeFileSync(join(folder, 'scenario.json'), JSON.stringify(scenario, null, 2));
  // A folder that is kept may hold the files of an earlier run, and its lines must not be judged
  // with the new ones.
  for (const file of [ledger, logFile]) writeFileSync(file, '');

  // The bot is disposed of when play is left, by an error as well.
  await using bot = await loadBot({ scenario, ledger, logFile, pagePace: 20, startsAgain: true });
  const world = bot.world.state();
  // Read before the bot starts, since its own raids would change the last results.
  const unsafe = unsafeTargets(bot);
  await bot.start();
  const plans = await setEverythingUp(bot, account);
  note(world, 'play began', { ...termsOf(account, plans), unsafe });
  lookOn(bot, account, plans);

  const begunAt = bot.now();
  const journalled = new Map<string, string>();
  let life = 1;
  let weighedAt = begunAt;

  for (const fault of drawFaults(seed, hours)) {
    // The time counts from the begin of play, not from the fault before. One that has become due
    // meanwhile follows at once.
    await playUntil(() => bot.now() >= begunAt + fault.afterMs);
    await liveThrough(fault);
    await lookAfterFault();
  }
  await playUntil(() => bot.now() >= begunAt + hours * HOUR);
  // The journal is copied once more after the stop, so gold spent since the last hourly copy is
  // still noted.
  await bot.until(bot.commands.stopBot());
  copyGoldJournal();
  note(bot.world.state(), 'play ended', { goldLeft: world.player.gold });

  async function playUntil(isDone: () => unknown): Promise<void> {
    const goOn = async () => {
      await skipIdleWait(bot);
      // Stock is taken only while nobody holds the page; an hour that is over waits for such a
      // moment.
      if (bot.now() >= weighedAt + HOUR && !bot.pageHolder()) takeStock();
      return isDone();
    };
    // The limit lies an hour beyond the length of the run. The source text of the condition serves
    // as its name.
    await bot.until(goOn, { withinMs: (hours + 1) * HOUR, patienceMs: Infinity, what: String(isDone) });
  }

  async function liveThrough(fault: Fault): Promise<void> {
    const state = { state: 'fault', of: fault.kind } as const;
    let pressesLeft = fault.presses;
    let endsAt = Infinity;
    let end = (): unknown => null;
    const stopCounting = bot.world.ledger.onEntry(({ kind }) => {
      // The fault begins at a press, not at a time: with 3 presses to go, two are let pass, and
      // the third stops the counting and begins it.
      if (kind !== 'press' || --pressesLeft > 0) return;
      stopCounting();
      note(world, 'state began', state);
      endsAt = bot.now() + fault.lastsMs;
      end = beginFault(bot, fault);
    });
    // Until the fault has begun, the end of the run bounds the wait. Afterwards only its own end
    // does, even if that lies later.
    await playUntil(() => bot.now() >= Math.min(endsAt, pressesLeft > 0 ? begunAt + hours * HOUR : Infinity));
    stopCounting();
    // Too few presses came, so the fault did not begin and has no end to note.
    if (pressesLeft > 0) return;
    let isOver = false;
    // Ending a fault may itself take game time, so play goes on beside it. The flag is set on
    // failure too; otherwise playUntil would wait on for an end that has already failed.
    const ending = Promise.resolve(end()).finally(() => (isOver = true));
    await Promise.all([ending, playUntil(() => isOver)]);
    if (endsALife(fault.kind)) life += 1;
    note(bot.world.state(), 'state ended', state);
  }

  async function lookAfterFault(): Promise<void> {
    const looksAt = Math.min(bot.now() + OWNER_LOOKS_AFTER_MS, begunAt + hours * HOUR);
    await playUntil(() => bot.now() >= looksAt && !bot.pageHolder());
    for (const removal of await removeHaltedTasks(bot, account, plans)) note(world, 'task removed by force', removal);
  }

  /** The world and the rig lie in the same heap: what they have kept of the past hour goes first. */
  function takeStock(): void {
    // The order matters: the journal is copied and the kept past dropped before the heap is
    // weighed, so that the figure does not grow with the records of the rig.
    weighedAt = bot.now();
    copyGoldJournal();
    bot.log.length = 0;
    bot.world.ledger.forget();
    note(world, 'heap weighed', { life, megabytes: collectedHeapMb() });
  }

  function copyGoldJournal(): void {
    const journal = bot.files.read<{ entries: GoldSpendJournalEntry[] }>('config/goldSpendJournal.json');
    for (const { id, gold, outcome } of journal?.entries ?? []) {
      // The whole journal is read each time, so an entry is noted when it is new or its outcome
      // has changed.
      if (journalled.get(id) !== outcome) note(world, 'gold journalled', { id, gold, outcome });
      journalled.set(id, outcome);
    }
  }
}

function termsOf({ villages, refuge, gold, canFinish }: Account, plans: Plans): Omit<Notes['play began'], 'unsafe'> {
  const approved: Notes['play began']['approved'] = {};
  for (const [village, actions] of Object.entries(plans)) {
    const levels: Record<string, number> = {};
    for (const action of actions) {
      // Two tasks that raise the same slot to 3 and then to 8 leave 8.
      for (const slot of slotsOf(action)) levels[slot] = Math.max(levels[slot] ?? 0, action.targetLevel);
    }
    approved[village] = levels;
  }
  return { villages: villages.map(({ id, dodges }) => ({ id, dodges })), refuge, gold, canFinish, approved };
}

function unsafeTargets({ world }: Bot) {
  return world
    .state()
    .farmLists.flatMap(({ targets }) => targets)
    .filter(({ active, lastRaid }) => !active || (lastRaid && lastRaid.result !== 'won'))
    .map(({ x, y }) => ({ x, y }));
}
