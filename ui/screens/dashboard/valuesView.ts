import { setText, setTone } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import type { Value } from './value.ts';

/** Draws values into the elements whose ids they are listed under. */
export function createValuesView(): (values: Readonly<Record<string, Value>>) => void {
  const elements = new Map<string, HTMLElement>();

  return (values) => {
    for (const [id, { text, tone }] of Object.entries(values)) {
      const element = elements.get(id) ?? byId(id);
      elements.set(id, element);
      setText(element, text);
      setTone(element, tone);
    }
  };
}
