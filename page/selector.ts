/** CSS selectors with `:visible` and `:has-text("…")`, taken apart as far as the engine can't match them itself. */
export type Selector = Compound[][];

export type Compound = {
  /** How it stands to the compound before it. */
  combinator: string;
  css: string;
  conditions: Condition[];
};

export type Condition =
  | { kind: 'visible' }
  | { kind: 'scope' }
  | { kind: 'has-text'; text: string }
  | { kind: 'has' | 'not' | 'is'; inner: Selector };

const OWN = /:(visible|scope|has-text)(?![\w-])/;
const PSEUDO_CLASS = /^:([\w-]+)(?:\((.*)\))?$/s;
const COMBINATOR = /^[\s>+~]$/;
/** An escape, a quoted text, a pseudo-class's name, or any one character. */
const TOKEN = /\\(?:[\da-f]{1,6}\s?|.)|"(?:\\.|[^"\\])*"|'(?:\\.|[^'\\])*'|:[\w-]+|./gis;

export function parseSelector(text: string): Selector {
  const list: string[][] = [[]];
  for (const piece of piecesOf(text)) {
    if (piece === ',') list.push([]);
    else list.at(-1)?.push(piece);
  }
  return list.map(compoundsOf);
}

/** Cuts a selector up, but nothing in brackets; round ones stay with their pseudo-class. */
function piecesOf(text: string): string[] {
  const pieces: string[] = [];
  let depth = 0;
  for (const [token] of text.matchAll(TOKEN)) {
    pieces.push(depth > 0 || token === '(' ? (pieces.pop() ?? '') + token : token);
    if (token === '(' || token === '[') depth += 1;
    if (token === ')' || token === ']') depth -= 1;
  }
  return pieces;
}

function compoundsOf(pieces: readonly string[]): Compound[] {
  const compounds: Compound[] = [];
  let combinator: string | null = ' ';
  for (const piece of pieces) {
    if (COMBINATOR.test(piece)) {
      combinator = piece.trim() || (combinator ?? ' ');
      continue;
    }
    if (combinator) compounds.push({ combinator, css: '', conditions: [] });
    combinator = null;
    const compound = compounds.at(-1);
    const condition = conditionOf(piece);
    if (condition) compound?.conditions.push(condition);
    else if (compound) compound.css += piece;
  }
  const [first] = compounds;
  if (!first || combinator?.trim()) throw new SyntaxError(`"${pieces.join('')}" is not a valid selector`);
  if (first.combinator === ' ') return compounds;
  return [{ combinator: ' ', css: '', conditions: [{ kind: 'scope' }] }, ...compounds];
}

function conditionOf(piece: string): Condition | null {
  const [, kind, argument = ''] = PSEUDO_CLASS.exec(piece) ?? [];
  if (kind === 'visible' || kind === 'scope') return { kind };
  if (kind === 'has-text') return { kind, text: argument.trim().slice(1, -1).replace(/\\(.)/g, '$1') };
  const holdsSelectors = kind === 'has' || kind === 'not' || kind === 'is';
  return holdsSelectors && OWN.test(argument) ? { kind, inner: parseSelector(argument) } : null;
}
