/*
 * Writes the log lines about the village list: one line with its evidence for a sidebar read that
 * was refused, and one line per village for the changes of a merge. It keeps no memory of what was
 * logged, so the caller decides what is news and calls only when a line is due.
 */
import { createLogger } from '../../logging/logger.ts';
import type { SidebarSetEvidence, SidebarSetReason } from './sidebarSet.ts';
import type { VillageListChanges, VillageName } from './villageListMerge.ts';

export type KeptVillage = VillageName & { reason: string };

const UNKNOWN = 'N.A.';

const log = createLogger('VILLAGES', '🏘️');

const nameOf = ({ name, id }: VillageName) => `${name} (${id})`;

export function logRefusedSidebar(reason: SidebarSetReason, evidence: SidebarSetEvidence): void {
  log.info(`Live sidebar not used for the village list (${reason})${describe(evidence)}.`);
}

/** The news are the kept villages whose reason the log does not hold yet. */
export function logListChanges(
  changes: VillageListChanges,
  kept: readonly KeptVillage[],
  keptNews: readonly KeptVillage[],
): void {
  // The second argument takes the place of the logger's own icon for this line.
  for (const village of changes.added) log.info(`Added mid-run: ${nameOf(village)}`, '🆕');
  for (const { id, from, to } of changes.renamed) log.info(`Renamed mid-run: ${from} → ${to} (${id})`, '✏️');
  for (const village of changes.returned) log.info(`Back in the sidebar: ${nameOf(village)}`);
  for (const village of changes.removed) log.info(`village removed: ${nameOf(village)}`, '🗑️');
  for (const village of keptNews) {
    log.warn(`village not removed: ${nameOf(village)} (${village.reason}); hidden until its data can be dropped.`);
  }
  // A kept village can be among the missing too, and must not get a second line. The full `kept`
  // list is used rather than `keptNews`, so a village whose reason was logged earlier is also
  // passed over.
  const keptIds = new Set(kept.map(({ id }) => id));
  for (const village of changes.missing) {
    if (!keptIds.has(village.id)) log.warn(`Missing from sidebar mid-run: ${nameOf(village)}; its settings are kept.`);
  }
}

function describe(evidence: SidebarSetEvidence): string {
  const { slotCurrent, slotMax } = evidence;
  const ids = (list: string[]) => list.join(',') || 'none';
  // The empty first entry makes the joined text start with ' | ', so it can follow the caller's
  // sentence directly. With `??` a count of 0 or a sitter value of false is printed as it is, and
  // only null or undefined becomes N.A.
  return [
    '',
    `rows: ${evidence.rowCount}`,
    `Villages ${slotCurrent ?? UNKNOWN}/${slotMax ?? UNKNOWN}`,
    `VillageBoxes: ${evidence.villageBoxesCount ?? UNKNOWN}`,
    `sidebar-only: ${ids(evidence.sidebarOnly)}`,
    `VillageBoxes-only: ${ids(evidence.villageBoxesOnly)}`,
    `page host: ${evidence.pageHost ?? UNKNOWN}`,
    `world host: ${evidence.worldHost ?? UNKNOWN}`,
    `sitter: ${evidence.isSitter ?? UNKNOWN}`,
  ].join(' | ');
}
