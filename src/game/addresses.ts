/** The host name of an address, in lower case; null when it is no address. */
export function hostOf(url: string | null): string | null {
  return (url && URL.canParse(url) && new URL(url).hostname) || null;
}

/** The origin that an address is: HTTPS, and nothing but a host; null for anything more or less. */
export function httpsOrigin(text: string | null): string | null {
  if (!text || !URL.canParse(text)) return null;
  const { protocol, origin, href } = new URL(text);
  return protocol === 'https:' && href === `${origin}/` ? origin : null;
}
