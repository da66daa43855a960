import { asRecord, isRecord, type JsonRecord } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import { type Failure, fail } from '../failure.ts';
import { asWorldHost } from '../worldHost.ts';
import {
  type AppliedPayload,
  createDocumentApply,
  type DocumentApplyDeps,
  type WorldProvenance,
} from './applyDocument.ts';
import {
  APPLY_ORDER,
  SHARED_SETTINGS_ERROR_CODE as CODE,
  digestOf,
  PUBLISHABLE_SECTION_KEYS,
  SHARED_SETTINGS_MAX_BYTES,
  type SharedSectionKey,
  toDocument,
} from './format.ts';
import { metaOf, sectionOf, type ValidPayload, validatePayload } from './payloadCheck.ts';
import { sharePortableSection } from './portableSections.ts';
import type { SaveContext, SharedSection, VillageIds } from './sharedSection.ts';

/**
 * The one document in which the devices of a workspace share their settings. Nothing here waits, and only
 * `applyPayload` writes. A refusal is answered; a store of this device that can't be read throws.
 */
export type SharedSettingsDocumentService = {
  buildPayload(): JsonRecord;
  validatePayload(payload: unknown): ValidPayload | Failure;
  /** The same, and whether the control plane would take its size. */
  validateForUpload(payload: unknown): ValidPayload | Failure;
  applyPayload(payload: unknown): AppliedPayload | Failure;
  /** Equal for equal settings, whoever stamped the document; null for what is no document. */
  comparableDigest(payload: unknown): string | null;
  localDigest(): string;
  /** Null for a section that nobody knows. */
  localSectionValue(sectionKey: string, villageIds?: VillageIds): unknown;
  /** Whether saving the section would write over nothing that another device has changed. */
  remoteSectionMatchesLocal(payload: unknown, sectionKey: string, options?: SaveOptions): boolean;
  /** The document with that one section replaced; it is not yet validated. */
  composeSectionPatch(
    payload: unknown,
    sectionKey: string,
    nextValue: unknown,
    options?: SaveOptions,
  ): ComposedPayload | Failure;
};

type ComposedPayload = {
  success: true;
  payload: JsonRecord;
  /** The world-bound fields that this device may not write, such as "market.villages". */
  keptRemote: string[];
};

export type SharedSettingsDocumentDeps = DocumentApplyDeps & {
  /** Those that no settings file carries. */
  getSharedSections: () => readonly SharedSection[];
  getWorldProvenance: () => WorldProvenance;
};

type SaveOptions = { villageIds?: VillageIds };

export function createSharedSettingsDocumentService(deps: SharedSettingsDocumentDeps): SharedSettingsDocumentService {
  const apply = createDocumentApply(deps);
  const validate = (payload: unknown) => validatePayload(payload, sectionsIn(APPLY_ORDER));
  const findSection = (sectionKey: string) => sectionsIn(APPLY_ORDER).find(({ key }) => key === sectionKey);
  const buildPayload = () =>
    toDocument(
      collect((section) => section.build()),
      readWorld().host,
    );
  const digest = (payload: JsonRecord) =>
    digestOf(collect((section) => section.comparable(sectionOf(payload, section.key))));

  return {
    buildPayload,
    validatePayload: validate,
    validateForUpload(payload) {
      const checked = validate(payload);
      if (!checked.success || Buffer.byteLength(JSON.stringify(payload)) <= SHARED_SETTINGS_MAX_BYTES) return checked;
      return fail(CODE.PAYLOAD_TOO_LARGE, 'The shared settings exceed the size the control plane accepts.');
    },
    applyPayload(payload) {
      const checked = validate(payload);
      return checked.success ? apply(checked, readWorld()) : checked;
    },
    comparableDigest: (payload) => (isRecord(payload) ? digest(payload) : null),
    localDigest: () => digest(buildPayload()),
    localSectionValue: (sectionKey, villageIds) => findSection(sectionKey)?.localValue(villageIds) ?? null,
    remoteSectionMatchesLocal: (payload, sectionKey, options) =>
      findSection(sectionKey)?.matchesLocal(sectionOf(payload, sectionKey), contextOf(payload, options)) ?? true,
    composeSectionPatch(payload, sectionKey, nextValue, options) {
      const section = findSection(sectionKey);
      if (!section) return fail(CODE.SECTION_UNKNOWN, `Unknown shared section: ${sectionKey}.`);
      const context = contextOf(payload, options);
      const composed = section.compose(sectionOf(payload, sectionKey), nextValue, context);
      if (!composed.success) return composed;
      const carried = Object.keys(asRecord(payload) ?? {}).map((key) => [key, sectionOf(payload, key)]);
      const next = toDocument({ ...Object.fromEntries(carried), [sectionKey]: composed.value }, context.worldHost);
      return { success: true, payload: structuredClone(next), keptRemote: composed.keptRemote };
    },
  };

  function sectionsIn(order: readonly SharedSectionKey[]): SharedSection[] {
    const portable = deps.getPortableSections().flatMap((section) => sharePortableSection(section) ?? []);
    return [...portable, ...deps.getSharedSections()].sort((a, b) => order.indexOf(a.key) - order.indexOf(b.key));
  }

  function collect(read: (section: SharedSection) => unknown): JsonRecord {
    return Object.fromEntries(sectionsIn(PUBLISHABLE_SECTION_KEYS).map((section) => [section.key, read(section)]));
  }

  function readWorld(): WorldProvenance {
    const world = readOr(deps.getWorldProvenance, null);
    if (!world) return { host: null, source: null, reason: 'world-provenance-unavailable' };
    const host = asWorldHost(world.host);
    return { host, source: host === null ? null : world.source, reason: world.reason };
  }

  /** With the world that the document names after the save. */
  function contextOf(payload: unknown, { villageIds }: SaveOptions = {}): SaveContext & { worldHost: string | null } {
    const { schemaVersion, sourceWorldHost } = metaOf(payload);
    const { host } = readWorld();
    return {
      schemaVersion: schemaVersion ?? 0,
      sameWorld: host !== null && host === sourceWorldHost,
      mayWriteWorldBound: host !== null && (sourceWorldHost ?? host) === host,
      worldHost: sourceWorldHost ?? host,
      villageIds,
    };
  }
}
