import type { BridgeFailure } from '../src/platform/android/page/bridgeProtocol.ts';

/** An order that can't be carried out, for a reason that the back end tells from others. */
export class Failure extends Error {
  readonly code: BridgeFailure;

  constructor(code: BridgeFailure, message: string) {
    super(message);
    this.code = code;
  }
}
