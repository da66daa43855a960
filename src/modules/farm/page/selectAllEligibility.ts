/*
 * Adds the present state of the select-all box to the caller's question about targets and troops,
 * lets explainSelectAllEligibility decide, and logs the verdict with its reason. It only reads the
 * page and returns the bare decision.
 */
import { createLogger } from '../../../logging/logger.ts';
import type { ElementHandle } from '../../../utils/gamePage.ts';
import { readFarmList } from './farmLists.ts';
import type { SelectAllMasterMatch } from './selectAllBox.ts';
import { explainSelectAllEligibility, type SelectAllQuestion } from './targetChoice.ts';

const log = createLogger('FARM', '🌾');

/** Whether one click on the select-all box provably comes to the same as one on each wanted row. */
export async function isSelectAllEligible(
  container: ElementHandle,
  { handle, count }: SelectAllMasterMatch,
  question: Pick<
    SelectAllQuestion,
    'intendedTargets' | 'allSelectableRowIds' | 'requiredByTroopType' | 'availableByTroopType'
  >,
): Promise<boolean> {
  // A missing handle, or a check that throws, counts as neither visible nor enabled, so doubt is
  // passed on as a no.
  const { eligible, reason, acceptedIds, rowIds, missingIds, extraIds, masterFound } = explainSelectAllEligibility({
    ...question,
    selectAllCheckboxCount: count,
    selectAllVisible: (await handle?.isVisible().catch(() => false)) ?? false,
    selectAllEnabled: (await handle?.isEnabled().catch(() => false)) ?? false,
  });
  // Read for the log alone; the decision is already made, and an unreadable list shows as 0 rows.
  const rowCount = (await readFarmList(container))?.rows.length ?? 0;
  log.info(
    `Select-all eligibility | rows: ${rowCount} | row checkboxes: ${rowIds.length} | accepted: ${acceptedIds.length} | ` +
      `master: ${masterFound ? 'found' : 'missing'} | result: ${eligible ? reason : `rejected (${reason})`}`,
  );
  // The ids are spelled out only when the accepted and selectable sets differ.
  if (missingIds.length > 0 || extraIds.length > 0) {
    log.info(
      `Select-all id diff | accepted: [${acceptedIds.join(', ')}] | selectable: [${rowIds.join(', ')}] | ` +
        `missing: [${missingIds.join(', ')}] | extra: [${extraIds.join(', ')}]`,
    );
  }
  return eligible;
}
