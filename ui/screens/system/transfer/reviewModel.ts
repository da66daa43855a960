/*
 * Prepares what the owner reads before confirming an import: facts about the file, the sections it
 * holds, the fields tied to a game world that are left out, and the changes to the running bot. It
 * only builds texts from the summary and applies nothing. The texts are fixed in the language of
 * the moment, so the review must be built again after a change of language.
 */
import type { ImportSummary } from '../../../../src/modules/settingsTransfer/portable/importPlan.ts';
import type { PortableSectionKey } from '../../../../src/modules/settingsTransfer/portable/portableSection.ts';
import { findText, translate } from '../../../i18n/translate.ts';
import { localeOfPage } from '../../../parts/format.ts';
import { buildSettingsTransferLiveImpactRows, type ReviewItem } from './liveImpact.ts';

/** The import that the owner is asked about. */
export type PendingImport = { token: string; summary: ImportSummary; fileName: string };

export type ImportReview = {
  /** By the end of their element's id. */
  facts: Record<'File' | 'ExportedAt' | 'AppVersion' | 'SchemaVersion', string>;
  sections: ReviewItem[];
  /**
   * Null when the fields tied to a world are applied, as there is nothing to explain then.
   */
  worldBound: { message: string; fields: ReviewItem[] } | null;
  liveImpact: ReviewItem[];
};

/**
 * Even "same-world" has a text, because a matching world doesn't by itself mean that the fields
 * were applied.
 */
const WORLD_BOUND_KEYS = {
  'different-world': 'settingsTransfer.worldBound.differentWorld',
  'source-world-unknown': 'settingsTransfer.worldBound.sourceWorldUnknown',
  'current-world-unknown': 'settingsTransfer.worldBound.currentWorldUnknown',
  'same-world': 'settingsTransfer.worldBound.notApplied',
} as const;

export function buildSettingsTransferSummaryModel({ summary, fileName }: PendingImport): ImportReview {
  const unknown = translate('settingsTransfer.unknown');
  return {
    facts: {
      File: fileName,
      ExportedAt: formatExportDate(summary.exportedAt) ?? unknown,
      AppVersion: summary.appVersion ?? unknown,
      SchemaVersion: String(summary.schemaVersion),
    },
    sections: summary.sections.map((id) => ({ id, text: describeSection(id, summary) })),
    worldBound: buildSettingsTransferWorldBoundNotice(summary.worldBound),
    liveImpact: buildSettingsTransferLiveImpactRows(summary.liveImpactChanges),
  };
}

function describeSection(key: PortableSectionKey, { buildTemplates }: ImportSummary): string {
  // Sections other than the build templates, and templates without counts, get the plain section
  // name.
  if (key !== 'buildTemplates' || !buildTemplates) return translate(`settingsTransfer.section.${key}`);
  // A total of 0 has a text of its own, so the owner isn't shown a count of nothing.
  if (buildTemplates.total === 0) return translate('settingsTransfer.section.buildTemplatesEmpty');
  return translate('settingsTransfer.section.buildTemplatesCount', buildTemplates);
}

function buildSettingsTransferWorldBoundNotice(worldBound: ImportSummary['worldBound']): ImportReview['worldBound'] {
  if (worldBound.applied) return null;
  // A skipped field without a text is dropped from the list, but the message above the list
  // remains.
  const fields = worldBound.skipped.flatMap(({ section, field }) => {
    const text = findText(`settingsTransfer.worldBound.field.${field}`);
    return text ? { id: `${section}.${field}`, text } : [];
  });
  return { message: translate(WORLD_BOUND_KEYS[worldBound.status]), fields };
}

/** With its year: a file may be old. */
function formatExportDate(text: string): string | null {
  const time = Date.parse(text);
  // Formatting NaN would throw a RangeError; null lets the caller show the date as unknown.
  if (Number.isNaN(time)) return null;
  return new Intl.DateTimeFormat(localeOfPage(), { dateStyle: 'medium', timeStyle: 'short' }).format(time);
}
