import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { GamePage } from '../../utils/gamePage.ts';
import { discoverLobbyWorlds } from './lobbyDiscovery.ts';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

const LOADING = { isLoading: true, containerPresent: true, cards: [] };
const READY = { ...LOADING, isLoading: false };
const LEFT = new Error('page.evaluate: Execution context was destroyed, most likely because of a navigation');

test.each([
  { shows: [LEFT, LOADING, READY], reason: 'world-list-empty', settled: true, why: 'a new load and a late list' },
  { shows: [LOADING], reason: 'world-list-not-settled', settled: false, why: 'it never ends loading' },
  { shows: [LEFT], reason: 'discovery-context-destroyed', settled: false, why: 'it never stays' },
  { shows: [new Error('boom')], reason: 'discovery-evaluation-failed', settled: false, why: 'it cannot be read' },
  { shows: [], reason: 'discovery-page-unavailable', settled: false, why: 'the page is closed' },
])('$reason: $why', async ({ shows, reason, settled }) => {
  const reads = [...shows];
  const page: Pick<GamePage, 'url' | 'isClosed' | 'evaluate'> = {
    url: () => 'https://lobby.x/?ticket=secret',
    isClosed: () => shows.length === 0,
    evaluate: vi.fn(async () => {
      const shown = reads.length > 1 ? reads.shift() : reads[0];
      if (shown instanceof Error) throw shown;
      return shown;
    }) as GamePage['evaluate'],
  };
  const discovery = discoverLobbyWorlds(page as GamePage);
  await vi.runAllTimersAsync();
  expect((await discovery).diagnosis).toMatchObject({ reason, settled, url: 'https://lobby.x/' });
});
