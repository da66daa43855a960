import { asRecord, type JsonRecord } from '../../../utils/readers.ts';
import { readOr } from '../../../utils/readOr.ts';
import { withoutBidiControls } from '../../../utils/text.ts';
import { parseTravianAmount } from '../../liveStatus/amount.ts';
import type { RawQueueRow } from './trainingPage.page.ts';

/** A plain blank parts two numbers; those that don't break group the digits of one. */
const NUMBER = /\d(?:[\d,.\u00A0\u202F]*\d)?/g;

export function strip(text: string | null): string {
  return withoutBidiControls(text ?? '').trim();
}

export function parseCount(text: string | null | undefined): number | null {
  const amount = parseTravianAmount(text);
  return amount !== null && amount >= 0 ? amount : null;
}

/** 0:05:00 is 300 seconds. */
export function parseClockDuration(text: string | null): number | null {
  const [, hours, minutes, seconds] = /^(\d+):([0-5]?\d):([0-5]?\d)$/.exec(strip(text)) ?? [];
  return hours ? Number(hours) * 3_600 + Number(minutes) * 60 + Number(seconds) : null;
}

export function parseTimerSeconds({ value, dataValue, text }: RawQueueRow): number | null {
  const attribute = [value, dataValue].find((seconds) => /^\d+$/.test(seconds?.trim() ?? ''));
  return attribute ? Number(attribute) : parseClockDuration(text);
}

/** The number in a text that holds exactly one. */
export function parseSingleInteger(text: string | null): number | null {
  const numbers = strip(text).match(NUMBER);
  return numbers?.length === 1 ? parseCount(numbers[0]) : null;
}

export function parseUnitClass(className: string | null): string | null {
  const [only = null, ...others] = (className ?? '').split(/\s+/).filter((name) => /^u\d+$/.test(name));
  return others.length === 0 ? only : null;
}

export function parseFinishClock(text: string | null): string | null {
  return /^\d{1,2}:\d{2}(?::\d{2})?$/.exec(strip(text))?.[0] ?? null;
}

/** The flat object that the page's script writes behind a bare key; empty when there is none. */
export function parseScriptObject(script: string | null, key: string): JsonRecord {
  const [, json = ''] = new RegExp(`\\b${key}\\s*:\\s*(\\{[^{}]*\\})`).exec(script ?? '') ?? [];
  return asRecord(readOr(() => JSON.parse(json), null)) ?? {};
}
