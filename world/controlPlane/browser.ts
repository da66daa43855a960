import { randomUUID } from 'node:crypto';
import { type Body, isBody } from './routes.ts';

export type WebBrowser = ReturnType<typeof openBrowser>;

/** The same key is the same write. Dangers are confirmed by name, with the password. */
export type WriteOptions = { key?: string; confirmed?: readonly string[]; password?: string };

/** Somebody at the web panel. Every answer is `{ ok: true, … }` or `{ ok: false, code }`. */
export function openBrowser({ url }: { url: string }, label = 'Practice browser') {
  let cookie = '';

  return {
    /** Answers the `sessionId` that now waits for approval. `code` is an app's, or a recovery code. */
    async signIn(username: string, password: string, code?: string): Promise<Body> {
      const { token, ...answer } = await post('sign-in', { username, password, code, label });
      cookie = `session=${token}`;
      return answer;
    },
    read: (channel: string, args: readonly unknown[] = []) => post('request', { channel, args }),
    write: (channel: string, args: readonly unknown[] = [], options: WriteOptions = {}) =>
      post('request', { channel, args, write: { key: randomUUID(), ...options } }),
  };

  async function post(path: string, body: Body): Promise<Body> {
    const request = { method: 'POST', headers: { cookie }, body: JSON.stringify(body) };
    const answer: unknown = await (await fetch(`${url}/api/v1/web/${path}`, request)).json();
    if (!isBody(answer)) throw new Error(`${path} was answered with ${answer}`);
    if (!answer.ok) return { ok: false, code: answer.reason };
    return isBody(answer.result) ? answer.result : answer;
  }
}
