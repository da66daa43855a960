/** The slot in the text of a link: its first `id`. */
export function parseHrefId(text: string): number | null {
  return parseNumericAttribute(/[?&]id=(\d+)/.exec(text)?.[1]);
}

export function parseNumericAttribute(value: string | null | undefined): number | null {
  return value && /^\d+$/.test(value) ? Number(value) : null;
}

export function safeOrigin(url: string): string | null {
  return parseUrl(url)?.origin ?? null;
}

export function buildPageSlotId(url: string): number | null {
  const parsed = parseUrl(url);
  return parsed?.pathname.endsWith('/build.php') ? numberIn(parsed, 'id') : null;
}

export function buildPageGid(url: string): number | null {
  const parsed = parseUrl(url);
  return parsed && numberIn(parsed, 'gid');
}

/** As much of an address as may be logged and stored: its path and the slot. */
export function sanitizeUrlPath(url: string): string | null {
  const parsed = parseUrl(url);
  if (!parsed) return null;
  const id = parsed.searchParams.get('id') ?? '';
  return /^\d+$/.test(id) ? `${parsed.pathname}?id=${id}` : parsed.pathname;
}

function parseUrl(text: string): URL | null {
  return URL.canParse(text) ? new URL(text) : null;
}

function numberIn(url: URL, parameter: string): number | null {
  return parseNumericAttribute(url.searchParams.get(parameter));
}
