/*
 * Turns a section of the settings file into one that devices share, by wrapping its own export,
 * validation and snapshot. Fields marked as unshared stay out of what is built, are refused when
 * they arrive, and are filled in from this device for validation. Receiving yields a function
 * that, once told whether the worlds match, takes a snapshot and returns the write together with
 * its undo. Build templates get a variant that compares and composes them one by one.
 */
import { asRecord, isRecord, type JsonRecord, oneOf } from '../../../utils/readers.ts';
import { isLegacyReadableTemplate, isValidBuildTemplate } from '../../economy/templates/buildTemplate.ts';
import { fail } from '../failure.ts';
import type { PortableSection } from '../portable/portableSection.ts';
import { keysOutside, omitFields, pickFields } from '../records.ts';
import {
  isSameValue,
  SHARED_SECTION_KEYS,
  SHARED_SETTINGS_ERROR_CODE,
  type SharedPortableKey,
  unsharedFieldsOf,
} from './format.ts';
import type { IncomingSection, SharedSection } from './sharedSection.ts';

/** A section of the settings file as it is shared, or null when it stays on the device. */
export function sharePortableSection(section: PortableSection): SharedSection | null {
  const key = oneOf(SHARED_SECTION_KEYS)(section.key);
  if (key === null) return null;
  const shared = shareFields(key, section);
  return key === 'buildTemplates' ? shareTemplatesOneByOne(shared) : shared;
}

function shareFields(key: SharedPortableKey, section: PortableSection): SharedSection {
  const { worldBoundFieldNames: worldBound } = section;
  const unshared = unsharedFieldsOf(key);
  const sharedFields = section.fieldNames.filter((name) => !unshared.includes(name));
  // Exports anew on each call, so comparing and building see the settings as they are then.
  const build = () => pickFields(section.exportValue(), sharedFields);

  return {
    key,
    build,
    localValue: build,
    comparable: (remote) => remote,
    receive(remote) {
      if (remote === undefined) return { success: true, incoming: null };
      // One unexpected key refuses the whole section; nothing is dropped silently.
      if (!isRecord(remote) || keysOutside(remote, sharedFields).length > 0) {
        const message = `The shared "${key}" section is malformed.`;
        return fail(SHARED_SETTINGS_ERROR_CODE.PAYLOAD_INVALID, message, { section: key });
      }
      // The validator judges a complete section, so this device's unshared fields complete it;
      // spread last, they win. The checked value is cut back to the shared fields afterwards.
      const checked = section.validate({ ...remote, ...pickFields(section.exportValue(), unshared) });
      return checked.success ? { success: true, incoming: incoming(pickFields(checked.value, sharedFields)) } : checked;
    },
    matchesLocal(remote, { sameWorld }) {
      if (!isRecord(remote)) return true;
      // Only keys that the document carries are compared: a remote {a: 1} matches a local {a: 1,
      // b: 2}.
      const carried = omitFields(pickFields(remote, sharedFields), sameWorld ? [] : worldBound);
      return isSameValue(carried, pickFields(build(), Object.keys(carried)));
    },
    compose(remote, nextValue, { mayWriteWorldBound }) {
      const value = pickFields(asRecord(nextValue) ?? {}, sharedFields);
      const kept = mayWriteWorldBound ? [] : worldBound.filter((field) => Object.hasOwn(value, field));
      // A world-bound field keeps what the document has. Where it has none, a list becomes [] and
      // anything else {}, so this device's own entries don't go out.
      for (const field of kept) value[field] = asRecord(remote)?.[field] ?? (Array.isArray(value[field]) ? [] : {});
      return { success: true, value, keptRemote: kept.map((field) => `${key}.${field}`) };
    },
  };

  function incoming(received: JsonRecord): IncomingSection {
    return (sameWorld) => {
      const skipped = sameWorld ? [] : worldBound;
      const value = omitFields(received, skipped);
      // Taken before the write, since the backup and the undo both rest on it.
      const snapshot = section.snapshot();
      return {
        backupExtras: snapshot.listBackupExtras(value),
        failureMessage: `Applying shared "${key}" failed.`,
        applyToConfig: section.applyToConfig,
        write(progress) {
          progress.skippedWorldBound.push(...skipped.map((field) => `${key}.${field}`));
          snapshot.write(value);
          // Noted after the write: if that throws, this section lists no undo and doesn't count as
          // applied.
          progress.written.push({ key, restore: snapshot.restore });
          progress.appliedSections.push(key);
        },
      };
    };
  }
}

/** A device may have templates of its own, and those of a newer schema stay on it. */
function shareTemplatesOneByOne(whole: SharedSection): SharedSection {
  return {
    ...whole,
    matchesLocal(remote) {
      // Looks up by id, so local templates that the document lacks don't count: remote [A] matches
      // local [A, B].
      const local = new Map(listOf(whole.build()).map((template) => [asRecord(template)?.id, template]));
      return listOf(remote).every((template) => isRecord(template) && isSameValue(template, local.get(template.id)));
    },
    // Leaves out the templates that are valid here but not legacy-readable.
    compose(remote, nextValue, context) {
      if (!isRecord(nextValue) || !Array.isArray(nextValue.templates)) return whole.compose(remote, nextValue, context);
      // An invalid one is left for the check before the upload to refuse.
      const templates = listOf(nextValue).filter((one) => isLegacyReadableTemplate(one) || !isValidBuildTemplate(one));
      return whole.compose(remote, { templates }, context);
    },
  };
}

/**
 * Anything without a list of templates counts as having none.
 */
function listOf(section: unknown): unknown[] {
  const templates = asRecord(section)?.templates;
  return Array.isArray(templates) ? templates : [];
}
