import type { PracticeWorld } from './world.ts';

export type Visitor = {
  /** Opens an address of the game, or posts a form to it, and follows redirects as a browser would. */
  open(address: string, form?: Readonly<Record<string, string>>): { status: number; address: string; body: string };
};

/** A signed-in player without a browser, for tests of markup and rules. */
export function createVisitor(world: PracticeWorld): Visitor {
  const { name, password } = world.state().player;
  let session: string | undefined;

  const open: Visitor['open'] = (address, form) => {
    const url = new URL(address, world.worldUrl).href;
    const request = form ? { method: 'POST', body: String(new URLSearchParams(form)) } : { method: 'GET' };
    const { status, headers, body } = world.answer({ ...request, url, session, isDocument: true });
    session = /session=([^;]+)/.exec(headers['set-cookie'] ?? '')?.[1] ?? session;
    if (headers.location) return open(new URL(headers.location, url).href);
    return { status, address: url.slice(world.worldUrl.length), body: String(body) };
  };

  open('/login.php', { name, password });
  return { open };
}
