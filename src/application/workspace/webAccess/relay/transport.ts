import type { GatewayAnswer } from '../../../../modules/workspace/deviceAuthContract.ts';
import type { DeviceAuthService } from '../../../../modules/workspace/deviceAuthService.ts';
import type { RelayBatch } from './outbox.ts';

/** The device accepts no connection: it asks for what browsers want, and brings back what came of it. */
export type WebRelayTransport = {
  poll(): Promise<GatewayAnswer>;
  deliver(batch: RelayBatch): Promise<GatewayAnswer>;
};

const WEB_RELAY_CAPABILITY = { WRITE: 'web-write-v1', MEMBER: 'web-member-v1' } as const;

export function createWebRelayTransport(deviceAuth: Pick<DeviceAuthService, 'callAuthenticated'>): WebRelayTransport {
  return Object.freeze<WebRelayTransport>({
    poll: () => deviceAuth.callAuthenticated('pollWebRelay', { capabilities: Object.values(WEB_RELAY_CAPABILITY) }),
    deliver: ({ results, events }) => deviceAuth.callAuthenticated('deliverWebRelay', { results, events }),
  });
}
