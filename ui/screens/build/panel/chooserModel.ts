/*
 * Sorts the chooser's entries into columns by group and, inside a column, into sections by status.
 * Entries marked as not possible here skip that grid and share one closing column, whatever their
 * group. Both levels are built in full first and pruned afterwards, so the order on screen comes
 * from the two constant tables and not from the input.
 */
import type { EmptySlotChooserEntry } from '../../../../src/modules/economy/direct/slotPanelTypes.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';

export type ChooserColumnDescriptor = { title: TextKey; sections: readonly ChooserSectionDescriptor[] };

export type ChooserSectionDescriptor = {
  tone: 'available' | 'locked' | 'built' | 'na';
  heading: TextKey | null;
  entries: readonly EmptySlotChooserEntry[];
};

const CHOOSER_GROUPS = [
  { group: 'infrastructure', title: 'buildDirect.chooser.groupInfrastructure' },
  { group: 'army', title: 'buildDirect.chooser.groupArmy' },
  { group: 'resources', title: 'buildDirect.chooser.groupResources' },
] as const;

const CHOOSER_STATUSES = [
  { status: 'available', tone: 'available', heading: 'buildDirect.chooser.available' },
  { status: 'locked', tone: 'locked', heading: 'buildDirect.chooser.locked' },
  { status: 'already-built', tone: 'built', heading: 'buildDirect.chooser.alreadyBuilt' },
] as const;

/** A column for each group, and a last one for what can never stand here; none of them empty. */
export function getDirectChooserColumnDescriptors(
  entries: readonly EmptySlotChooserEntry[],
): ChooserColumnDescriptor[] {
  // Each filter keeps the input order within a section. An entry whose group or status is in
  // neither table, and is not 'not-possible-here', appears in no column.
  const groups = CHOOSER_GROUPS.map(({ group, title }) => ({
    title,
    sections: CHOOSER_STATUSES.map(({ status, ...section }) => ({
      ...section,
      entries: entries.filter((entry) => entry.group === group && entry.status === status),
    })),
  }));
  const impossible = entries.filter(({ status }) => status === 'not-possible-here');
  const columns: ChooserColumnDescriptor[] = [
    ...groups,
    { title: 'buildDirect.chooser.notPossible', sections: [{ tone: 'na', heading: null, entries: impossible }] },
  ];
  // Sections have to be pruned before columns: a column counts as empty only once its empty
  // sections are gone.
  return columns
    .map(({ title, sections }) => ({ title, sections: sections.filter((section) => section.entries.length > 0) }))
    .filter(({ sections }) => sections.length > 0);
}
