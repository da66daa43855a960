/*
 * Turns a checked document into the steps of an import and a summary for the owner, without
 * writing anything. It first decides whether world-bound fields may be applied, then trims the
 * values and takes a snapshot per section. The summary is drawn from the trimmed values, so it
 * describes what would really be written.
 */
import { omitFields } from '../records.ts';
import { compareWorlds, WORLD_BOUND_STATUS, type WorldBoundStatus } from '../worldHost.ts';
import type { CheckedDocument, DocumentMetadata, SectionValue } from './documentCheck.ts';
import type { LiveImpactChange, PortableSectionKey, SectionSnapshot, TemplateMerge } from './portableSection.ts';

/** What an import will write, and over what. */
export type ImportPlan = { success: true; steps: ImportStep[]; summary: ImportSummary };
type ImportStep = SectionValue & { snapshot: SectionSnapshot };

export type ImportSummary = Omit<DocumentMetadata, 'sourceWorldHost'> & {
  sections: PortableSectionKey[];
  worldBound: { status: WorldBoundStatus; applied: boolean; skipped: { section: PortableSectionKey; field: string }[] };
  liveImpactChanges: LiveImpactChange[];
  buildTemplates?: TemplateMerge;
};

/** Throws when a store can't be read. */
export function planImport({ metadata, values }: CheckedDocument, currentHost: string | null): ImportPlan {
  // The source host is used for the comparison and kept out of the summary, which carries the
  // resulting status instead.
  const { sourceWorldHost, ...origin } = metadata;
  const status = compareWorlds(sourceWorldHost, currentHost);
  // One section's doubt is enough to hold back the world-bound fields of all sections. Sections
  // without this check count as no.
  const isOfAnotherAccount = values.some(({ section, value }) => section.isOfAnotherAccount?.(value));
  const applied = status === WORLD_BOUND_STATUS.SAME_WORLD && !isOfAnotherAccount;
  const skippedOf = ({ section }: SectionValue) => (applied ? [] : section.worldBoundFieldNames);

  // Snapshots are taken for all sections at this point, so an unreadable store stops the plan
  // before a step exists to be written.
  const steps = values.map((one) => ({
    section: one.section,
    value: omitFields(one.value, skippedOf(one)),
    snapshot: one.section.snapshot(),
  }));
  const skipped = values.flatMap((one) => skippedOf(one).map((field) => ({ section: one.section.key, field })));
  // A null description adds nothing. Others land in the summary under their section's key, which
  // is how `buildTemplates` gets there.
  const descriptions = steps.flatMap(({ section, value, snapshot }) => {
    const description = snapshot.describe(value);
    return description ? [[section.key, description] as const] : [];
  });

  return {
    success: true,
    steps,
    summary: {
      ...origin,
      sections: steps.map(({ section }) => section.key),
      worldBound: { status, applied, skipped },
      liveImpactChanges: steps.flatMap(({ section, value }) => section.describeLiveImpact(value)),
      ...Object.fromEntries(descriptions),
    },
  };
}
