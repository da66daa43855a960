/*
 * Finds the handler for each request and finishes its answer on the way out. Static files go
 * first; then the host decides between the lobby and the game, which needs a session and a village
 * before it looks for a page. Handlers are gathered from the page families once, by path and by
 * building type, while the chosen village lives on in the session from request to request. After
 * the handler, text bodies get their number format, a successful document turns the switches'
 * page, and the ledger takes an entry.
 */
import { PAGE_FAMILIES } from './families.ts';
import type { Ledger } from './ledger.ts';
import { highest, slotOf } from './model/buildings.ts';
import type { World } from './model/types.ts';
import { withNumbersOf } from './numbers.ts';
import { createGate } from './pages/gate/gate.ts';
import { staticFile } from './staticFiles.ts';
import type { Switches } from './switches.ts';
import {
  type Answer,
  type BuildingHandler,
  type Handler,
  notFound,
  redirect,
  type Session,
  type Visit,
} from './visit.ts';

export type Request = {
  method: string;
  /**
   * Absolute, since its host tells the lobby from the game.
   */
  url: string;
  /** The value of the session cookie. */
  session?: string | undefined;
  body?: string | null;
  /** Whether the answer becomes the page, rather than a part of it. */
  isDocument?: boolean;
};
export type Hosts = { lobby: string; world: string; otherWorld: string };
export type Server = { answer(request: Request): Answer };

/** Answers every request to the lobby and the game from the world as it stands. */
export function createServer(world: World, switches: Switches, ledger: Ledger, hosts: Hosts): Server {
  const gate = createGate(world, switches, hosts);
  // When two families name the same route, the later one wins.
  const routes = new Map<string, Handler>(PAGE_FAMILIES.flatMap((family) => Object.entries(family.routes ?? {})));
  const buildings = new Map<string, BuildingHandler>(
    PAGE_FAMILIES.flatMap((family) => Object.entries(family.buildings ?? {})),
  );

  const game = ({ method, isDocument }: Request, session: Session | null, url: URL, form: URLSearchParams): Answer => {
    // Without a session every path leads to the gate; `/enter` does so even with one.
    if (!session || url.pathname === '/enter') return gate.letIn(method, url, form);
    if (url.pathname === '/' || url.pathname === '/login.php') return redirect('/dorf1.php');

    const query = url.searchParams;
    // `newdid` switches the village, and the session keeps it for requests that name none. An
    // unknown or unreadable id falls back to the first village.
    const wanted = Number(query.get('newdid') ?? session.villageId);
    const village = world.villages.find(({ id }) => id === wanted) ?? world.villages[0];
    if (!village) return notFound;
    session.villageId = village.id;
    const states = switches.states(isDocument ? 'next' : 'open');
    const visit: Visit = { world, session, village, states, switches, method, url, query, form };
    return url.pathname === '/build.php' ? buildingPage(visit) : (routeOf(url.pathname)?.(visit) ?? notFound);
  };

  const routeOf = (path: string): Handler | undefined =>
    routes.get(path) ?? [...routes].find(([route]) => route.endsWith('/*') && path.startsWith(route.slice(0, -1)))?.[1];

  /** The slot by its id, or the highest building of a type; a village without it shows its centre. */
  const buildingPage = (visit: Visit): Answer => {
    // A missing id counts as 0 and an unreadable one as NaN, so both fall through to the building
    // type in `gid`.
    const id = Number(visit.query.get('id'));
    const slot = id ? slotOf(visit.village, id) : highest(visit.village, Number(visit.query.get('gid')));
    const handler = slot && (buildings.get(String(slot.gid)) ?? buildings.get('any'));
    return slot && handler ? handler(visit, slot) : redirect('/dorf2.php');
  };

  return {
    answer(request) {
      const url = new URL(request.url);
      const file = staticFile(url.pathname);
      // Static files leave before the session, the switches and the ledger are touched.
      if (file) return file;
      const form = formOf(request.body);
      const { method, isDocument } = request;
      const isLobby = url.host === hosts.lobby;
      const session = isLobby ? null : gate.sessionOf(request.session ?? '');
      // Read before the handler runs, with the same choice of states as the visit, so that the
      // numbers fit the page.
      const { numbers } = switches.states(isDocument ? 'next' : 'open').frame;
      const { body, ...rest } = orFailure(() => (isLobby ? gate.lobby(method) : game(request, session, url, form)));
      const answer = { ...rest, body: typeof body === 'string' ? withNumbersOf(body, numbers) : body };
      // Must follow the handler, which still asks for the `next` states. Redirects, failures and
      // parts of a page turn nothing.
      if (isDocument && answer.status === 200) switches.turnPage();
      // The game changes this same session object, so the entry names the village that the request
      // has just switched to.
      ledger.write(world.now, {
        kind: 'request',
        method,
        host: url.host,
        address: url.pathname + url.search,
        status: answer.status,
        village: session?.villageId,
        form: { ...Object.fromEntries(form), ...(form.has('password') && { password: '***' }) },
      });
      return answer;
    },
  };
}

/** The fields of a posted form; a flat JSON record counts as one. */
function formOf(body: string | null | undefined): URLSearchParams {
  // `{"count":5}` reads like `count=5`, and a list `[4,7]` becomes the text `4,7`. A nested record
  // would lose its fields, hence flat ones only.
  return new URLSearchParams(body?.startsWith('{') ? JSON.parse(body) : (body ?? ''));
}

/** A fault of a page family shows in its page, not as a request that never ends. */
function orFailure(answer: () => Answer): Answer {
  try {
    return answer();
  } catch (error) {
    // The stack becomes the body of a 500, which passes through the ledger like any other answer.
    const report = error instanceof Error ? (error.stack ?? error.message) : String(error);
    return { status: 500, headers: { 'content-type': 'text/plain' }, body: report };
  }
}
