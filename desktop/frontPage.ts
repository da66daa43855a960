/*
 * Builds the whole page as one HTML string, with its style inline and its words translated.
 */
import { setLanguage, translate } from '../ui/i18n/translate.ts';

const STYLE = `
  :root { color-scheme: light dark; font: 17px/1.5 "Segoe UI", Roboto, "Noto Sans", "Liberation Sans", sans-serif }
  body { max-width: 34em; margin: 18vh auto; padding: 0 2em; color: light-dark(#172728, #dfe8e7); background: light-dark(#eef2f2, #12191a) }
  h1 { font-size: 1.5em }`;

/** The page that lies in front of the game. */
export function wordFrontPage(language: unknown): string {
  // Has to come before the translate calls, which are not told the language; the code it returns
  // fills the lang attribute.
  const code = setLanguage(language);
  const lines = [translate('gameWindow.watch'), translate('gameWindow.keyboard')].map((line) => `<p>${line}</p>`);
  const title = translate('gameWindow.title');
  return `<!doctype html><html lang="${code}" translate="no"><title>TALOVEN</title><style>${STYLE}</style><h1>${title}</h1>${lines.join('')}`;
}
