import type { GatewayAnswer } from '../../../../modules/workspace/deviceAuthContract.ts';
import { createAlarm } from '../../../../utils/alarm.ts';
import { createOutbox } from './outbox.ts';
import { type RelayAnswer, type RelayResult, WEB_RELAY_CLIENT_TIMING } from './terms.ts';
import type { WebRelayTransport } from './transport.ts';

/** Empties the outbox, one call at a time: results at once, events when they have gathered. A lost batch stays lost. */
export function createDelivery(transport: WebRelayTransport, onDelivered: (answer: GatewayAnswer) => void) {
  const outbox = createOutbox();
  const alarm = createAlarm();
  let isArmed = false;
  let underway: Promise<GatewayAnswer> | null = null;

  return {
    count: outbox.count,
    clear: outbox.clear,
    /** For a client that stops: the next run neither waits for the call under way nor hears what came of it. */
    abandon(): void {
      underway = null;
    },
    queueResult(result: RelayResult): void {
      outbox.addResult(result);
      requestFlush();
    },
    queueEvent(kind: string, converted: RelayAnswer): void {
      outbox.addEvent(kind, converted);
      requestFlush();
    },
  };

  function requestFlush(): void {
    if (outbox.isEmpty() || underway || (isArmed && !outbox.isUrgent())) return;
    isArmed = true;
    alarm.set(outbox.isUrgent() ? 0 : WEB_RELAY_CLIENT_TIMING.eventBatchMs, flush);
  }

  async function flush(): Promise<void> {
    isArmed = false;
    if (outbox.isEmpty()) return;
    const delivering = transport.deliver(outbox.takeBatch());
    underway = delivering;
    const answer = await delivering;
    if (underway !== delivering) return;
    underway = null;
    onDelivered(answer);
    requestFlush();
  }
}
