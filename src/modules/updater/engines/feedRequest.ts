/** One request that follows no redirect; the limit runs until the last byte of the body. */
export function fetchFromFeed(fetchImpl: typeof fetch, url: string, timeoutMs: number): Promise<Response> {
  return fetchImpl(url, {
    method: 'GET',
    redirect: 'error',
    cache: 'no-store',
    signal: AbortSignal.timeout(timeoutMs),
  });
}

/** The build trusts one origin for its feed, whatever another may hold. */
export function isFromElsewhere(response: Response, askedUrl: string): boolean {
  return response.redirected || (response.url !== '' && new URL(response.url).origin !== new URL(askedUrl).origin);
}
