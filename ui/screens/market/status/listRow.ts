/** A row of one of the screen's lists: a paragraph of short facts. */
export type ListRow = {
  mark?: 'unverified' | 'alert' | null;
  status?: string;
  villageId?: string;
  facts: Fact[];
};

export type Fact = { className: string; text: string; title: string };
export type BadgeTone = 'accent' | 'neutral' | 'success' | 'warning' | 'danger';

type FactKind = 'route' | 'resources' | 'reason' | 'time' | 'code' | 'hint' | 'mode' | 'detail';

/** None without a text. */
export function fact(kind: FactKind, text: string | null | undefined | false, title?: string | null): Fact[] {
  return text ? [{ className: `market-row-${kind}`, text, title: title ?? '' }] : [];
}

export function badge(tone: BadgeTone, text: string): Fact {
  return { className: `tl-badge tl-badge--${tone}`, text, title: '' };
}
