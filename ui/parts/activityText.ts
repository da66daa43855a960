import type { StatusSnapshot } from '../../src/control/status/statusSnapshot.ts';
import type { ActivityEntry } from '../../src/core/activityEntry.ts';
import { findText, type TextValues } from '../i18n/translate.ts';
import { describeReason, findCodeText } from './codeText.ts';
import { tellDodge } from './dryRun.ts';
import { filledText } from './fields.ts';
import { formatTimeOfDay, NOT_AVAILABLE } from './format.ts';
import { findHeroCodeText } from './heroCodes.ts';

const ACTIVITY_TIME_PARAMS: readonly string[] = ['until', 'next'];

/** Values that have words of their own, by the name of their parameter. */
const ACTIVITY_PARAM_KEY_PREFIXES = new Map([
  ['building', 'build.planner.building.'],
  ['reason', 'activity.reason.'],
  ['heroReason', 'hero.code.'],
  ['give', 'activity.resource.'],
  ['want', 'activity.resource.'],
  ['breakModule', 'events.module.'],
]);

const PLACEHOLDER = /\{\{[^{}]*\}\}/g;

/** An event or alert in one line; where it doesn't say enough for the whole text, the short one. */
export function describeActivityText({
  module,
  kind,
  params,
}: Pick<ActivityEntry, 'module' | 'kind' | 'params'>): string {
  const key = `activity.${module}.${kind}`;
  const values = translateActivityParams(params);
  const text = tellDodge(findText(key, values) ?? key, params.isDryRun === true);
  if (text.search(PLACEHOLDER) === -1) return text;
  return (findText(`${key}.short`, values) ?? text).replace(PLACEHOLDER, NOT_AVAILABLE);
}

function translateActivityParams(params: ActivityEntry['params']): TextValues {
  return Object.fromEntries(Object.entries(params).map(([name, value]) => [name, wordFor(name, value)]));
}

/** The village that an entry is about; null for the whole account and for a village without a name. */
export function resolveActivityVillage(
  { villageId, villageName }: Pick<ActivityEntry, 'villageId' | 'villageName'>,
  villages: readonly Pick<StatusSnapshot['villages'][number], 'id' | 'name'>[],
): string | null {
  if (villageName || villageId === null) return villageName;
  return filledText(villages.find(({ id }) => id === villageId)?.name);
}

function wordFor(name: string, value: ActivityEntry['params'][string]): string {
  if (typeof value !== 'string') return String(value);
  if (ACTIVITY_TIME_PARAMS.includes(name)) {
    const time = Date.parse(value);
    return Number.isNaN(time) ? value : formatTimeOfDay(time);
  }
  if (name === 'code') return describeReason(value);
  const prefix = ACTIVITY_PARAM_KEY_PREFIXES.get(name);
  return (prefix && findText(prefix + value)) || findOtherWord(name, value) || value;
}

/** Modules also report groups of fields, the gold journal's reasons and the step at which the hero failed. */
function findOtherWord(name: string, value: string): string | null {
  if (name === 'building') return findText(`buildDirect.group.${value}`);
  if (name === 'reason') return findCodeText('goldJournal.reason.', value);
  return name === 'heroReason' ? findHeroCodeText(value) : null;
}
