import type { Html } from './html.ts';
import type { Slot, Village, World } from './model/types.ts';
import type { States, Switches } from './switches.ts';

/** What the world remembers of one signed-in browser. */
export type Session = {
  villageId: number;
  heroTab: string;
  /** The troops' confirm form that still waits for its answer. */
  sendForm?: number;
};

/** One request of a signed-in player, with all an answer is made from. */
export type Visit = {
  world: World;
  session: Session;
  /** The active village. */
  village: Village;
  /** How the pages are to look: the switches as they stand for this page. */
  states: States;
  switches: Switches;
  method: string;
  url: URL;
  query: URLSearchParams;
  form: URLSearchParams;
};
export type Answer = {
  status: number;
  headers: Readonly<Record<string, string>>;
  body: string | Buffer;
  delayMs?: number;
};
export type Handler = (visit: Visit) => Answer;
/** A page of one building, or of an empty slot, at `/build.php`. */
export type BuildingHandler = (visit: Visit, slot: Slot) => Answer;

/** A family of pages: paths it answers (`/map/block/*` takes all below), and buildings whose pages it writes. */
export type PageFamily = {
  routes?: Readonly<Record<string, Handler>>;
  buildings?: Readonly<{ [gid: number]: BuildingHandler; any?: BuildingHandler }>;
};

const NOT_STORED = { 'cache-control': 'no-store' };

export const page = (content: Html, status = 200): Answer => ({
  status,
  headers: { 'content-type': 'text/html; charset=utf-8', ...NOT_STORED },
  body: content.markup,
});

export const redirect = (location: string, headers: Readonly<Record<string, string>> = {}): Answer => ({
  status: 302,
  headers: { location, ...headers },
  body: '',
});

export const data = (value: unknown): Answer => ({
  status: 200,
  headers: { 'content-type': 'application/json', ...NOT_STORED },
  body: JSON.stringify(value),
});

export const notFound: Answer = { status: 404, headers: { 'content-type': 'text/plain' }, body: 'Not found' };
