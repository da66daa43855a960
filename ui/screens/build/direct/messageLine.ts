/*
 * Writes a message into one element, or empties it for null, and sets the class each time so that
 * an error look doesn't outlast its message.
 */
import { setClassName, setText, setTitle } from '../../../parts/draw.ts';
import { byId } from '../../../parts/elements.ts';
import type { Message } from './reviewTexts.ts';

export function createMessageLine(id: string, plainClass: string): (message: Message | null) => void {
  const line = byId(id);

  return (message) => {
    setText(line, message?.text ?? '');
    setTitle(line, message?.tooltip ?? '');
    setClassName(line, message?.isError ? 'tl-error' : plainClass);
  };
}
