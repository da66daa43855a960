/*
 * Builds the exported document from the sections' current values, renders it as file text and
 * suggests a file name. The format name, schema version and asAppVersion also serve the check that
 * reads files back, so a change to them affects both directions.
 */
import type { JsonRecord } from '../../../utils/readers.ts';
import type { PortableSection } from './portableSection.ts';

/** The one portable form of the owner's settings. */
export type SettingsExportDocument = {
  format: typeof SETTINGS_EXPORT_FORMAT;
  schemaVersion: typeof SETTINGS_SCHEMA_VERSION;
  exportedAt: string;
  appVersion: string | null;
  sourceWorld: { host: string } | null;
  settings: Record<string, JsonRecord>;
};

export type DocumentOrigin = { at: Date; appVersion: string | null; worldHost: string | null };

export const SETTINGS_EXPORT_FORMAT = 'taloven-settings';
export const SETTINGS_SCHEMA_VERSION = 1;

/** Throws when a store can't be read. */
export function buildSettingsDocument(
  sections: readonly PortableSection[],
  { at, appVersion, worldHost }: DocumentOrigin,
): SettingsExportDocument {
  // Key names must match the list in the document check, which refuses unknown ones.
  return {
    format: SETTINGS_EXPORT_FORMAT,
    schemaVersion: SETTINGS_SCHEMA_VERSION,
    exportedAt: at.toISOString(),
    appVersion: asAppVersion(appVersion),
    sourceWorld: worldHost === null ? null : { host: worldHost },
    settings: Object.fromEntries(sections.map((section) => [section.key, section.exportValue()])),
  };
}

/**
 * Answers null instead of throwing: "1.2.3-beta+7" passes, while "1.2 beta" fails on its space, as
 * do empty text and more than 64 characters.
 */
export function asAppVersion(raw: unknown): string | null {
  return typeof raw === 'string' && /^[A-Za-z0-9.+-]{1,64}$/.test(raw) ? raw : null;
}

export function toFileText(content: unknown): string {
  return `${JSON.stringify(content, null, 2)}\n`;
}

/** By the owner's calendar. */
export function suggestSettingsExportFileName(date: Date): string {
  // getMonth counts from zero, so March is 2, becomes 3 and is padded to "03".
  const pad = (number: number, digits: number) => String(number).padStart(digits, '0');
  return `taloven-settings-${pad(date.getFullYear(), 4)}-${pad(date.getMonth() + 1, 2)}-${pad(date.getDate(), 2)}.json`;
}
