/** Markup that needs no further escaping. */
export type Html = { readonly markup: string };
export type Part = Html | string | number | boolean | null | undefined | readonly Part[];

const ENTITIES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/** A template literal of markup: values are escaped, nested markup and lists of it are not; false and null vanish. */
export function html(texts: TemplateStringsArray, ...values: readonly Part[]): Html {
  return { markup: texts.map((text, i) => text + write(values[i])).join('') };
}

/** Text that stands in the page as it is: a script, a style. */
export const raw = (markup: string): Html => ({ markup });

/** A value inside a script. */
export const json = (value: unknown): Html => raw(JSON.stringify(value).replaceAll('<', '\\u003c'));

/** An amount as the game writes it: grouped, between direction marks, with a true minus. */
export const amount = (value: number): string => {
  const whole = Math.floor(value);
  const digits = String(Math.abs(whole)).replace(/\B(?=(\d{3})+$)/g, ',');
  return `\u202D${whole < 0 ? '\u2212' : ''}${digits}\u202C`;
};

/** Seconds as `H:MM:SS`. */
export const duration = (seconds: number): string => {
  const twoDigits = (value: number) => String(Math.floor(value) % 60).padStart(2, '0');
  return `${Math.floor(seconds / 3600)}:${twoDigits(seconds / 60)}:${twoDigits(seconds)}`;
};

/** Whole seconds from one moment to a later one. */
export const secondsUntil = (later: number, now: number): number => Math.max(0, Math.ceil((later - now) / 1000));

/** Seconds that the page's script counts down. */
export const countdown = (seconds: number): Html =>
  html`<span class="timer" counting="down" value="${seconds}" data-value="${seconds}">${duration(seconds)}</span>`;

/** The time of day, `14:05` or `14:05:09`, where this machine stands. */
export const clockTime = (at: number, { withSeconds = false } = {}): string =>
  new Date(at).toTimeString().slice(0, withSeconds ? 8 : 5);

/** Both coordinates as every page shows them. */
export const coordinates = ({ x, y }: { x: number; y: number }): Html =>
  html`<span class="coordinateX">(${amount(x)}</span>|<span class="coordinateY">${amount(y)})</span>`;

/** Markup that the page's script puts in this place some time after the load. */
export const late = (afterMs: number, content: Html): Html =>
  html`<template data-after="${afterMs}">${content}</template>`;

function write(value: Part): string {
  if (value === null || value === undefined || typeof value === 'boolean') return '';
  if (typeof value === 'string') return value.replace(/[&<>"']/g, (sign) => ENTITIES[sign] ?? sign);
  if (typeof value === 'number') return String(value);
  return 'markup' in value ? value.markup : value.map(write).join('');
}
