import type { BridgeAnswer, PageSpec } from '../src/platform/android/page/bridgeProtocol.ts';

/** The native side passes an `eval` request on as it is, and what comes back as it is. */
export type Order = { id: number; spec: PageSpec };
export type Answer = { type: 'res'; id: number } & BridgeAnswer;
export type Notice = { type: 'event' } & (
  | { name: 'bridge'; connected: boolean }
  | { name: 'location'; url: string }
  | { name: 'domcontentloaded' }
  | { name: 'load'; success: true }
);

export type Port<In, Out> = {
  postMessage(message: Out): void;
  disconnect(): void;
  onMessage: { addListener(listener: (message: In) => void): void };
  onDisconnect: { addListener(listener: () => void): void };
};

export type PortToRelay = Port<Order, Answer | Notice>;
export type PortToDocument = Port<Answer | Notice, Order>;

/** What the scripts use of the engine's interface for extensions. */
export type Extension = {
  runtime: {
    connect(): PortToRelay;
    connectNative(application: string): PortToRelay;
    onConnect: { addListener(listener: (port: PortToDocument) => void): void };
  };
};
