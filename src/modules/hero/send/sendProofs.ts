/*
 * Judges what was read from the dialog, the send form and the confirmation page against the
 * expected target and home village. Nothing here touches a page: each exported function takes a
 * finished read and returns the first mismatch as a reason, or null. The order of the checks
 * therefore decides which reason is reported. Form values are compared as exact text, so an
 * unexpected notation fails instead of being converted. The form proof serves twice, before and
 * after the hero is entered, and the confirmation proof checks target, troops and village anew.
 */
import { onlyAmountIn } from '../../../game/texts.ts';
import type { ConfirmPageContent, ConfirmPageRead } from '../../rallyPoint/confirmPage.page.ts';
import {
  CONFIRM_FIELDS,
  HERO_UNIT_KEY,
  RAID_EVENT_TYPE,
  readWaveField,
  SEND_FORM_ACTION,
  TROOP_KEYS,
  waveField,
} from '../../rallyPoint/selectors.ts';
import type { SendFormRead, SendFormRoot } from '../../rallyPoint/sendForm.page.ts';
import { onlyOne } from '../heroPage/parsers/heroText.ts';
import type { RaidLinkRead } from './raidLinks.page.ts';
import { isRaidLinkHref, relativeLink } from './sendLinks.ts';
import { type HeroSendReason, HERO_SEND_REASON as REASON, type SendTarget } from './sendResult.ts';

/** The first thing that is not as in a raid of the hero alone, from his home to this oasis; null when all is. */
export type SendProof = HeroSendReason | null;

/**
 * The village id stays text because it is compared with ids read from the page, without
 * conversion.
 */
export type ExpectedSend = { target: SendTarget; expectedHomeVillageId: string };

const DID_PATTERN = /^\d+$/;

/**
 * Coordinates may be zero or negative, but a map id must be above zero; NaN and fractions fail the
 * integer test.
 */
export function validateSendInput({ target: { x, y, mapId }, expectedHomeVillageId }: ExpectedSend): SendProof {
  if (![x, y, mapId].every(Number.isInteger) || mapId <= 0) return REASON.TARGET_INVALID;
  return DID_PATTERN.test(expectedHomeVillageId) ? null : REASON.HOME_VILLAGE_INVALID;
}

export function proveRaidLink({ dialogCount, hrefs, clickableCount }: RaidLinkRead, target: SendTarget): SendProof {
  if (dialogCount !== 1) return REASON.DIALOG_NOT_UNIQUE;
  // Links that are no raid links are ignored, and so are those that name another host; if nothing
  // else is left, the link counts as missing.
  const [href, ...others] = hrefs.filter(isRaidLinkHref);
  if (!href || clickableCount === 0) return REASON.RAID_LINK_MISSING;
  if (others.length > 0 || clickableCount !== 1) return REASON.RAID_LINK_NOT_UNIQUE;
  const link = relativeLink(href);
  // Path and parameters are compared separately, so the order of the parameters and extra ones
  // make no difference.
  const leadsToTarget =
    link?.pathname === '/build.php' && hasQuery(link, { gid: 16, tt: 2, targetMapId: target.mapId });
  return leadsToTarget ? null : REASON.RAID_LINK_TARGET_MISMATCH;
}

export function proveSendForm(
  form: SendFormRead,
  { target, expectedHomeVillageId, heroEntered = false }: ExpectedSend & { heroEntered?: boolean },
): SendProof {
  const { root, values } = form;
  // A dialog count above zero fails as well, even when the form is complete.
  if (!root || form.dialogCount !== 0 || !isSendForm(root)) return REASON.FORM_SHAPE_UNEXPECTED;
  // For a target x of -12 only "-12" passes; "-012" or a padded value is a mismatch.
  if (values.x !== String(target.x) || values.y !== String(target.y)) return REASON.FORM_TARGET_MISMATCH;
  // Null and filled are different doubts: without a value the form's shape is in question, with a
  // name in it the form was prefilled.
  if (values.villageName === null) return REASON.FORM_SHAPE_UNEXPECTED;
  if (values.villageName !== '') return REASON.FORM_PREFILLED;
  if (!isRaidChosen(form, root)) return REASON.FORM_EVENT_TYPE_NOT_RAID;
  // Each later check runs only if the one before it found nothing, so the hero's presence is
  // settled before the entries are judged.
  return (
    proveHeroOffered(form, root) ??
    proveEntries(values.troops, heroEntered) ??
    proveActiveVillage(form, expectedHomeVillageId)
  );
}

export function proveConfirmPage(confirm: ConfirmPageRead, { target, expectedHomeVillageId }: ExpectedSend): SendProof {
  const { content, formCount, troopsTableCount, confirmButtonCount } = confirm;
  // A troops table here means that this is not the plain confirmation page. Duplicates are refused
  // because the lookups below see one value per field name.
  if (!content || formCount !== 1 || troopsTableCount !== 0 || content.duplicates.length > 0) {
    return REASON.CONFIRM_SHAPE_UNEXPECTED;
  }
  const { hidden } = content;
  if (hidden[CONFIRM_FIELDS.eventType] !== RAID_EVENT_TYPE) return REASON.CONFIRM_EVENT_TYPE_NOT_RAID;
  if (!isAimedAt(content, target)) return REASON.CONFIRM_TARGET_MISMATCH;
  const troopsDoubt = proveHeroAlone(hidden);
  if (troopsDoubt) return troopsDoubt;
  if (!isSentFrom(hidden, expectedHomeVillageId)) return REASON.CONFIRM_VILLAGE_MISMATCH;
  // The field must be present and empty: an absent one is undefined, which is refused as well.
  if (hidden.redeployHero !== '') return REASON.CONFIRM_REDEPLOYS_HERO;
  // A player's name is a link, and nature's is none in any language.
  if (!content.shortInfo || content.playerLinks !== 0 || !content.playerStrong) return REASON.CONFIRM_TARGET_NOT_NATURE;
  // The button is counted twice, for the page and within the content, and both counts must be one.
  return confirmButtonCount === 1 && content.confirmButtons === 1 ? null : REASON.CONFIRM_BUTTON_NOT_UNIQUE;
}

function isSendForm({ troopsTable, confirmForm, formActions, xInputs, yInputs, okButtons }: SendFormRoot): boolean {
  const sendForms = formActions.filter((action) => action === SEND_FORM_ACTION).length;
  return troopsTable && !confirmForm && [sendForms, xInputs, yInputs, okButtons].every((count) => count === 1);
}

/**
 * The last comparison is by identity. It works because both filters pick from the same array, so
 * the one checked entry has to be the raid entry itself.
 */
function isRaidChosen({ eventTypeChecked }: SendFormRead, { eventTypes }: SendFormRoot): boolean {
  const raid = onlyOne(eventTypes.filter(({ value }) => value === RAID_EVENT_TYPE));
  const checked = eventTypes.filter(({ value }) => eventTypeChecked[value]);
  return raid?.disabled === false && onlyOne(checked) === raid;
}

/**
 * Looks for the hero by picture and by field key. Found neither way, he is not in the village;
 * found one way only, or as two different units, the form is not understood.
 */
function proveHeroOffered({ heroEnabled }: SendFormRead, { units, heroIcons }: SendFormRoot): SendProof {
  const pictured = units.filter((unit) => unit.hero);
  const named = units.filter(({ key }) => key === HERO_UNIT_KEY);
  if (pictured.length === 0 && named.length === 0) return REASON.HERO_NOT_IN_VILLAGE;
  const hero = onlyOne(pictured);
  if (!hero || hero !== onlyOne(named) || heroIcons !== 1) return REASON.FORM_SHAPE_UNEXPECTED;
  if (hero.disabled || !heroEnabled) return REASON.HERO_INPUT_DISABLED;
  return onlyAmountIn(hero.available) === 1 ? null : REASON.HERO_NOT_AVAILABLE;
}

/**
 * The other troops must be blank in both passes. A missing hero entry defaults to blank, which
 * passes before the entry and fails after it.
 */
function proveEntries(
  { [HERO_UNIT_KEY]: hero = '', ...others }: Record<string, string>,
  heroEntered: boolean,
): SendProof {
  // "", "0" and " 0 " all count as blank.
  const isBlank = (value: string) => ['', '0'].includes(value.trim());
  if (!Object.values(others).every(isBlank)) return REASON.FORM_PREFILLED;
  if (heroEntered) return hero === '1' ? null : REASON.HERO_ENTRY_UNPROVEN;
  return isBlank(hero) ? null : REASON.FORM_PREFILLED;
}

function proveActiveVillage({ activeVillageIds }: SendFormRead, homeVillageId: string): SendProof {
  // No active village and several of them both become an empty text, which fails the digit pattern
  // and is reported as unproven, not as a mismatch.
  const active = onlyOne(activeVillageIds) ?? '';
  if (!DID_PATTERN.test(active)) return REASON.ACTIVE_VILLAGE_UNPROVEN;
  return active === homeVillageId ? null : REASON.ACTIVE_VILLAGE_MISMATCH;
}

/**
 * The hidden fields and the target's link have to name the same coordinates; agreement of one
 * alone is not enough.
 */
function isAimedAt({ hidden, targetHref }: ConfirmPageContent, { x, y }: SendTarget): boolean {
  const link = relativeLink(targetHref);
  const isTarget = hidden[CONFIRM_FIELDS.x] === String(x) && hidden[CONFIRM_FIELDS.y] === String(y);
  return isTarget && link !== null && hasQuery(link, { x, y });
}

function proveHeroAlone(hidden: ConfirmPageContent['hidden']): SendProof {
  const names = Object.keys(hidden);
  // A field that belongs to a wave other than zero means more than this one send.
  if (names.some((name) => readWaveField(name)?.wave)) return REASON.CONFIRM_NOT_HERO_ONLY;
  // Every known troop field has to be present, so that an absent one is not taken for a count of
  // zero.
  if (!TROOP_KEYS.every((key) => names.includes(waveField(key)))) return REASON.CONFIRM_SHAPE_UNEXPECTED;
  const heroField = waveField(HERO_UNIT_KEY);
  if (hidden[heroField] !== '1') return REASON.CONFIRM_HERO_COUNT_NOT_ONE;
  // Matches on the shape of the key, so a numbered troop outside the known keys must be "0" too.
  const others = names.filter((name) => name !== heroField && /^t\d+$/.test(readWaveField(name)?.key ?? ''));
  return others.every((name) => hidden[name] === '0') ? null : REASON.CONFIRM_NOT_HERO_ONLY;
}

function isSentFrom(hidden: ConfirmPageContent['hidden'], villageId: string): boolean {
  // The village in the action is a second witness where there is one: "troopsSend/123/" fails for
  // village 124. Without that shape the fallback leaves the decision to the villageId field.
  const inAction = /^troopsSend\/(\d+)\//.exec(hidden.action ?? '')?.[1] ?? villageId;
  return hidden[waveField('villageId')] === villageId && inAction === villageId;
}

/**
 * A missing parameter reads as null and fails; of a repeated one only the first value is compared.
 */
function hasQuery({ searchParams }: URL, values: Record<string, number>): boolean {
  return Object.entries(values).every(([key, value]) => searchParams.get(key) === String(value));
}
