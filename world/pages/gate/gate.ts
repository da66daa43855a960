/*
 * Lets visitors into the game world and keeps their sessions. `createGate` returns three functions
 * that share one session map and one ticket. The lobby page carries the ticket, which comes back
 * through `/enter`; the other way in is the login form. Both end in `signIn`, which stores a
 * session under a random token and sends that token as a cookie for `sessionOf` to look up later.
 */
import { randomUUID } from 'node:crypto';
import type { World } from '../../model/types.ts';
import type { Hosts } from '../../server.ts';
import type { Switches } from '../../switches.ts';
import { type Answer, redirect, type Session } from '../../visit.ts';
import { lobbyPage } from './lobby.ts';
import { loginPage } from './login.ts';

export type Gate = {
  lobby(method: string): Answer;
  /** The session behind a cookie, if it still holds. */
  sessionOf(token: string): Session | null;
  /** Answers everybody without a session: the way in from the lobby, the login form, or the way back to one of them. */
  letIn(method: string, url: URL, form: URLSearchParams): Answer;
};

export const SESSION_COOKIE = 'session';
const SLOW_LOGIN_MS = 5_000;

export function createGate(world: World, switches: Switches, hosts: Hosts): Gate {
  const sessions = new Map<string, Session>();
  // Made once per gate, so lobby pages drawn earlier still match.
  const ticket = randomUUID();

  const signIn = (): Answer => {
    const token = randomUUID();
    // The capital, else the first village; with no villages the session gets id 0.
    const home = world.villages.find(({ capital }) => capital) ?? world.villages[0];
    sessions.set(token, { villageId: home?.id ?? 0, heroTab: 'inventory' });
    const cookie = `${SESSION_COOKIE}=${token}; Path=/; Secure; HttpOnly; SameSite=Lax`;
    return redirect('/dorf1.php', { 'set-cookie': cookie });
  };

  return {
    lobby(method) {
      if (method !== 'POST') return lobbyPage(switches.states('next'), world.player, hosts, ticket);
      switches.set({ lobby: { login: 'done' } });
      return redirect('/');
    },
    sessionOf(token) {
      const session = sessions.get(token);
      // The session is deleted as well as denied, so the same cookie finds nothing next time
      // either.
      if (session && switches.states('next').login.session === 'lost') {
        sessions.delete(token);
        switches.turnPage();
        return null;
      }
      return session ?? null;
    },
    letIn(method, { pathname, searchParams }, form) {
      const states = switches.states('next');
      // Has to come before the path check below, which would send `/enter` away.
      if (pathname === '/enter') {
        const isWelcome = searchParams.get('ticket') === ticket && states.lobby.playNow !== 'refused';
        return isWelcome ? signIn() : redirect('/');
      }
      if (pathname !== '/' && pathname !== '/login.php') {
        return redirect(states.login.signedOutTo === 'lobby' ? `https://${hosts.lobby}/` : '/');
      }
      if (method !== 'POST') return loginPage(states);
      const { name, password } = world.player;
      const isRight = form.get('name') === name && form.get('password') === password;
      const answer = isRight ? signIn() : loginPage(states, { failed: true });
      // A slow answer delays success and failure alike; after a success the session already exists
      // while the answer waits.
      return states.login.answer === 'slow' ? { ...answer, delayMs: SLOW_LOGIN_MS } : answer;
    },
  };
}
