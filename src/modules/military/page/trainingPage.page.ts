/*
 * Collects the raw texts and attributes of a training page in one synchronous pass over the
 * document, so that all parts describe the same moment. Nothing is parsed or judged here; missing
 * elements become null and the interpretation is left to others. The function uses only its
 * argument, its own helpers and the DOM, and the imports are types, so it can run inside the
 * browser page. Helpers must stay within it for that to hold.
 */
import type { BySlot } from '../amounts.ts';
import type { TrainingPageSelectors } from './selectors.ts';

/** A training building's page in its own words; null where an element is missing. */
export type TrainingPageEvidence = {
  formPresent: boolean;
  /**
   * Tells a page without a queue table from one whose table has no rows.
   */
  tablePresent: boolean;
  rows: RawQueueRow[];
  units: RawUnit[];
  resourcesScript: Text;
};

export type RawQueueRow = {
  value: Text;
  dataValue: Text;
  text: Text;
  unitClassName: Text;
  descText: Text;
  cancellable: boolean;
  finishText: Text;
};

export type RawUnit = {
  troopId: Text;
  nameTexts: Text[];
  unitClassName: Text;
  presentText: Text;
  cost: BySlot<Text>;
  upkeep: Text;
  duration: Text;
  maxLinks: { onclick: Text; text: Text }[];
};

type Text = string | null;

export function readTrainingPageEvidenceInPage(selectors: TrainingPageSelectors): TrainingPageEvidence {
  const all = (selector: string, root: ParentNode = document) => [...root.querySelectorAll(selector)];
  const textOf = (selector: string, root: ParentNode = document) => root.querySelector(selector)?.textContent ?? null;
  const classOf = (selector: string, root: ParentNode) => root.querySelector(selector)?.getAttribute('class') ?? null;
  // Spelled out here because a helper imported from a module would not exist inside the page.
  const bySlot = (slots: BySlot<string>, read: (selector: string) => Text) => {
    return { r1: read(slots.r1), r2: read(slots.r2), r3: read(slots.r3), r4: read(slots.r4) };
  };

  const readRow = (row: Element): RawQueueRow => {
    const timer = row.querySelector(selectors.queueTimer);
    // Only a span in first place counts as the finish time; any other element there gives null.
    const finish = row.querySelector(selectors.queueFinish)?.firstElementChild;
    return {
      value: timer?.getAttribute('value') ?? null,
      dataValue: timer?.getAttribute('data-value') ?? null,
      text: timer?.textContent?.trim() ?? null,
      unitClassName: classOf(selectors.queueUnitImage, row),
      descText: textOf(selectors.queueDesc, row),
      cancellable: row.querySelector(selectors.queueCancel) !== null,
      finishText: finish?.matches('span') ? finish.textContent : null,
    };
  };

  const readUnit = (block: Element): RawUnit => {
    const costLine = block.querySelector(selectors.unitCostWrapper);
    // The number is not inside the icon, so the path goes from the icon up to its parent and down
    // to the value. A break anywhere on the way gives null for that one resource.
    const valueBeside = (icon: string) => {
      return costLine?.querySelector(icon)?.parentElement?.querySelector('.value')?.textContent ?? null;
    };
    return {
      troopId: block.getAttribute('data-troopid'),
      nameTexts: all(selectors.unitNameLink, block).map((link) => link.textContent),
      unitClassName: classOf(selectors.unitImage, block),
      presentText: textOf(selectors.unitPresent, block),
      cost: bySlot(selectors.unitCostIcons, valueBeside),
      upkeep: valueBeside(selectors.unitUpkeepIcon),
      duration: textOf(selectors.unitDuration, block),
      maxLinks: all(selectors.unitMaxLink, block).map((link) => {
        return { onclick: link.getAttribute('onclick'), text: link.textContent };
      }),
    };
  };

  // The first script that contains the marker is taken, and null stands for none.
  const script = all(selectors.resourcesScript).find(({ textContent }) => {
    return textContent?.includes(selectors.resourcesScriptMarker);
  });
  // Rows marked with the "next" class are left out of the queue. Units come in the order of the
  // wrapper selectors, favourites first. The script is cut to its maximum length, so anything
  // behind that point is not seen by later parsing.
  return {
    formPresent: document.querySelector(selectors.form) !== null,
    tablePresent: document.querySelector(selectors.queueTable) !== null,
    rows: all(selectors.queueRow)
      .filter((row) => !row.classList.contains(selectors.queueNextRowClass))
      .map(readRow),
    units: selectors.unitWrappers.flatMap((selector) => all(selector)).map(readUnit),
    resourcesScript: script?.textContent?.slice(0, selectors.resourcesScriptMaxLength) ?? null,
  };
}
