import type { Language } from '../../src/modules/appSettings/appSettings.ts';
import { de } from './de.ts';
import { en } from './en.ts';
import { es } from './es.ts';
import { pl } from './pl.ts';
import { tr } from './tr.ts';
import { uk } from './uk.ts';

export type TextKey = keyof typeof en;
export type Dictionary = Readonly<Record<TextKey, string>>;

export const DICTIONARIES: Readonly<Record<Language, Dictionary>> = { uk, en, pl, de, tr, es };
