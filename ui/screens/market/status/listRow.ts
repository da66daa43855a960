/** A row of one of the screen's lists: a paragraph of short facts. */
export type ListRow = {
  mark?: 'unverified' | 'alert' | null;
  status?: string;
  villageId?: string;
  /** Null for one that is missing. */
  facts: readonly (Fact | null)[];
};

export type Fact = { className: string; text: string; title: string };
export type BadgeTone = 'accent' | 'neutral' | 'success' | 'warning' | 'danger';

type FactKind = 'route' | 'resources' | 'reason' | 'time' | 'code' | 'hint' | 'mode' | 'detail';

/** Null without a text. */
export function fact(kind: FactKind, text: string | null | undefined | false, title?: string | null): Fact | null {
  return text ? { className: `market-row-${kind}`, text, title: title ?? '' } : null;
}

export function badge(tone: BadgeTone, text: string): Fact {
  return { className: `tl-badge tl-badge--${tone}`, text, title: '' };
}
