import type { StatusSnapshot } from '../../../../src/control/status/statusSnapshot.ts';
import { getLanguage, translate } from '../../../i18n/translate.ts';
import { resolveActivityVillage } from '../../../parts/activityText.ts';
import { filledText } from '../../../parts/fields.ts';
import { formatDay, formatTimeWithSeconds, NOTHING } from '../../../parts/format.ts';
import type { JournalEvent } from './journalEvent.ts';

export type Villages = readonly Pick<StatusSnapshot['villages'][number], 'id' | 'name'>[];
export type EventDetail = { key: string; label: string; value: string; title?: string };
export type VillageOption = { id: string; name: string };

/** 14:31:07, in the device's time zone. */
export function formatEventClock(at: string): string {
  const date = new Date(at);
  // A text that is no date parses to an invalid Date, whose time is NaN.
  if (Number.isNaN(date.getTime())) return '--:--:--';
  return formatTimeWithSeconds(date);
}

/** For the first event of each day its date, for the others null. */
export function nameDays(events: readonly Pick<JournalEvent, 'at'>[]): (string | null)[] {
  // Compared is just the event before, so the events must come in order of time. Two of the 26th
  // and one of the 25th give a date, null, a date.
  let previous = '';
  return events.map(({ at }) => {
    const date = new Date(at);
    const day = date.toDateString();
    if (day === previous) return null;
    previous = day;
    return formatDay(date);
  });
}

/** The villages of the account, those that the journal still tells of, and the one that is chosen. */
export function listVillageOptions(
  villages: Villages,
  events: readonly JournalEvent[],
  selectedVillageId: string,
): VillageOption[] {
  // The account's villages go in first, so their present names win over those noted in events; an
  // empty name gives way to the id.
  const names = new Map(villages.map(({ id, name }) => [id, filledText(name) ?? id]));
  for (const { villageId, villageName } of events) {
    // Events of the whole account have no village. For a village that is gone, the first event in
    // the list gives the name.
    if (villageId !== null && !names.has(villageId)) names.set(villageId, villageName ?? villageId);
  }
  // Without this the chosen filter would have no option to stand on.
  if (selectedVillageId && !names.has(selectedVillageId)) names.set(selectedVillageId, selectedVillageId);
  const { compare } = new Intl.Collator(getLanguage());
  return Array.from(names, ([id, name]) => ({ id, name })).sort((one, other) => compare(one.name, other.name));
}

/** Everything that is known of an event, for whoever wants to know it exactly. */
export function describeEventDetails(event: JournalEvent, villages: Villages): EventDetail[] {
  const { module, kind, severity, villageId, at, params, details } = event;
  // The prefixes param. and detail. keep the keys apart: a parameter called kind becomes
  // param.kind and cannot clash with the fixed line of that key, by which the rows are told apart.
  // Details are numbered from 1 for the reader, from 0 in their keys.
  return [
    {
      key: 'module',
      label: translate('events.details.module'),
      value: `${translate(`events.module.${module}`)} (${module})`,
    },
    { key: 'kind', label: translate('events.details.kind'), value: kind },
    {
      key: 'severity',
      label: translate('events.details.severity'),
      value: translate(`events.severity.${severity}`),
    },
    {
      key: 'village',
      label: translate('events.details.village'),
      value: resolveActivityVillage(event, villages) ?? translate('events.accountLevel'),
    },
    { key: 'villageId', label: translate('events.details.villageId'), value: villageId ?? NOTHING },
    {
      key: 'time',
      label: translate('events.details.time'),
      value: at,
      title: `${formatDay(new Date(at))} ${formatEventClock(at)}`,
    },
    ...Object.entries(params).map(([name, value]) => ({ key: `param.${name}`, label: name, value: String(value) })),
    ...details.map((detail, index) => ({
      key: `detail.${index}`,
      label: `#${index + 1}`,
      value: Object.entries(detail)
        .map(([name, value]) => `${name}: ${value}`)
        .join(' · '),
    })),
  ];
}
