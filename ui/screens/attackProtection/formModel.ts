/*
 * The rules of the attack protection form, apart from the page: converting settings to what the
 * fields show and back, accepting or refusing typed entries, and judging the draft of the bot
 * token. The functions change none of their arguments; adding returns either a longer copy of the
 * list or the same list with a translated reason. The token functions build on each other: invalid
 * presupposes dirty, and the description of the field uses both.
 */
import type { AttackProtectionSettings } from '../../../src/modules/attackProtection/protectionFields.ts';
import type { TelegramBotTokenStatus } from '../../../src/modules/notifications/telegramBotToken.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import type { Tone } from '../../parts/draw.ts';
import { typedCoordinate } from '../../parts/fields.ts';

export type Village = { id: string; name: string };

export type TargetEntry = { villageId: string; x: number; y: number };

/** The list with the new entry, or as it was and why. */
export type Addition<Entry> = { list: readonly Entry[]; error: string | null };

/** The token is never part of the settings, which a workspace shares; the page never gets a saved one back. */
export type TelegramTokenDraft = { action: 'keep' | 'replace' | 'remove'; value: string; revealed: boolean };

export type TokenField = { mode: 'saved' | 'removing' | 'input'; hintKey: TextKey; tone: Tone };

/**
 * Neither dirty nor invalid: an untouched form leaves the token alone.
 */
export const FRESH_TOKEN_DRAFT: TelegramTokenDraft = { action: 'keep', value: '', revealed: false };

/**
 * 3 to 20 digits, a colon, then 30 to 64 letters, digits, underscores or hyphens. This tests the
 * form only, not whether the token works.
 */
const TOKEN_FORM = /^\d{3,20}:[\w-]{30,64}$/;

export const secondsToWholeMinutes = (seconds: number) => Math.round(seconds / 60);

/**
 * Null, for a field without a number, stays null instead of becoming 0.
 */
export const minutesToSeconds = (minutes: number | null) => (minutes === null ? null : Math.round(minutes * 60));

/** As the form shows them, so that it isn't changed the moment it is filled. */
export function withWholeMinutes(settings: AttackProtectionSettings): AttackProtectionSettings {
  return {
    ...settings,
    baseScanIntervalMinSeconds: 60 * secondsToWholeMinutes(settings.baseScanIntervalMinSeconds),
    baseScanIntervalMaxSeconds: 60 * secondsToWholeMinutes(settings.baseScanIntervalMaxSeconds),
  };
}

export function targetsMapToList(map: AttackProtectionSettings['targetsByVillageId']): TargetEntry[] {
  // Keys that are whole numbers come out of an object in ascending order, not in the order they
  // were added, so a list may be sorted differently after a round trip through the map.
  return Object.entries(map).map(([villageId, { x, y }]) => ({ villageId, x, y }));
}

export function targetsListToMap(list: readonly TargetEntry[]): AttackProtectionSettings['targetsByVillageId'] {
  // Of two entries for one village the last would win; addTargetVillageEntry keeps such pairs out
  // of the list.
  return Object.fromEntries(list.map(({ villageId, x, y }) => [villageId, { x, y }]));
}

/**
 * The field suggests villages by name, so a name may be typed; a target kept under it would never be found. Null for a
 * name that no village bears, or more than one.
 */
export function villageIdOf(typed: string, villages: readonly Village[]): string | null {
  const wanted = typed.trim().toLowerCase();
  // Ids go first, so a village whose name is "1" cannot take the place of the village with id 1.
  if (villages.some(({ id }) => id === wanted)) return wanted;
  const [named, namesake] = villages.filter(({ name }) => name.toLowerCase() === wanted);
  if (named && !namesake) return named.id;
  // Digits that match nothing pass as the id of a village not in the list. The pattern also lets
  // the empty string through, so that the caller can report an empty field rather than an unclear
  // name.
  return /^\d*$/.test(wanted) ? wanted : null;
}

/**
 * Reports one error at a time: first an empty id, then a duplicate, then the coordinates. The id
 * is expected to be resolved already, as no names are looked up here.
 */
export function addTargetVillageEntry(
  list: readonly TargetEntry[],
  typedId: string,
  typedX: string,
  typedY: string,
): Addition<TargetEntry> {
  const villageId = typedId.trim();
  const x = typedCoordinate(typedX);
  const y = typedCoordinate(typedY);
  if (villageId === '') return { list, error: translate('attackProtection.errors.targetVillageIdEmpty') };
  if (list.some((entry) => entry.villageId === villageId)) {
    return { list, error: translate('attackProtection.errors.targetVillageIdDuplicate', { villageId }) };
  }
  // Compared with null, because 0 is a valid coordinate.
  if (x === null || y === null) {
    return { list, error: translate('attackProtection.errors.targetCoordsInvalid') };
  }
  return { list: [...list, { villageId, x, y }], error: null };
}

export function addTelegramChatId(list: readonly string[], typed: string): Addition<string> {
  const chatId = typed.trim();
  if (chatId === '') return { list, error: translate('attackProtection.errors.telegramChatIdEmpty') };
  // Digits with at most a leading minus. The id stays text, and duplicates are found by comparing
  // text.
  if (!/^-?\d+$/.test(chatId)) return { list, error: translate('attackProtection.errors.telegramChatIdInvalid') };
  if (list.includes(chatId))
    return { list, error: translate('attackProtection.errors.telegramChatIdDuplicate', { chatId }) };
  return { list: [...list, chatId], error: null };
}

/**
 * A replacement that is still blank is no change, so opening the field and leaving it empty does
 * not alter the token.
 */
export function isTelegramTokenDraftDirty({ action, value }: TelegramTokenDraft): boolean {
  return action === 'remove' || (action === 'replace' && value.trim() !== '');
}

export function isTelegramTokenDraftInvalid(draft: TelegramTokenDraft): boolean {
  // Blank text is not invalid, merely unfinished; spaces around the token are ignored.
  return draft.action === 'replace' && isTelegramTokenDraftDirty(draft) && !TOKEN_FORM.test(draft.value.trim());
}

/**
 * The first matching case wins, so the order is part of the rule. A saved token that is kept or
 * being removed comes first, then the typed text, then the reasons why there is nothing to show. A
 * null status, not yet known, passes every test on it and ends at "Missing" unless the draft
 * decides earlier.
 */
export function describeTelegramTokenField(
  status: Omit<TelegramBotTokenStatus, 'source'> | null,
  draft: TelegramTokenDraft,
  isTelegramOn: boolean,
): TokenField {
  const field = (mode: TokenField['mode'], hintKey: TextKey, tone: Tone = 'muted') => ({ mode, hintKey, tone });
  const hint = 'attackProtection.notifications.botToken';

  if (status?.saved && draft.action === 'remove') {
    return status.environmentAvailable
      ? field('removing', `${hint}RemovingEnvironment`)
      : field('removing', `${hint}RemovingNone`, 'warning');
  }
  if (status?.saved && draft.action === 'keep') {
    return status.savedUnreadable
      ? field('saved', `${hint}SavedUnreadable`, 'warning')
      : field('saved', `${hint}Saved`, 'success');
  }
  if (isTelegramTokenDraftInvalid(draft))
    return field('input', 'attackProtection.errors.telegramBotTokenInvalid', 'danger');
  if (isTelegramTokenDraftDirty(draft)) return field('input', `${hint}Pending`);
  // Only a blank replacement gets here with a saved token; other drafts have returned above.
  if (status?.saved) return field('input', `${hint}Replacing`);
  // Compared with `false`, so that an unknown status does not claim that storage is unavailable.
  // It comes before the environment hint and hides it when both apply.
  if (status?.secureStorageAvailable === false) return field('input', `${hint}StorageUnavailable`, 'warning');
  if (status?.environmentAvailable) return field('input', `${hint}Environment`);
  // A missing token is alarming only while Telegram is switched on.
  return field('input', `${hint}Missing`, isTelegramOn ? 'danger' : 'muted');
}
