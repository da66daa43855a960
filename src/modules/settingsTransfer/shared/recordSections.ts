/*
 * Shares settings that are validated and stored as one record, here those for long breaks and the
 * market. What arrives is first resolved to a full record: the received one when valid, otherwise
 * the defaults, in both cases with this device's unshared fields. Comparing, receiving and
 * composing all start from that result. A write saves the record only if it differs from the
 * current one, then reports what was applied, skipped or replaced by defaults.
 */
import type { LongBreakSettings } from '../../../config/longBreak.ts';
import { createLogger } from '../../../logging/logger.ts';
import { isRecord } from '../../../utils/readers.ts';
import { validateLongBreakSettings } from '../../longBreaks/longBreakChecks.ts';
import { toSharedLongBreakSettings } from '../../longBreaks/sharedLongBreaks.ts';
import { validateMarketSettings } from '../../market/settings/marketChecks.ts';
import type { MarketConfig, MarketSettingsStore } from '../../market/settings/marketSettings.ts';
import type { RecordVerdict } from '../../storage/recordCheck.ts';
import type { RecordSettings } from '../../storage/recordSettings.ts';
import { fail } from '../failure.ts';
import { omitFields, pickFields } from '../records.ts';
import { isSameValue, SHARED_SETTINGS_ERROR_CODE, type SharedSectionKey, unsharedFieldsOf } from './format.ts';
import type { IncomingSection, SharedSection } from './sharedSection.ts';

/** Settings that hold or fall as a whole. */
type RecordSectionStore<S extends object, C> = {
  settings: Pick<RecordSettings<S, C>, 'defaults' | 'effective' | 'write' | 'noteIncoming'>;
  /** Judges a whole record as it comes from another device. */
  validate(raw: unknown): RecordVerdict<S>;
  config: C;
};

type RecordSectionFormat<S> = {
  key: SharedSectionKey;
  /** How messages name the settings. */
  subject: string;
  /**
   * Ends the warning "this device uses the default …", so it must read on from there.
   */
  defaultsInWords: string;
  /**
   * Fields tied to one game world; a document from another world leaves this device's own in
   * place.
   */
  worldBoundFields?: readonly string[];
  /**
   * Shapes the settings before they travel; without it they go as they are.
   */
  toShared?: (settings: S) => object;
};

/**
 * Three cases: a valid record is carried, an invalid one fell back to defaults, and for an absent
 * one both flags are false.
 */
type Resolved<S> = { value: S; isCarried: boolean; fellBackToDefaults: boolean };

const log = createLogger('SHARED SETTINGS', '🔁');

export function createLongBreakSection<C>(
  settings: RecordSectionStore<LongBreakSettings, C>['settings'],
  config: C,
): SharedSection {
  return createRecordSection(
    { settings, validate: validateLongBreakSettings, config },
    { key: 'longBreak', subject: 'long-break', defaultsInWords: 'breaks', toShared: toSharedLongBreakSettings },
  );
}

export function createMarketSection(settings: MarketSettingsStore, config: MarketConfig): SharedSection {
  return createRecordSection(
    { settings, validate: validateMarketSettings, config },
    {
      key: 'market',
      subject: 'MARKET',
      defaultsInWords: 'MARKET thresholds and keeps its own on/off and mode',
      worldBoundFields: ['villages'],
    },
  );
}

/** It travels only while it differs from the defaults; those stand in for one that is absent or not valid here. */
function createRecordSection<S extends object, C>(
  { settings, validate, config }: RecordSectionStore<S, C>,
  { key, subject, defaultsInWords, worldBoundFields = [], toShared = (value) => value }: RecordSectionFormat<S>,
): SharedSection {
  const unshared = unsharedFieldsOf(key);
  // Names as progress and kept fields report them, such as "market.villages".
  const worldBoundNames = worldBoundFields.map((field) => `${key}.${field}`);
  const sharedPart = (value: object) => omitFields(value, unshared);
  // Unshared fields don't count, so a device that differs from the defaults only in those shares
  // nothing.
  const isDefault = (value: S) => isSameValue(sharedPart(value), sharedPart(settings.defaults));
  // Undefined leaves the section out of the document, and a receiver resolves its absence to the
  // defaults again.
  const toTravel = (value: S) => (isDefault(value) ? undefined : sharedPart(toShared(value)));

  return {
    key,
    build: () => toTravel(settings.effective()),
    localValue: () => settings.effective(),
    // Absent, invalid and default settings all come out as undefined and so compare as equal.
    comparable(remote) {
      const { value } = resolve(remote);
      return isDefault(value) ? undefined : sharedPart(value);
    },
    // An invalid record is no failure here, unlike in compose: it resolves to the defaults.
    receive: (remote) => ({ success: true, incoming: incoming(resolve(remote)) }),
    matchesLocal(remote, { sameWorld }) {
      const { value, fellBackToDefaults } = resolve(remote);
      const current = settings.effective();
      // A record that can't be used counts as a match. For another world, this device's
      // world-bound fields go in first, so they can't make a difference.
      return fellBackToDefaults || isSameValue(sameWorld ? value : withWorldOf(current, value), current);
    },
    compose(remote, nextValue, { mayWriteWorldBound }) {
      // What the owner saves must be valid as it stands; defaults never replace it.
      const verdict = validate(nextValue);
      if (!verdict.valid) return fail(SHARED_SETTINGS_ERROR_CODE.PAYLOAD_INVALID, verdict.message, { section: key });
      if (mayWriteWorldBound) return { success: true, value: toTravel(verdict.value), keptRemote: [] };
      // The world-bound fields come from the document, or from the defaults when it has no valid
      // section.
      const value = toTravel(withWorldOf(resolve(remote).value, verdict.value));
      return { success: true, value, keptRemote: worldBoundNames };
    },
  };

  /** This device's own fields always stand in it. */
  function resolve(remote: unknown): Resolved<S> {
    const own = pickFields(settings.effective(), unshared);
    const verdict = isRecord(remote) ? validate({ ...remote, ...own }) : null;
    if (verdict?.valid) return { value: verdict.value, isCarried: true, fellBackToDefaults: false };
    // The clone keeps nested values of the result apart from the defaults, which later calls still
    // need.
    const value: S = { ...structuredClone<S>(settings.defaults), ...own };
    return { value, isCarried: false, fellBackToDefaults: remote !== undefined };
  }

  function withWorldOf(other: S, value: S): S {
    return { ...value, ...pickFields(other, worldBoundFields) };
  }

  function incoming({ value, isCarried, fellBackToDefaults }: Resolved<S>): IncomingSection {
    return (sameWorld) => {
      // Read before anything is written: it serves as the backup content and as the value to
      // restore.
      const previous = settings.effective();
      const next = sameWorld ? value : withWorldOf(previous, value);
      const isChanged = !isSameValue(next, previous);
      return {
        backupExtras: isChanged ? [{ name: key, content: previous }] : [],
        failureMessage: `Applying shared ${subject} settings failed.`,
        applyToConfig: null,
        write(progress) {
          if (isCarried && !sameWorld) progress.skippedWorldBound.push(...worldBoundNames);
          // An equal record causes no save, no undo and no entry among the applied sections.
          // Otherwise the save comes first, because it may throw and must then leave none of these
          // notes.
          if (isChanged) {
            save(next);
            progress.written.push({ key, restore: () => save(previous) });
            progress.appliedSections.push(key);
          }
          // Told of both outcomes, true and false, but only once a needed save went through.
          settings.noteIncoming({ fellBackToDefaults });
          if (!fellBackToDefaults) return;
          progress.fellBackToDefaults.push(key);
          log.warn(
            `The shared ${subject} settings are invalid for this version; this device uses the default ${defaultsInWords}.`,
          );
        },
      };
    };
  }

  // The store reports a refusal as a result; a section's write and its undo signal it by throwing,
  // so it is converted here.
  function save(value: S): void {
    const saved = settings.write(value, config);
    if (!saved.success) throw new Error(saved.message || saved.error);
  }
}
