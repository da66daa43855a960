import { findText } from '../i18n/translate.ts';
import { NOT_AVAILABLE } from './format.ts';

/** The module for which a page of the game was read. */
export function snapshotSourceLabel(source: string | null | undefined): string {
  if (!source) return NOT_AVAILABLE;
  return findText(`build.snapshot.source.${source}`) ?? source;
}
