import { existsSync, readFileSync } from 'node:fs';
import type { Answer } from './visit.ts';

const FOLDER = new URL('static/', import.meta.url);
const NAME = /^\/static\/([\w-]+\.(\w+))$/;
const TYPES: Readonly<Record<string, string>> = { js: 'text/javascript', css: 'text/css', svg: 'image/svg+xml' };
const BLANK_PICTURE = '<svg xmlns="http://www.w3.org/2000/svg" width="16" height="16"/>';

/** A script or style sheet; an icon, or anything below `/img/`, is a blank picture. */
export function staticFile(path: string): Answer | null {
  if (path.startsWith('/img/') || path === '/favicon.ico') return file('svg', BLANK_PICTURE);
  const [, name, ending] = NAME.exec(path) ?? [];
  if (!name || !ending || !existsSync(new URL(name, FOLDER))) return null;
  return file(ending, readFileSync(new URL(name, FOLDER), 'utf8'));
}

/** The page with its scripts and style sheets in their addresses: it asks for nothing more, and loads that much sooner. */
export const withFilesInside = (markup: string): string =>
  markup.replaceAll(/(?<=(?:src|href)=")\/static\/[^"]+/g, (path) => {
    const found = staticFile(path);
    return found ? `data:${found.headers['content-type']};base64,${Buffer.from(found.body).toString('base64')}` : path;
  });

const file = (ending: string, body: string): Answer => ({
  status: 200,
  headers: { 'content-type': `${TYPES[ending] ?? 'text/plain'}; charset=utf-8` },
  body,
});
