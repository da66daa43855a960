import type { BrowserContext } from 'playwright-core';
import { type BrowserSide, type OpenPages, serveTo } from './browser.ts';
import { createWorld } from './createWorld.ts';
import { createLedger, type HandReport, type Ledger } from './ledger.ts';
import { advanceTo } from './model/time.ts';
import type { World } from './model/types.ts';
import { liftCover, openCover } from './pages/frame/cover.ts';
import { planOf, readScenario, type Scenario } from './scenario.ts';
import { createServer, type Request } from './server.ts';
import { createSwitches, type Switches } from './switches.ts';
import type { Answer } from './visit.ts';

export type PracticeWorldOptions = {
  /** What differs from the default world, or a file that says so. */
  scenario?: Scenario | string | URL;
  /** Milliseconds since 1970; a test's clock stands still until the test moves it. */
  clock?: () => number;
  /** Everything in the world goes so many times faster. */
  pace?: number;
  /** Answers come, and the pages' own timers run, so many times quicker. */
  pagePace?: number;
  /** A file that takes each line of the ledger. */
  ledger?: string;
  domain?: string;
};
export type PracticeWorld = {
  lobbyUrl: string;
  worldUrl: string;
  /** Serves the world to every page of a browser context. */
  attach(context: BrowserContext): Promise<void>;
  /** Serves it to a browser of another kind. Answers the way to stop that. */
  attachThrough(serve: (side: BrowserSide) => Promise<OpenPages>): Promise<() => void>;
  /** Answers a request without a browser. */
  answer(request: Request): Answer;
  /** Everything the game knows, as of now. Tests may change it. */
  state(): World;
  switches: Switches;
  ledger: Ledger;
  /** Lets time pass at once; a page that is open doesn't notice. */
  advance(ms: number): void;
  /** Moves the world's clock on; the world lives through that when it is next asked, open pages when they are shown. */
  skip(ms: number): void;
  /** Moves the countdowns of open pages on by what was skipped. */
  showTime(): Promise<void>;
};

const HEARTBEAT_MS = 250;

export function createPracticeWorld(options: PracticeWorldOptions = {}): PracticeWorld {
  const { scenario = {}, clock = Date.now, pace = 1, pagePace = 1, domain = 'practice.test' } = options;
  const plan = planOf(typeof scenario === 'string' || scenario instanceof URL ? readScenario(scenario) : scenario);
  const ledger = createLedger(options.ledger);
  const world = createWorld({ ...plan, speed: plan.speed * pace }, clock(), ledger);
  const switches = createSwitches(world);
  const hosts = { lobby: `lobby.${domain}`, world: `ts1.${domain}`, otherWorld: `ts2.${domain}` };
  const server = createServer(world, switches, ledger, hosts);
  const browsers = new Set<OpenPages>();
  let advancedMs = 0;
  let skippedMs = 0;

  const catchUp = () => advanceTo(world, clock() + advancedMs + skippedMs);

  const answer = (request: Request): Answer => {
    catchUp();
    return server.answer(request);
  };

  const onHand = (report: HandReport): void => {
    catchUp();
    ledger.write(world.now, { kind: report.event === 'click' ? 'press' : 'hand', ...report });
    const { cover, coverButton } = switches.states().frame;
    if (report.under === 'cover' && cover === 'onNextMove') switches.set({ frame: { cover: 'up' } });
    if (report.event === 'click' && report.element === 'button.verify' && coverButton === 'person') liftCover(switches);
  };

  const attachThrough: PracticeWorld['attachThrough'] = async (serve) => {
    const cover = () => openCover(switches.states());
    const pages = await serve({ domain, answer, onHand, cover, pagePace, skippedMs: () => skippedMs });
    const stopShowing = switches.onChange(pages.showSwitched);
    browsers.add(pages);
    const heartbeat = setInterval(catchUp, HEARTBEAT_MS).unref();
    return () => {
      clearInterval(heartbeat);
      stopShowing();
      browsers.delete(pages);
    };
  };

  switches.set(plan.switches);
  for (const { switches: patch, ...when } of plan.later) switches.set(patch, when);

  return {
    lobbyUrl: `https://${hosts.lobby}/`,
    worldUrl: `https://${hosts.world}`,
    async attach(context) {
      context.on('close', await attachThrough((side) => serveTo(context, side)));
    },
    attachThrough,
    answer,
    state() {
      catchUp();
      return world;
    },
    switches,
    ledger,
    advance(ms) {
      advancedMs += ms;
      catchUp();
    },
    skip(ms) {
      skippedMs += ms;
    },
    async showTime() {
      await Promise.all([...browsers].map((pages) => pages.showTime()));
    },
  };
}
