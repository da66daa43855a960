/*
 * Builds cells, tables and documents in the shape of the page observers' evidence, so that parsers
 * can be tested without a DOM.
 */
import type { CellEvidence, StatisticsDocumentEvidence, TableEvidence } from './pageObservers.page.ts';

/** A cell as the page observers answer it; `links` are addresses, `images` pairs of class and alternative text. */
export function cellOf(
  name: string,
  {
    text = '',
    links = [],
    images = [],
    inside = [],
  }: {
    text?: string;
    links?: string[];
    images?: [className: string, alt: string | null][];
    /**
     * Given separately: classes of `images` are not copied into `classTokens`, so a test that
     * needs them there must list them here.
     */
    inside?: string[];
  } = {},
): CellEvidence {
  // The name is split at spaces, so "vil villageName" gives two classes.
  return {
    classes: name.split(' '),
    text,
    links: links.map((href) => ({ href, text: '' })),
    images: images.map(([className, alt]) => ({ className, alt })),
    classTokens: inside,
  };
}

export function tableOf(
  name: string,
  rows: CellEvidence[][],
  { headers = [], highlighted = [] }: { headers?: CellEvidence[]; highlighted?: number[] } = {},
): TableEvidence {
  // The name serves as both id and only class. Header texts are taken from the header cells, so
  // the two lists cannot disagree.
  return {
    id: name,
    classes: [name],
    headers: headers.map(({ text }) => text),
    headerCells: headers,
    rows: rows.map((cells, at) => ({ classes: highlighted.includes(at) ? ['hl'] : [], cells })),
  };
}

export function documentOf(tables: TableEvidence[]): StatisticsDocumentEvidence {
  return { contentRootPresent: true, contentRootClasses: [], title: null, navigationLinks: [], tables };
}
