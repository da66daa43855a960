/** Whether a class attribute, as it was read from the page, holds this very word. */
export function hasClass(classText: string | null | undefined, word: string): boolean {
  return (classText ?? '').split(/\s+/).includes(word);
}
