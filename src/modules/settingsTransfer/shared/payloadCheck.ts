/*
 * Decides whether a received document can be applied and gathers what there is to apply. The
 * checks go from the outside in: emptiness, reserved keys, unknown sections, schema and version,
 * and then each section's own receive, which gets the version to read by. Nothing is written here;
 * the accepted parts are handed back for a later step.
 */
import { asRecord, isRecord } from '../../../utils/readers.ts';
import { type Failure, fail } from '../failure.ts';
import { findForbiddenKey } from '../forbiddenKey.ts';
import { keysOutside } from '../records.ts';
import { asWorldHost } from '../worldHost.ts';
import {
  SHARED_SETTINGS_ERROR_CODE as CODE,
  PUBLISHABLE_SECTION_KEYS,
  SHARED_SETTINGS_SCHEMA,
  SHARED_SETTINGS_SCHEMA_VERSION,
  withoutLegacyFields,
} from './format.ts';
import type { IncomingSection, SharedSection } from './sharedSection.ts';

export type ValidPayload = {
  success: true;
  sourceWorldHost: string | null;
  /** All that has something to apply, in the order of the sections. */
  incoming: IncomingSection[];
};

/** The first fault decides. Throws when a store of this device can't be read. */
export function validatePayload(payload: unknown, sections: readonly SharedSection[]): ValidPayload | Failure {
  if (!isRecord(payload) || Object.keys(payload).length === 0) {
    return fail(CODE.PAYLOAD_EMPTY, 'No shared settings have been published yet.');
  }
  if (findForbiddenKey(payload)) return fail(CODE.PAYLOAD_INVALID, 'The shared settings contain a reserved key.');
  const foreign = keysOutside(payload, ['meta', ...PUBLISHABLE_SECTION_KEYS]);
  if (foreign.length > 0) return fail(CODE.PAYLOAD_INVALID, `Unsupported shared section(s): ${foreign.join(', ')}.`);

  const { schema, schemaVersion, sourceWorldHost } = metaOf(payload);
  if (schema !== SHARED_SETTINGS_SCHEMA || schemaVersion === null) {
    return fail(CODE.PAYLOAD_INVALID, 'The shared settings carry no recognised schema.');
  }
  // Versions up to 3 go on; what an older one means is left to each section.
  if (schemaVersion > SHARED_SETTINGS_SCHEMA_VERSION) {
    return fail(CODE.SCHEMA_UNSUPPORTED, 'The shared settings were saved by a newer TALOVEN version.');
  }

  const incoming: IncomingSection[] = [];
  for (const section of sections) {
    const received = section.receive(sectionOf(payload, section.key), schemaVersion);
    // One refused section refuses the document, and the parts gathered before it are dropped.
    if (!received.success) return received;
    if (received.incoming) incoming.push(received.incoming);
  }
  return { success: true, sourceWorldHost, incoming };
}

/**
 * Also read from documents that were not validated. Number.isInteger converts nothing, so a
 * version given as the text "3" becomes null, which validatePayload refuses.
 */
export function metaOf(payload: unknown) {
  const { schema, schemaVersion, sourceWorldHost } = asRecord(asRecord(payload)?.meta) ?? {};
  return {
    schema,
    schemaVersion: Number.isInteger(schemaVersion) ? Number(schemaVersion) : null,
    sourceWorldHost: asWorldHost(sourceWorldHost),
  };
}

export function sectionOf(payload: unknown, key: string): unknown {
  // Stripping here lets checking, comparing and composing see the same fields; an absent section
  // stays undefined.
  return withoutLegacyFields(key, asRecord(payload)?.[key]);
}
