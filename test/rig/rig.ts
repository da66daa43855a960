import { appendFileSync } from 'node:fs';
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { BrowserContext, Page } from 'playwright-core';
import type { HostServices } from '../../src/composition/host.ts';
import type { ControlCommandName } from '../../src/control/controlCommands.ts';
import type { ActivityEvent } from '../../src/core/activityFeed.ts';
import type { PageLockOptions } from '../../src/core/pageLock.ts';
import type { ViewName } from '../../ui/shell/views.ts';
import type { LedgerEntry } from '../../world/ledger.ts';
import { createDataFolder } from './folder.ts';
import { beginLife, type LifeSetting } from './life.ts';
import { createStage, type Limits, type Stage, type StageSetting } from './stage.ts';

export { DAY, HOUR, MINUTE, SECOND } from './stage.ts';

export type BotSetting = StageSetting & {
  /** How many times quicker than a person's the hand is: 50, unless this says otherwise. */
  pace?: number;
  /** Changes the configuration of every life, once it is composed: for what no owner can set. */
  tune?: LifeSetting['tune'];
  /** What lies in the data folder at first, by its name there: `'config/farm.json'`. */
  files?: Readonly<Record<string, unknown>>;
  /** All the environment that the program sees. */
  env?: NodeJS.ProcessEnv;
  /** No world is chosen yet. */
  isNewcomer?: boolean;
  /** How long `until` waits by the bot's date where nothing else is said: two hours, unless this says otherwise. */
  withinMs?: number;
  /** After a crash the bot is started again, as the program's window does it; without this it stays as it ended. */
  startsAgain?: boolean;
  /** An X display: its windows open there, as the owner's do. */
  display?: string;
  desktop?: Partial<HostServices>;
  /** Answers what the program fetches; without one, only this machine is reached. */
  fetch?: typeof fetch;
  /** How many of its requests the other side keeps waiting on purpose: time passes beside those. */
  countHeldRequests?: () => number;
  /** What its package.json says beyond the checkout's. */
  manifest?: object;
  /** Another device in the world and the time of this bot. */
  beside?: { stage: Stage };
  /** Takes every line of its console, with its date. */
  logFile?: string;
  onBrowserOpen?: (context: BrowserContext) => unknown;
};

/** The whole program as it is composed, in a practice world, with a data folder of its own. */
export type Bot = Awaited<ReturnType<typeof loadBot>>;

/** For `tune`: after the scan with which every run begins, attacks are looked for only a few times a day. */
export const seldomScans: LifeSetting['tune'] = ({ attackDetection }) => {
  attackDetection.baseScanIntervalMinSeconds = 6 * 3_600;
  attackDetection.baseScanIntervalMaxSeconds = 7 * 3_600;
};

const KEPT_LINES = 5_000;
const TOLD_LINES = 30;

/** A bot that plays: it has entered the game and knows its villages. */
export async function startBot(setting: BotSetting = {}): Promise<Bot> {
  const bot = await loadBot(setting);
  try {
    await bot.start();
    return bot;
  } catch (error) {
    await bot[Symbol.asyncDispose]();
    throw error;
  }
}

/** A bot that is still stopped. */
export async function loadBot(setting: BotSetting = {}) {
  const stage = setting.beside?.stage ?? createStage(setting);
  const { world, clock } = stage;
  const files = createDataFolder(new URL(world.worldUrl).hostname);
  const log: string[] = [];
  const savedTexts: Parameters<HostServices['saveText']>[0][] = [];
  let refusedWrites: RegExp | null = null;
  let playsSince = world.ledger.entries().at(-1);

  const chosen = { wuid: '7b1e0c52-practice-1', name: 'Practice 1', gameWorldUrl: world.worldUrl };
  if (!setting.isNewcomer)
    files.write('config/selectedWorld.json', { ...chosen, avatarName: world.state().player.name });
  for (const [name, content] of Object.entries(setting.files ?? {})) files.write(name, content);

  const desktop: LifeSetting['desktop'] = {
    confirm: async () => false,
    reviewSignIn: async () => null,
    tellSignInUndecided() {},
    chooseFile: async () => null,
    openInBrowser: async () => false,
    async saveText(file) {
      savedTexts.push(file);
      return file.fileName;
    },
    ...setting.desktop,
  };
  const lifeSetting: LifeSetting = {
    stage,
    desktop,
    folder: files.path(),
    scratch: files.scratch,
    print,
    pace: setting.pace ?? 50,
    tune: (config) => setting.tune?.(config),
    startsAgain: setting.startsAgain ?? false,
    display: setting.display,
    env: { QUELMAR_CONTROL_PORT: '0', QUELMAR_LIFECYCLE_CONTROL_PORT: '0', ...setting.env },
    fetch: setting.fetch ?? fetchOnThisMachine,
    countHeldRequests: setting.countHeldRequests ?? (() => 0),
    manifest: setting.manifest ?? {},
    isWriteRefused: (path) => refusedWrites?.test(path) ?? false,
    onBrowserOpen: (context) => setting.onBrowserOpen?.(context),
  };
  let life = await beginLife(lifeSetting);

  return {
    stage,
    world,
    files,
    desktop,
    savedTexts,
    start,
    until,
    /** The latest lines of its console, through all its lives. */
    log,
    /** Its date, which is not the test's once time was skipped. */
    now: clock.now,
    pass: stage.pass,

    /** The command object, as the control page has it. */
    get commands() {
      return life.backEnd.commandObject;
    },
    /** What `index.ts` exports, and its `foundation`: the configuration, inspection mode, the breaks. */
    get backEnd() {
      return life.backEnd;
    },
    /** The page that shows the game. */
    get tab(): Page {
      const tab = life.tab();
      if (!tab) throw failure('The bot has no browser open.');
      return tab;
    },
    status: () => life.backEnd.botApplication.getStatus(),
    /** The process-wide few of this life: its hand's pace, its time source. */
    get program() {
      return life.program;
    },

    /** Runs a command and answers its result; a refusal is a failure. */
    async run(name: ControlCommandName, options?: { villageId?: string; confirmed?: boolean }): Promise<unknown> {
      const answer = await life.backEnd.commandObject.executeCommand(name, options);
      if (!answer.success) throw failure(`"${name}" was refused: ${answer.reason}`);
      return answer.result;
    },
    /** What it told its owner, the first first. */
    async activity(kind?: string): Promise<ActivityEvent[]> {
      const { events } = await life.backEnd.commandObject.getActivityJournal();
      return events.filter((event) => kind === undefined || event.kind === kind).reverse();
    },
    alerts: async () => (await life.backEnd.commandObject.getActivitySnapshot()).alerts,

    /** The facts of every such change in the world, each with its time. */
    changes: (name: string): Readonly<Record<string, unknown> & { at: number }>[] =>
      world.ledger.of('change').flatMap(({ change, facts, at }) => (change === name ? { ...facts, at } : [])),
    /** Every press since it first played. */
    presses() {
      const entries = world.ledger.entries();
      return entries.slice(playsSince ? entries.indexOf(playsSince) + 1 : 0).filter((entry) => entry.kind === 'press');
    },
    /** What a hand did, moves included, while a cover or a dialog lay over the page. */
    touchesUnder: (cover: 'cover' | 'dialog') =>
      [...world.ledger.of('press'), ...world.ledger.of('hand')].filter(({ under }) => under === cover),

    /** Holds the game page as one more module would. */
    withPage: <T>(work: () => T | Promise<T>, options?: PageLockOptions) =>
      life.program.pageLock.withPageLock(work, options),
    /** Resolves when nobody holds the page or waits for it: after a start, when the first looks around are over. */
    async atRest(): Promise<void> {
      await nextTurn();
      await life.program.pageLock.whenIdle();
    },
    pageHolder: () => life.program.pageLock.getPageLockSnapshot().holder,

    /** The real control page on this bot, at a screen. It closes when the life ends. */
    async screen(view: ViewName = 'dashboard'): Promise<Page> {
      const page = await life.screen();
      await page.locator(`.nav-item[data-view="${view}"]`).click();
      return page;
    },

    /** The disk is full for files whose path matches; null ends that. */
    refuseWrites(paths: RegExp | null): void {
      refusedWrites = paths;
    },
    /** Ends it at once, as a power cut would: it writes and presses nothing more. */
    kill: () => life.kill(),
    /** Only its browser dies. */
    killBrowser: () => life.killBrowser(),
    /** Lets time pass, and kills it as the world writes such a line: before any page hears of that. */
    async killAt(isMoment: (entry: LedgerEntry) => boolean, limits?: Limits): Promise<void> {
      const doomed = life;
      const stopWatching = world.ledger.onEntry((entry) => !doomed.isOver() && isMoment(entry) && doomed.kill());
      await until(doomed.isOver, { ...limits, what: String(isMoment) }).finally(stopWatching);
      await doomed.kill();
    },
    /** Ends the program in good order, unless it was killed, and loads it anew on the same folder. */
    async restart({ afterMs = 0, stopped = false } = {}): Promise<void> {
      await life.shutDown();
      await stage.pass(afterMs);
      life = await beginLife(lifeSetting);
      if (!stopped) await start();
    },

    async [Symbol.asyncDispose]() {
      await life.kill();
      files.remove();
    },
  };

  async function start(): Promise<void> {
    const isFirst = world.ledger.entries().at(-1) === playsSince;
    const { state, lastError } = (await life.backEnd.commandObject.startBot()).bot;
    if (state !== 'running') throw failure(`The bot did not start: ${state}, ${lastError}`);
    if (isFirst) playsSince = world.ledger.entries().at(-1);
  }

  /** Lets time pass until the condition answers something or the promise has settled, and answers that. */
  async function until<T>(goal: Promise<T>, limits?: Limits): Promise<T>;
  async function until<T>(goal: () => T | Promise<T>, limits?: Limits & { what?: string }): Promise<NonNullable<T>>;
  async function until(goal: Promise<unknown> | (() => unknown), limits: Limits & { what?: string } = {}) {
    if (typeof goal !== 'function') {
      let isSettled = false;
      const settle = () => (isSettled = true);
      goal.then(settle, settle);
      await until(() => isSettled, { ...limits, what: 'an answer' });
      return goal;
    }
    const begunAt = clock.now();
    const answer = await stage.until(goal, { withinMs: setting.withinMs, ...limits });
    if (answer) return answer;
    throw failure(`Waited in vain for ${Math.round((clock.now() - begunAt) / 1_000)} s: ${limits.what ?? goal}`);
  }

  function print(line: string): void {
    if (log.push(line) > KEPT_LINES) log.splice(0, KEPT_LINES / 10);
    const dated = () => `${new Date(clock.now()).toISOString().slice(5, 23)} ${line}\n`;
    if (process.env.RIG_LOG) process.stderr.write(dated());
    if (setting.logFile) appendFileSync(setting.logFile, dated());
  }

  function failure(message: string): Error {
    return new Error([message, 'The bot said last:', ...log.slice(-TOLD_LINES)].join('\n'));
  }
}

const fetchOnThisMachine: typeof fetch = async (request, options) => {
  const { hostname } = new URL(request instanceof Request ? request.url : request);
  if (!['127.0.0.1', 'localhost', '[::1]'].includes(hostname)) throw new TypeError('fetch failed');
  return fetch(request, options);
};
