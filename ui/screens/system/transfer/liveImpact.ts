/*
 * Lists the imported changes that affect the running bot, each as a line with the old and the new
 * value. A table keyed by section and field decides how a value is worded and which new value
 * deserves a warning. The row builder looks each change up there, so a further field needs an
 * entry and a label text.
 */
import type { LiveImpactChange } from '../../../../src/modules/settingsTransfer/portable/portableSection.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { findText, translate } from '../../../i18n/translate.ts';
import { fieldsOf } from '../../../parts/fields.ts';

export type ReviewItem = { id: string; text: string; isWarning?: boolean };

/** How a value reads (null when it doesn't), and which new value the owner should look at twice. */
type FieldDisplay = { show(value: unknown): string | null; isRisky?(to: unknown): boolean };

/**
 * Anything but a real boolean gives null, which the row shows as unknown instead of as off.
 */
const SWITCH: FieldDisplay = {
  show: (value) => (typeof value === 'boolean' ? translate(value ? 'common.on' : 'common.off') : null),
};

/**
 * A change whose section and field have no entry here gets no row at all.
 */
const FIELDS: Readonly<Partial<Record<string, FieldDisplay>>> = {
  'farm.sendAllEnabled': SWITCH,
  'farm.sendAllStartMode': {
    show: choice({
      'per-list': 'farm.settings.sendAllStartModePerList',
      'start-all': 'farm.settings.sendAllStartModeStartAll',
    }),
    isRisky: (to) => to === 'start-all',
  },
  'npcExchange.dailyMaxSpendGold': { show: showGoldLimit, isRisky: (to) => to === null },
  'attackProtection.attackDetectionEnabled': SWITCH,
  'attackProtection.autoDodgeMode': {
    show: choice({
      'prepare-only': 'settingsTransfer.autoDodgeMode.prepareOnly',
      'confirm-dry-run': 'settingsTransfer.autoDodgeMode.confirmDryRun',
      live: 'settingsTransfer.autoDodgeMode.live',
    }),
    isRisky: (to) => to === 'live',
  },
  'attackProtection.targetsByVillageId': { show: showVillageCount },
  'attackProtection.telegramEnabled': SWITCH,
  'attackProtection.telegramChatIds': {
    // An empty list joins to an empty string, which then reads as "none".
    show: (value) => (Array.isArray(value) ? value.join(', ') || translate('settingsTransfer.value.none') : null),
    isRisky: (to) => Array.isArray(to) && to.length > 0,
  },
};

/** The back end lists only what really changes. */
export function buildSettingsTransferLiveImpactRows(changes: readonly LiveImpactChange[]): ReviewItem[] {
  return changes.flatMap(({ section, field, from, to }) => {
    const id = `${section}.${field}`;
    const display = FIELDS[id];
    if (!display) return [];
    const show = (value: unknown) => display.show(value) ?? translate('settingsTransfer.unknown');
    const label = findText(`settingsTransfer.liveImpact.field.${field}`);
    // Only the new value is judged: moving to "live" warns, moving away from it doesn't.
    return { id, text: `${label}: ${show(from)} → ${show(to)}`, isWarning: display.isRisky?.(to) ?? false };
  });
}

function choice(keys: Readonly<Partial<Record<string, TextKey>>>): FieldDisplay['show'] {
  return (value) => {
    // Values that aren't strings are looked up by their string form; without a match the result is
    // null.
    const key = keys[String(value)];
    return key ? translate(key) : null;
  };
}

function showGoldLimit(amount: unknown): string | null {
  // Null means no limit, whereas 0 is a real limit and reads "0 gold".
  if (amount === null) return translate('settingsTransfer.value.noLimit');
  return typeof amount === 'number' ? translate('settingsTransfer.value.gold', { amount }) : null;
}

function showVillageCount(targets: unknown): string {
  // Counts the village ids that are keys of the object: { 1: {}, 2: {} } gives "for 2 villages".
  const count = Object.keys(fieldsOf(targets)).length;
  if (count === 0) return translate('settingsTransfer.value.none');
  return translate(count === 1 ? 'settingsTransfer.value.villagesOne' : 'settingsTransfer.value.villages', { count });
}
