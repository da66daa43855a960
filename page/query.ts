/*
 * Follows a locator's steps from a root to elements, each step working on what the one before it
 * found. CSS steps are parsed, and the engine only gathers candidates for them; each candidate is
 * then checked here from right to left, because the extra conditions and the limit at the scope
 * are this code's own.
 */
import type { TargetStep } from '../src/platform/android/page/bridgeProtocol.ts';
import { isVisible } from './elementReads.ts';
import { type Compound, type Condition, parseSelector, type Selector } from './selector.ts';

type Scope = Document | Element;

/** The elements that a locator's steps lead to, in document order. */
export function follow(steps: readonly TargetStep[], root: Scope): Element[] {
  return steps.reduce(take, [root]).filter((found) => found instanceof Element);
}

function take(found: Scope[], step: TargetStep): Scope[] {
  // Negative numbers count from the end. For -1 the end would be 0 and the slice empty, so it
  // becomes undefined: slice(-1) is the last one.
  if ('nth' in step) return found.slice(step.nth, step.nth + 1 || undefined);
  if ('has' in step) return found.filter((scope) => follow(step.has, scope).length > 0);
  const selector = parseSelector(step.css);
  // Nested scopes can find the same element twice; the set keeps it once.
  return [...new Set(found.flatMap((scope) => query(selector, scope)))];
}

/** As on the desktop, and unlike the engine's own query, no part of a selector matches above the scope. */
function query(selector: Selector, scope: Scope): Element[] {
  const namesScope = selector.some((compounds) => compounds.slice(-1).some(isScope));
  // For a selector such as ":scope + li" the matches lie next to the scope, not in it, so the
  // search has to start at its parent.
  const looksBeside = selector.some(([first, second]) => first && isScope(first) && isSibling(second));
  const within = (looksBeside && scope.parentElement) || scope;
  // A coarse choice by the last compound only; "*" stands in where it has conditions but no CSS.
  const candidates = [...within.querySelectorAll(selector.map((compounds) => compounds.at(-1)?.css || '*').join())];
  // querySelectorAll leaves out the element it starts from. Searched from the parent, the scope is
  // among the candidates already.
  if (namesScope && within === scope && scope instanceof Element) candidates.unshift(scope);
  return candidates.filter((element) => selector.some((compounds) => isMatchOf(compounds, element, scope)));
}

function isMatchOf(compounds: readonly Compound[], element: Element, scope: Scope): boolean {
  // Outside the scope, or on the scope itself, an element counts only if the selector names the
  // scope.
  const isInside = element !== scope && scope.contains(element);
  return (isInside || compounds.some(isScope)) && matches(compounds, element, scope);
}

function matches(compounds: readonly Compound[], element: Element, scope: Scope): boolean {
  const last = compounds.at(-1);
  if (!last || (last.css && !element.matches(last.css))) return false;
  if (!last.conditions.every((condition) => fulfils(element, condition, scope))) return false;
  const before = compounds.slice(0, -1);
  if (before.length === 0) return true;

  const step = (from: Element) => {
    // Ends the walk at the scope, so that no ancestor or sibling beyond it can satisfy the rest of
    // the selector.
    if (from === scope) return null;
    return isSibling(last) ? from.previousElementSibling : from.parentElement;
  };
  // The combinator belongs to the compound on its right. With ">" and "+" only the nearest element
  // is tried; otherwise the walk goes on until the rest matches.
  for (let other = step(element); other; other = step(other)) {
    if (matches(before, other, scope)) return true;
    if (last.combinator === '>' || last.combinator === '+') break;
  }
  return false;
}

function fulfils(element: Element, condition: Condition, scope: Scope): boolean {
  switch (condition.kind) {
    case 'visible':
      return isVisible(element);
    case 'scope':
      // In a whole document, the scope is its root element.
      return element === (scope instanceof Element ? scope : document.documentElement);
    case 'has-text':
      return plain(element.textContent ?? '').includes(plain(condition.text));
    case 'has':
      return query(condition.inner, element).length > 0;
    default:
      // For "is" one inner match is needed; for the other kind there must be none.
      return condition.inner.some((inner) => matches(inner, element, scope)) === (condition.kind === 'is');
  }
}

const isScope = ({ conditions }: Compound) => conditions.some(({ kind }) => kind === 'scope');
const isSibling = (compound?: Compound) => compound?.combinator === '+' || compound?.combinator === '~';
/**
 * Makes " Build\n Now" and "build now" equal, so texts compare without regard to case or line
 * breaks.
 */
const plain = (text: string) => text.replace(/\s+/g, ' ').trim().toLowerCase();
