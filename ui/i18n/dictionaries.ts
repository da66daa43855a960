/*
 * Merges the text families of each language into one flat dictionary per language, and derives
 * from the English texts the keys that the others must have.
 */
import type { Language } from '../../src/modules/appSettings/appSettings.ts';
import * as de from './de.ts';
import * as en from './en.ts';
import * as es from './es.ts';
import * as pl from './pl.ts';
import * as tr from './tr.ts';
import * as uk from './uk.ts';

type English = typeof en;
/** Every language has the families of the English one, and each family the same keys. */
type Families = { readonly [Family in keyof English]: Readonly<Record<keyof English[Family], string>> };

/**
 * Taken family by family, because keyof on a union of families would keep only the keys they
 * share.
 */
export type TextKey = { [Family in keyof English]: keyof English[Family] }[keyof English];
export type Dictionary = Readonly<Record<TextKey, string>>;

export const DICTIONARIES: Readonly<Record<Language, Dictionary>> = {
  uk: join(uk),
  en: join(en),
  pl: join(pl),
  de: join(de),
  tr: join(tr),
  es: join(es),
};

function join(families: Families): Dictionary {
  // The new object leaves the families unchanged; if two of them had the same key, the later one
  // would win.
  return Object.assign({}, ...Object.values(families));
}
