import { afterEach, expect, test, vi } from 'vitest';
import { setHumanPace } from '../src/utils/pace.ts';
import { composePracticeBot } from './practiceBot.fixture.ts';

afterEach(() => {
  setHumanPace(1);
  vi.restoreAllMocks();
});

test('a start under a verification touches nothing, tells the owner, and goes on once it is gone', async () => {
  for (const method of ['log', 'warn', 'error'] as const) vi.spyOn(console, method).mockReturnValue();
  setHumanPace(20);
  await using bot = await composePracticeBot();
  const { world, botApplication, commandObject } = bot;
  const alertKinds = async () => (await commandObject.getActivitySnapshot()).alerts.map(({ kind }) => kind);

  world.switches.set({ frame: { cover: 'onNextMove' } });
  const start = botApplication.start();
  await expect.poll(() => botApplication.getStatus().pageCover.phase, { timeout: 30_000 }).toBe('covered');
  expect(await alertKinds()).toContain('pageCovered');
  expect(botApplication.getStatus().bot.state).toBe('starting');

  world.switches.set({ frame: { cover: 'down' } });
  expect((await start).bot).toEqual({ state: 'running', lastError: null });
  expect(await alertKinds()).toEqual([]);
  const { ledger } = world;
  const meant = ['button.playNow', 'a', 'a.village.resourceView'];
  expect(ledger.of('press')).toMatchObject(meant.map((element) => ({ element, trusted: true, under: null })));
  expect(ledger.of('hand').filter(({ under, event }) => under && event !== 'pointermove')).toEqual([]);
});
