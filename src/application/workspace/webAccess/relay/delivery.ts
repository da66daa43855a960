import type { GatewayAnswer } from '../../../../modules/workspace/deviceAuthContract.ts';
import { createAlarm } from '../../executor/timing.ts';
import { createOutbox } from './outbox.ts';
import { type RelayAnswer, type RelayResult, WEB_RELAY_CLIENT_TIMING } from './terms.ts';
import type { WebRelayTransport } from './transport.ts';

/** Empties the outbox, one call at a time: results at once, events when they have gathered. A lost batch stays lost. */
export function createDelivery(transport: WebRelayTransport, onDelivered: (answer: GatewayAnswer) => void) {
  const outbox = createOutbox();
  const alarm = createAlarm();
  let isArmed = false;
  let isDelivering = false;

  return {
    count: outbox.count,
    clear: outbox.clear,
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
    if (outbox.isEmpty() || isDelivering || (isArmed && !outbox.isUrgent())) return;
    isArmed = true;
    alarm.set(outbox.isUrgent() ? 0 : WEB_RELAY_CLIENT_TIMING.eventBatchMs, flush);
  }

  async function flush(): Promise<void> {
    isArmed = false;
    if (outbox.isEmpty()) return;
    isDelivering = true;
    const answer = await transport.deliver(outbox.takeBatch());
    isDelivering = false;
    onDelivered(answer);
    requestFlush();
  }
}
