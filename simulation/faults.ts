/*
 * Draws a timetable of troubles from a seed and brings each of them on a running bot. Starting a
 * fault sets it off at once and hands back a function that ends it, which the caller keeps until
 * the trouble has lasted long enough. Most troubles are switches in the simulated world or a
 * handler between browser and game; the others crash the tab, kill the browser or end the program.
 * What is thrown at the bot and when comes from the seed and the length of the run.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Route } from 'playwright-core';
import { type Bot, HOUR, MINUTE } from '../test/rig/rig.ts';
import type { StatePatch } from '../world/switches.ts';
import { createChance } from './chance.ts';
import { switchOnAgain } from './owner.ts';

/**
 * The names come from the table itself, so a new entry there is drawn by the timetable without
 * further registration.
 */
export type FaultKind = keyof typeof FAULTS;

/** It waits for some presses after its time, so that it falls into the middle of somebody's work. */
export type Fault = { kind: FaultKind; afterMs: number; presses: number; lastsMs: number };

/** Begins at once, and answers how it ends. */
type Trouble = (bot: Bot) => () => unknown;

const CALM_BETWEEN_MS = 1.5 * HOUR;

const FAULTS = {
  cover: switched({ frame: { cover: 'up' } }, { frame: { cover: 'down' } }),
  'cover under the pointer': switched({ frame: { cover: 'onNextMove' } }, { frame: { cover: 'down' } }),
  'unknown dialog': switched({ frame: { dialog: 'news' } }, { frame: { dialog: 'none' } }),
  'lost session': onNextPage({ login: { session: 'lost' } }),
  'page without styles': onNextPage({ frame: { styles: 'missing' } }),
  'deaf page': onNextPage({ frame: { presses: 'unheard' } }),
  'deaf lobby'({ world }) {
    world.switches.set({ login: { session: 'lost' } }, { pages: 1 });
    world.switches.set({ login: { signedOutTo: 'lobby' }, frame: { presses: 'unheard' } }, { pages: 2 });
    return () => {};
  },
  'reset connections': onTheLine((route) => route.abort('connectionreset')),
  'bad gateway': onTheLine((route) => route.fulfill({ status: 502, contentType: 'text/html', body: '<h1>502</h1>' })),
  'slow pages': pagesTake(2_500),
  'very slow pages': pagesTake(9_000),
  'crashed page'({ tab }) {
    // The navigation starts now and its rejection is turned into null, so ending the fault merely
    // waits until the attempt is over.
    const crashed = tab.goto('chrome://crash').catch(() => null);
    return () => crashed;
  },
  'dead browser'(bot) {
    const killed = bot.killBrowser();
    return () => killed;
  },
  // The shutdown already runs when its promise is passed on; only the way back up waits for the
  // fault's end.
  restart: (bot) => restarted(bot, bot.backEnd.shutDown()),
  'power cut': (bot) => restarted(bot, bot.kill()),
} satisfies Record<string, Trouble>;

const isFaultKind = (name: string): name is FaultKind => Object.hasOwn(FAULTS, name);

/**
 * These kinds may be drawn only in the first third of a run.
 */
export const endsALife = (kind: FaultKind): boolean => kind === 'restart' || kind === 'power cut';

export const beginFault = (bot: Bot, { kind }: Fault): (() => unknown) => FAULTS[kind](bot);

/** Every kind in turn. The program is ended only in the first third, so that its last life shows what the heap does. */
export function drawFaults(seed: number, hours: number): Fault[] {
  // The inverted seed gives another sequence than a chance made from the seed itself.
  const chance = createChance(~seed);
  const faults: Fault[] = [];
  let kinds: FaultKind[] = [];
  for (
    let afterMs = CALM_BETWEEN_MS;
    afterMs < (hours - 1) * HOUR;
    afterMs += CALM_BETWEEN_MS + chance.between(0, HOUR)
  ) {
    // In a run of 24 hours faults fall between 1.5 and 23 hours, and those before hour 8 count as
    // early.
    const isEarly = afterMs < (hours * HOUR) / 3;
    // A new round begins only when the last is used up, so no kind repeats within a round.
    if (kinds.length === 0) kinds = chance.shuffled(Object.keys(FAULTS).filter(isFaultKind));
    // What may only come early comes first.
    const kind = (isEarly && kinds.find(endsALife)) || kinds.find((other) => !endsALife(other));
    // Later in the run a round may hold nothing but kinds that end the program. Then no kind is
    // found, this turn passes without a fault, and the emptied list is shuffled anew at the next.
    kinds = kind ? kinds.filter((other) => other !== kind) : [];
    if (kind) faults.push({ kind, afterMs, presses: chance.between(1, 12), lastsMs: chance.between(2, 15) * MINUTE });
  }
  return faults;
}

function switched(trouble: StatePatch, mended: StatePatch): Trouble {
  return ({ world }) => {
    world.switches.set(trouble);
    return () => world.switches.set(mended);
  };
}

function onNextPage(trouble: StatePatch): Trouble {
  return ({ world }) => {
    world.switches.set(trouble, { pages: 1 });
    return () => {};
  };
}

/** Comes between the browser and the game. */
function onTheLine(answer: (route: Route) => Promise<void>): Trouble {
  return (bot) => {
    const context = bot.tab.context();
    // The page may have moved on meanwhile.
    const handler = (route: Route) => answer(route).catch(() => {});
    const routed = context.route('**/*', handler);
    // Removal waits until the handler is in place and names the same function, so that other
    // handlers on the context stay.
    return () => routed.then(() => context.unroute('**/*', handler));
  };
}

function pagesTake(ms: number): Trouble {
  return onTheLine(async (route) => {
    // Only navigations are held up; scripts, images and other requests pass at once to the next
    // handler.
    if (route.request().isNavigationRequest()) await sleep(ms);
    await route.fallback();
  });
}

function restarted(bot: Bot, ending: Promise<unknown>): () => Promise<void> {
  return async () => {
    // The old program must be gone before a new one starts, and the switches come last because
    // they need the new one running.
    await ending;
    await bot.restart();
    await switchOnAgain(bot);
  };
}
