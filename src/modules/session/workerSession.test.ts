import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AuthRequired, PageState } from '../../game/pageState.ts';
import type { GamePage } from '../../utils/gamePage.ts';
import { createEnsureWorkerSession } from './workerSession.ts';

beforeEach(() => {
  for (const method of ['log', 'warn'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});
afterEach(() => void vi.restoreAllMocks());

type Situation = { isCovered?: boolean; auth?: AuthRequired['reason']; state?: PageState; works?: boolean };

test.each<Situation & { usable: boolean; holdsForLogin?: boolean; said?: string }>([
  { usable: true },
  { state: 'UNKNOWN', usable: true },
  { isCovered: true, usable: false },
  { auth: 'WORLD_NOT_SELECTED', usable: false, said: '⚠️ No game world selected; worker cycle postponed.' },
  { auth: 'AUTH_REQUIRED', usable: true, holdsForLogin: true, said: '🔑 Auth required. Starting login flow.' },
  {
    auth: 'AUTH_REQUIRED',
    works: false,
    usable: false,
    holdsForLogin: true,
    said: '⚠️ Login failed; worker cycle postponed.',
  },
  { state: 'LOBBY_AUTHENTICATED', usable: true, holdsForLogin: true, said: '🔐 Game session lost' },
  { state: 'LOBBY_AUTHENTICATED', works: false, usable: false, holdsForLogin: true },
])('a worker may use the page: $usable (covered $isCovered, $auth, $state, way back works $works)', async (given) => {
  const { isCovered = false, auth, state = 'GAME_READY', works = true, usable, holdsForLogin = false, said } = given;
  const url = 'https://ts1.practice.test/dorf1.php';
  const markLoginHold = vi.fn();
  const noteSession = vi.fn();
  const leaveErrorPage = vi.fn(async () => true);
  const ensureWorkerSession = createEnsureWorkerSession({
    pageCover: { refusePageCovered: () => isCovered },
    markLoginHold,
    leaveErrorPage,
    leaveOtherWorld: async () => true,
    noteSession,
    detectAuthRequired: async () => (auth ? { success: false, reason: auth, url } : null),
    classifyPage: async () => ({ state, url }),
    ensureAuthenticatedGameWorld: async () => ({ success: works, reason: works ? null : 'world-entry-failed', state }),
  });
  expect(await ensureWorkerSession({} as GamePage, '🌾 FARM', async () => works)).toBe(usable);
  expect(markLoginHold).toHaveBeenCalledTimes(holdsForLogin ? 1 : 0);
  expect(leaveErrorPage).toHaveBeenCalledTimes(isCovered ? 0 : 1);
  expect(noteSession.mock.calls).toEqual(!isCovered && !auth && state === 'GAME_READY' ? [[true]] : []);
  const lines = [...vi.mocked(console.log).mock.calls, ...vi.mocked(console.warn).mock.calls].flat();
  if (said) expect(lines).toContain(`🌾 FARM | ${said}`);
});

test('a lobby behind an error page is seen once that is left', async () => {
  let state: PageState = 'GAME_PAGE';
  const ensureAuthenticatedGameWorld = vi.fn(async () => ({ success: true, reason: null, state }));
  const ensureWorkerSession = createEnsureWorkerSession({
    pageCover: { refusePageCovered: () => false },
    markLoginHold() {},
    async leaveErrorPage() {
      state = 'LOBBY_AUTHENTICATED';
      return true;
    },
    leaveOtherWorld: async () => true,
    noteSession() {},
    detectAuthRequired: async () => null,
    classifyPage: async () => ({ state, url: '' }),
    ensureAuthenticatedGameWorld,
  });
  expect(await ensureWorkerSession({} as GamePage, '🌾 FARM', async () => true)).toBe(true);
  expect(ensureAuthenticatedGameWorld).toHaveBeenCalledOnce();
});
