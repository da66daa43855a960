/*
 * Decides from the facts of a page which button orders the construction, and describes that button
 * so that it can be found and recognized again. The controls are narrowed down until one is left;
 * none, several or one for another level gives an undispatchable result with a reason. An upgrade
 * narrows them further to its own block and adds a fingerprint. Later checks compare signature or
 * fingerprint with a fresh reading just before the press. Nothing here touches the page.
 */
import { isDeepStrictEqual } from 'node:util';
import { sha256 } from '../../../utils/sha256.ts';
import { digitsOfParameter, villageViewOf } from '../reading/pageAddress.ts';
import {
  CONSTRUCTION_ACTION_CANDIDATE_SELECTOR,
  type ConstructionControl,
  type UpgradeBlockFacts,
  type UpgradeButtonFacts,
} from './constructionAction.page.ts';

/** Which button of a building's page orders the construction, and whether it may be pressed. */
export type ConstructionActionObservation = DispatchableAction | UndispatchableAction;

/**
 * The signature tells the two kinds of observation apart: it is set here and null in the
 * undispatchable one, so callers test it before they use the selector.
 */
export type DispatchableAction = {
  capability: 'build-now' | 'waiting-loop';
  reason: null;
  details: null;
  actionText: string | null;
  actionLevel: number | null;
  signature: ConstructionActionSignature;
};

export type UndispatchableAction = {
  capability: 'unavailable' | 'ambiguous';
  reason: (typeof REASON)[keyof typeof REASON];
  details: Readonly<Record<string, unknown>>;
  actionText: null;
  actionLevel: null;
  signature: null;
};

/** Enough to find a button again and to notice that it has changed. */
export type ConstructionActionSignature = ReturnType<typeof traitsOf> & {
  /**
   * The index in the traits has a meaning just together with this selector. The fingerprint is
   * added for upgrades; a construction's signature has none.
   */
  selector: string;
  fingerprint?: ButtonFingerprint;
};

/** A digest stands for the handler, whose checksum of the session must not be stored. */
export type ButtonFingerprint = {
  disabled: boolean;
  buttonType: string | null;
  hasGoldChild: boolean;
  onclickDigest: string;
};

export type UpgradeBlockExpectation = { expectedGid: number; expectedLevel: number };

type Controls = { controls: readonly ConstructionControl[]; attemptedTargetLevel: number };

export const CONSTRUCTION_ACTION_CAPABILITY = {
  BUILD_NOW: 'build-now',
  WAITING_LOOP: 'waiting-loop',
  UNAVAILABLE: 'unavailable',
  AMBIGUOUS: 'ambiguous',
} as const;

export const CONSTRUCTION_ACTION_REASON = {
  NO_ACTIONABLE_CONTROL: 'no-actionable-control',
  TARGET_LEVEL_MISMATCH: 'target-level-mismatch',
  MULTIPLE_ACTIONABLE_CONTROLS: 'multiple-actionable-controls',
  OBSERVATION_FAILED: 'observation-failed',
  UPGRADE_BLOCK_NOT_FOUND: 'upgrade-block-not-found',
  UPGRADE_BLOCK_AMBIGUOUS: 'upgrade-block-ambiguous',
  UPGRADE_BLOCK_IDENTITY_MISMATCH: 'upgrade-block-identity-mismatch',
} as const;

const CAPABILITY = CONSTRUCTION_ACTION_CAPABILITY;
const REASON = CONSTRUCTION_ACTION_REASON;
const WAITING_LOOP = /waiting\s*loop/i;
/**
 * Takes the first number after the word: "Upgrade to level 7" gives 7. A text without it gives no
 * level.
 */
const ACTION_LEVEL = /level\s*(\d+)/i;
const PREMIUM_HANDLER = /useBuildingVideoFeature|VideoFeature\s*\.\s*openVideo/i;
/**
 * Compared with class names in lower case, so an entry with a capital letter would never match.
 */
const PREMIUM_CLASSES = ['videofeaturebutton', 'purple'];
const GOLD_TEXT = /finish immediately|instant|gold/i;
/**
 * Tested against the handler and the class names as part of a word, so "train" also finds
 * "training".
 */
const FOREIGN_ACTION = /train|research|celebrat|demolish|settler|improve/i;
/**
 * The word boundary keeps a longer value such as action=builder from matching.
 */
const ORDER_HANDLER = /[?&]action=build\b/;
const DIGEST_LENGTH = 16;

/** Exactly one button must be left when those for video and gold are taken out. */
export function classifyConstructionAction({
  controls,
  attemptedTargetLevel,
}: Controls): ConstructionActionObservation {
  // Premium buttons go first and are counted for the evidence; disabled, hidden and gold ones drop
  // out in the next step and don't enter that count. Of three buttons, one in section2, one
  // disabled and one usable, two are plain, one is actionable and premiumExcludedCount is 1.
  const plain = controls.filter((control) => !isPremiumConstructionControl(control));
  const premiumExcludedCount = controls.length - plain.length;
  const actionable = plain.filter((control) => !control.disabled && control.visible && !isGoldControl(control));
  const [control] = actionable;
  if (!control) {
    return unavailable(REASON.NO_ACTIONABLE_CONTROL, { controlCount: controls.length, premiumExcludedCount });
  }
  if (actionable.length > 1) {
    const details = { count: actionable.length, premiumExcludedCount, candidates: actionable.map(traitsOf) };
    // Spread first and then overridden: the details and null fields are those of an unavailable
    // action, while the capability says that there were too many.
    return { ...unavailable(REASON.MULTIPLE_ACTIONABLE_CONTROLS, details), capability: CAPABILITY.AMBIGUOUS };
  }

  // The index is the one read in the page, not the place in the filtered list. If the first of two
  // buttons was filtered out, the second still has index 1, which is what a locator over the same
  // selector needs.
  const signature = { selector: CONSTRUCTION_ACTION_CANDIDATE_SELECTOR, ...traitsOf(control) };
  const { actionText, actionLevel } = signature;
  // A button that names no level passes. One that says level 8 while level 7 is attempted is
  // refused, as the press would order something else than was decided.
  if (actionLevel !== null && actionLevel !== attemptedTargetLevel) {
    return unavailable(REASON.TARGET_LEVEL_MISMATCH, { actionLevel, attemptedTargetLevel });
  }
  // The waiting loop may be named on the button or in the text around it. Both capabilities can be
  // dispatched.
  const waits = WAITING_LOOP.test(control.text) || WAITING_LOOP.test(control.scopeText);
  const capability = waits ? CAPABILITY.WAITING_LOOP : CAPABILITY.BUILD_NOW;
  return { capability, reason: null, details: null, actionText, actionLevel, signature };
}

/** The same among an upgrade block's own buttons: the page's forms for training or research have green ones too. */
export function classifyUpgradeAction({ controls, attemptedTargetLevel }: Controls): ConstructionActionObservation {
  // Filtering leaves each control's index untouched, so the signature still counts among all the
  // controls that were read.
  const own = controls.filter(isUpgradeBlockControl);
  const action = classifyConstructionAction({ controls: own, attemptedTargetLevel });
  if (!action.signature) {
    return { ...action, details: { ...action.details, foreignExcludedCount: controls.length - own.length } };
  }
  // The index finds the chosen control again, as the signature doesn't carry its handler. Without
  // this fingerprint upgradeButtonMatchesSignature could never return true.
  const [fingerprint] = own.filter(({ index }) => index === action.signature.index).map(fingerprintOf);
  return { ...action, signature: { ...action.signature, fingerprint } };
}

/** Null when the page shows one upgrade block, of the expected building at the expected level. */
export function judgeUpgradeBlock(
  facts: UpgradeBlockFacts,
  { expectedGid, expectedLevel }: UpgradeBlockExpectation,
): UndispatchableAction | null {
  const { buildCount, blockCount, buildGids, buildLevels } = facts;
  const details = { ...facts, expectedGid, expectedLevel };
  // Zero is tested before more than one, so no build container and two blocks give "not found",
  // not "ambiguous".
  if (buildCount === 0 || blockCount === 0) return unavailable(REASON.UPGRADE_BLOCK_NOT_FOUND, details);
  if (buildCount !== 1 || blockCount !== 1) return unavailable(REASON.UPGRADE_BLOCK_AMBIGUOUS, details);
  // The lists are compared whole, so a missing or second class fails as well. With gid 10 at level
  // 4 expected, [10] and [4] pass, while [10, 11] and [4] don't.
  const isExpected = isDeepStrictEqual([buildGids, buildLevels], [[expectedGid], [expectedLevel]]);
  return isExpected ? null : unavailable(REASON.UPGRADE_BLOCK_IDENTITY_MISMATCH, details);
}

export function constructionActionSignaturesMatch(
  one: ConstructionActionSignature | null,
  other: ConstructionActionSignature | null,
): boolean {
  // Two missing signatures don't match: having found no button twice proves nothing about one.
  return one !== null && isDeepStrictEqual(one, other);
}

/** Whether the very button that is about to be pressed is the one that was chosen. */
export function upgradeButtonMatchesSignature(facts: UpgradeButtonFacts, signature: ConstructionActionSignature) {
  // The place is not compared, since these facts describe one button and carry no index. The text
  // is trimmed in the same way as in traitsOf, and the handler is compared through its digest; a
  // handler that differs in any way is likely to fail here even if the text is unchanged.
  return (
    !facts.disabled &&
    !facts.insideForm &&
    facts.insideUpgradeBlock &&
    facts.sectionRole === 'section1' &&
    facts.sectionRole === signature.sectionRole &&
    (facts.text.trim() || null) === signature.actionText &&
    isDeepStrictEqual(facts.classList, signature.classList) &&
    isDeepStrictEqual(fingerprintOf(facts), signature.fingerprint)
  );
}

/** Only a handler that spells an order out can be seen to give another one; any other is taken as it is. */
export function spellsOutAnotherOrder(onclick: string, { slotId, gid }: { slotId: number; gid: number }): boolean {
  // A parameter that yields no digits is replaced by the own value and so never differs. For slot
  // 19, id=20 differs and a handler without an id doesn't.
  const differs = (name: string, own: number) => Number(digitsOfParameter(onclick, name) ?? own) !== own;
  // A handler with action=build but no village view counts as another order too, even if both
  // numbers fit.
  return ORDER_HANDLER.test(onclick) && (differs('id', slotId) || differs('gid', gid) || !villageViewOf(onclick));
}

export function unavailable(
  reason: UndispatchableAction['reason'],
  details: UndispatchableAction['details'],
): UndispatchableAction {
  return { capability: CAPABILITY.UNAVAILABLE, reason, details, actionText: null, actionLevel: null, signature: null };
}

/** Told by its structure, never by what it promises. */
function isPremiumConstructionControl({ videoFeature, sectionRole, classList, onclick }: ConstructionControl): boolean {
  // A single premium class is enough, whatever the button's text says.
  const hasPremiumClass = classList.some((name) => PREMIUM_CLASSES.includes(name.toLowerCase()));
  return videoFeature || sectionRole === 'section2' || hasPremiumClass || PREMIUM_HANDLER.test(onclick);
}

function isGoldControl({ classList, hasGoldChild, text }: ConstructionControl): boolean {
  // Any one sign is enough: a gold element inside, a class name containing "gold", or the text.
  // "Instantly" matches through "instant".
  return hasGoldChild || /gold/i.test(classList.join(' ')) || GOLD_TEXT.test(text);
}

function isUpgradeBlockControl({ sectionRole, insideForm, buttonType, onclick, classList }: ConstructionControl) {
  // The type is the attribute as written, so a button without one has an empty string and passes
  // unless it stands inside a form.
  const isFormButton = insideForm || buttonType === 'submit' || buttonType === 'reset';
  return sectionRole === 'section1' && !isFormButton && !FOREIGN_ACTION.test([onclick, ...classList].join(' '));
}

function traitsOf({ index, sectionRole, classList, text }: ConstructionControl) {
  // Runs on the untrimmed text, while actionText is trimmed. " Upgrade to level 5 " gives that
  // text without the outer spaces and the number 5; a blank text gives null for both.
  const level = ACTION_LEVEL.exec(text)?.[1];
  const actionLevel = level === undefined ? null : Number(level);
  return { index, sectionRole, classList: [...classList], actionText: text.trim() || null, actionLevel };
}

function fingerprintOf(button: ConstructionControl | UpgradeButtonFacts): ButtonFingerprint {
  const { disabled, buttonType, hasGoldChild, onclick } = button;
  // An empty handler stays an empty string instead of getting a digest, so a button without a
  // handler remains visible as such. Both sides of a comparison must cut the digest to the same
  // length.
  return { disabled, buttonType, hasGoldChild, onclickDigest: onclick && sha256(onclick).slice(0, DIGEST_LENGTH) };
}
