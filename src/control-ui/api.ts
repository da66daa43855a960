import type { StatusSnapshot } from '../control/status/statusSnapshot.ts';
import type { COMMAND_ROUTES } from '../control-server/controlRoutes.ts';

export type Status = StatusSnapshot;

export type CommandPath = keyof typeof COMMAND_ROUTES;

/** What became of a command: the status after it, or why it was refused. */
export type Outcome = { snapshot: Status } | { reason: string; message?: string | null };

/** A connection can hang for ever. */
const STATUS_LIMIT_MS = 10_000;
const CHANGE_LIMIT_MS = 120_000;

export async function fetchStatus(): Promise<Status> {
  const response = await fetch('/api/status', { signal: AbortSignal.timeout(STATUS_LIMIT_MS) });
  if (!response.ok) throw new Error(`status ${response.status}`);
  return response.json();
}

export function sendCommand(path: CommandPath): Promise<Outcome> {
  return post(path, {}, AbortSignal.timeout(CHANGE_LIMIT_MS));
}

/** Without a limit: it is answered when the run is over, which may first wait long for the game page. */
export function sendRun(path: CommandPath): Promise<Outcome> {
  return post(path, {});
}

export function switchVillage(villageId: string, enabled: boolean): Promise<Outcome> {
  return post(`/api/villages/${villageId}/settings`, { enabled }, AbortSignal.timeout(CHANGE_LIMIT_MS));
}

async function post(path: string, body: object, signal: AbortSignal | null = null): Promise<Outcome> {
  try {
    const response = await fetch(path, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', 'x-korvel-control': '1' },
      body: JSON.stringify(body),
      signal,
    });
    const answer = await response.json();
    return response.ok ? answer : { reason: answer.reason ?? answer.error, message: answer.message };
  } catch {
    return { reason: 'unreachable' };
  }
}
