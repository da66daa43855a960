import type { Device } from './model.ts';

export type FaultKind =
  /** The connection breaks, and nothing is done. */
  | 'down'
  /** It is done, and then the connection breaks. */
  | 'lostAnswer'
  /** It is done at once, and answered after `ms`. */
  | 'slow'
  /** A gateway's page in place of an answer. */
  | 'broken'
  | 'redirect'
  /** An answer that never ends. */
  | 'oversize'
  | LeaseFault;

export type LeaseFault = (typeof LEASE_FAULTS)[number];

/** Whom it hits; without a word, every request until it is mended. */
export type FaultScope = { method?: string; device?: Device; times?: number; ms?: number };

export type Fault = FaultScope & { kind: FaultKind };
export type Faults = ReturnType<typeof createFaults>;

export const LEASE_FAULTS = ['wrongSignature', 'tamperedLease', 'otherDevicesLease', 'unknownKey'] as const;

export function createFaults() {
  const faults = new Set<Fault>();

  return {
    /** Answers the way to mend it. */
    fault(kind: FaultKind, scope: FaultScope = {}): () => void {
      const fault = { ...scope, kind };
      faults.add(fault);
      return () => void faults.delete(fault);
    },
    mend: () => faults.clear(),
    /** The oldest fault that hits this request. */
    take(method: string, device: Device | undefined): Fault | undefined {
      const fault = [...faults].find((one) => (one.method ?? method) === method && (one.device ?? device) === device);
      if (fault?.times !== undefined && --fault.times === 0) faults.delete(fault);
      return fault;
    },
  };
}
