import { asText, type Reader } from '../../../utils/readers.ts';

/** The name under which the app wants an answer back: the one thing of a request that is ever echoed. */
export const asRequestId: Reader<string> = (raw) => /^[\w-]{1,64}$/.exec(asText(raw) ?? '')?.[0] ?? null;
