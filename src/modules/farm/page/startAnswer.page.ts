/** For each request that the page has made by itself: whether the game turned it away, as it does without a session. */
export function readRefusalsInPage(): boolean[] {
  return performance
    .getEntriesByType('resource')
    .filter((entry) => entry instanceof PerformanceResourceTiming)
    .filter(({ initiatorType }) => initiatorType === 'fetch' || initiatorType === 'xmlhttprequest')
    .map(({ redirectEnd, responseStatus }) => redirectEnd > 0 || responseStatus === 401 || responseStatus === 403);
}
