/*
 * Keeps the workspace's changes as a growing list in memory. Each call of `note` builds one event
 * from the acting device, or from an administrator when there is none, and appends it.
 */
import type { Clock } from './clock.ts';
import { type Device, mintId } from './model.ts';
import type { Body } from './routes.ts';

export type Audit = ReturnType<typeof createAudit>;

type Change = { type: string; id?: string; before?: Body; after?: Body };

/** What was changed in the workspace, and by whom; without a device, by whoever runs the service. */
export function createAudit(clock: Clock) {
  const events: (Body & { sequence: number; action: string })[] = [];

  return {
    events,
    note(action: string, by: Device | null, { type, id, before, after }: Change): void {
      const actor = by
        ? {
            kind: 'member',
            memberId: by.member.id,
            role: by.member.role,
            displayName: by.member.name,
            deviceId: by.id,
            deviceDisplayName: by.name,
          }
        : { kind: 'administrator' };
      const createdAt = clock.say(clock.now());
      // Nothing here removes an event, so the sequence runs 1, 2, 3 without gaps, in the order of
      // the calls.
      events.push({
        id: mintId('evt'),
        sequence: events.length + 1,
        action,
        actor,
        target: { type, id },
        before,
        after,
        createdAt,
      });
    },
  };
}
