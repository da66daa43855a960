import type { StatusSnapshot } from '../control/status/statusSnapshot.ts';
import type { COMMAND_ROUTES } from '../control-server/controlRoutes.ts';

export type Status = StatusSnapshot;

export type CommandPath = keyof typeof COMMAND_ROUTES;

/** What became of a command: the status after it, or why it was refused. */
export type Outcome = { snapshot: Status } | { reason: string; message?: string | null };

export async function fetchStatus(): Promise<Status> {
  const response = await fetch('/api/status');
  if (!response.ok) throw new Error(`status ${response.status}`);
  return response.json();
}

export function sendCommand(path: CommandPath): Promise<Outcome> {
  return post(path, {});
}

export function switchVillage(villageId: string, enabled: boolean): Promise<Outcome> {
  return post(`/api/villages/${villageId}/settings`, { enabled });
}

async function post(path: string, body: object): Promise<Outcome> {
  try {
    const response = await fetch(path, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', 'x-korvel-control': '1' },
      body: JSON.stringify(body),
    });
    const answer = await response.json();
    return response.ok ? answer : { reason: answer.reason ?? answer.error, message: answer.message };
  } catch {
    return { reason: 'unreachable' };
  }
}
