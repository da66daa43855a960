/*
 * Reads the facts about construction buttons and about the upgrade block from inside the browser.
 * One function describes each button that a locator found, the other counts the blocks and takes
 * gid and level from class names. Neither decides whether a button may be pressed. The place given
 * to a button holds for the selector and scope it was read with, so whoever presses by it must use
 * the same two.
 */
import { BUILD_PAGE } from '../../../game/buildPage.ts';

/** A button that may order a construction, as the page draws it. */
export type ConstructionControl = {
  /** Its place among all that the selector matches in the scope. */
  index: number;
  /**
   * Untrimmed. A button without text content gives its value attribute, and without that an empty
   * string.
   */
  text: string;
  /** The text around it, without the notes that the game prints beside every button. */
  scopeText: string;
  classList: string[];
  /**
   * A button inside both sections is given as section2, because that role is looked for first.
   */
  sectionRole: 'section1' | 'section2' | null;
  onclick: string;
  insideForm: boolean;
  buttonType: string;
  videoFeature: boolean;
  disabled: boolean;
  visible: boolean;
  hasGoldChild: boolean;
};

export type UpgradeButtonFacts = Omit<ConstructionControl, 'index' | 'scopeText' | 'videoFeature' | 'visible'> & {
  insideUpgradeBlock: boolean;
};

export type UpgradeBlockFacts = { buildCount: number; blockCount: number; buildGids: number[]; buildLevels: number[] };

/**
 * A button that matches several parts is listed once, in document order. Changing the selector
 * changes the places, so a stored signature carries the selector along with its index.
 */
export const CONSTRUCTION_ACTION_CANDIDATE_SELECTOR =
  'button.green.build, button.build, .section1 button.green, form button.green';

export const UPGRADE_BLOCK_SELECTOR = `${BUILD_PAGE.build} .upgradeBuilding`;

/** Reads the buttons that a locator finds, so that reading and pressing count them alike. */
export function readConstructionControlsInPage(
  buttons: Element[],
  upgradeBlock: string,
): (ConstructionControl & UpgradeButtonFacts)[] {
  // Walks the text nodes itself, since textContent would include the notes. A note that mentions
  // the waiting loop would otherwise make a button that builds at once look like one that waits.
  const textWithoutNotes = (node: Node): string => {
    if (node.nodeType === Node.TEXT_NODE) return node.textContent ?? '';
    if (node instanceof Element && node.matches('span.none')) return '';
    return [...node.childNodes].map(textWithoutNotes).join('');
  };
  return buttons.map((button, index) => {
    // The nearest listed ancestor wins, whichever kind it is. Without one the parent serves, and a
    // button without a parent has an empty scope text.
    const container =
      button.closest('.upgradeBuilding, .section1, .section2, .buildActionOverview, form') ?? button.parentElement;
    const onclick = button.getAttribute('onclick') ?? '';
    return {
      index,
      text: button.textContent || button.getAttribute('value') || '',
      scopeText: container ? textWithoutNotes(container) : '',
      classList: [...button.classList],
      sectionRole: (['section2', 'section1'] as const).find((role) => button.closest(`.${role}`)) ?? null,
      onclick,
      insideForm: button.closest('form') !== null,
      insideUpgradeBlock: button.closest(upgradeBlock) !== null,
      buttonType: button.getAttribute('type')?.toLowerCase() ?? '',
      videoFeature: button.matches('.videoFeatureButton') || onclick.includes('VideoFeature'),
      disabled: button.matches('[disabled], .disabled'),
      visible: button.getClientRects().length > 0,
      hasGoldChild: button.querySelector('.gold, .goldIcon, .iconGold, .finishNow, .finishInstantly') !== null,
    };
  });
}

export function readUpgradeBlockInPage(selectors: { build: string; block: string }): UpgradeBlockFacts {
  const builds = [...document.querySelectorAll(selectors.build)];
  // Class names are read when there is exactly one build container. With two, both lists stay
  // empty, as a gid from one and a level from the other would describe no real building.
  const classes = builds.length === 1 ? builds.flatMap((build) => [...build.classList]) : [];
  // The classes gid10 and level4 give [10] and [4]. Names that don't match drop out, and a second
  // gid class stays in the list, so that the judgement can notice it.
  const numbersOf = (pattern: RegExp) => classes.flatMap((name) => pattern.exec(name)?.[1] ?? []).map(Number);
  return {
    buildCount: builds.length,
    blockCount: document.querySelectorAll(selectors.block).length,
    buildGids: numbersOf(/^gid(\d+)$/),
    buildLevels: numbersOf(/^level(\d+)$/),
  };
}
