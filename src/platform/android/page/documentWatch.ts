import { CodedError } from '../../../utils/errors.ts';
import { inTime } from '../../../utils/inTime.ts';
import { createListeners } from '../../../utils/listeners.ts';
import { asText, type JsonRecord } from '../../../utils/readers.ts';
import { PAGE_ERROR_CODE, pageClosed, timedOut } from './pageErrors.ts';

/** What the page shows, as far as the native side has told. */
export type ShownDocument = {
  url: string;
  stage: 'loading' | 'domcontentloaded' | 'load';
  /** Whether another document is on its way; until it has an address, this one stays. */
  isLeaving: boolean;
  /** How many documents have come, and how often the address was set, by them or within them. */
  documents: number;
  addresses: number;
  bridges: number;
  hasBridge: boolean;
  /** The latest load that failed, or crash: each is a new error. */
  failure: Error | null;
  /** Whether this address shows a page without a bridge: a strange one, or the engine's own after a failed load. */
  isErrorPage: boolean;
  isClosed: boolean;
};

export type DocumentWatch = {
  now(): Readonly<ShownDocument>;
  note(event: JsonRecord): void;
  /** Fails when the time is over, the page closes, or a load fails meanwhile. */
  until(isReached: (shown: Readonly<ShownDocument>) => boolean, what: string, limitMs: number): Promise<void>;
};

const BLANK_URL = 'about:blank';

export function createDocumentWatch(isClosed: boolean): DocumentWatch {
  const changes = createListeners<[]>();
  let shown: ShownDocument = {
    url: BLANK_URL,
    stage: 'load',
    isLeaving: false,
    isErrorPage: false,
    documents: 0,
    addresses: 0,
    bridges: 0,
    hasBridge: false,
    failure: null,
    isClosed,
  };

  return {
    now: () => shown,
    note(event) {
      shown = { ...shown, ...changeBy(event, shown) };
      changes.notify();
    },
    until(isReached, what, limitMs) {
      const { failure: before } = shown;
      let stopLooking = () => {};
      const reached = new Promise<void>((resolve, reject) => {
        const look = () => {
          if (shown.isClosed) reject(pageClosed());
          else if (shown.failure !== before) reject(shown.failure);
          else if (isReached(shown)) resolve();
        };
        stopLooking = changes.add(look);
        look();
      });
      return inTime(reached, limitMs, () => timedOut(what, limitMs)).finally(stopLooking);
    },
  };
}

function changeBy(event: JsonRecord, shown: ShownDocument): Partial<ShownDocument> {
  const code = asText(event.code) ?? 'unknown';
  switch (event.name) {
    case 'pagestart':
      return { isLeaving: true };
    case 'location': {
      const address = { url: asText(event.url) ?? shown.url, addresses: shown.addresses + 1 };
      if (!shown.isLeaving) return address;
      return { ...address, isLeaving: false, isErrorPage: false, stage: 'loading', documents: shown.documents + 1 };
    }
    case 'domcontentloaded':
      return shown.stage === 'loading' ? { stage: 'domcontentloaded' } : {};
    case 'load':
      if (event.success !== false) return { stage: 'load', isErrorPage: !shown.hasBridge };
      return { ...endedBy(PAGE_ERROR_CODE.NAVIGATION_FAILED, `The page did not load (${code})`), isErrorPage: true };
    case 'bridge':
      return event.connected === true ? { bridges: shown.bridges + 1, hasBridge: true } : { hasBridge: false };
    case 'crash':
      return { ...endedBy(PAGE_ERROR_CODE.CRASHED, `The page crashed (${code})`), url: BLANK_URL };
    case 'close':
      return { isClosed: true };
    default:
      return {};
  }
}

function endedBy(code: string, message: string): Partial<ShownDocument> {
  return { stage: 'load', isLeaving: false, failure: new CodedError(code, message) };
}
