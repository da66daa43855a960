/*
 * Tests the change of rounds with a real settings store and the fixture's files, which share one
 * root folder. The helper lets a test set the world's id and address and then enter the round in
 * one call. What counts is the pair of armed mode and stored health after each change.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createHeroSettings } from '../settings/heroSettings.ts';
import { heroAt, openTestStore } from './hero.fixture.ts';
import { createRoundChange } from './worldRound.ts';

// A function returned from beforeEach is run by vitest as a clean-up, and a spy is a function;
// void keeps it from being returned.
beforeEach(() => void vi.spyOn(console, 'log').mockImplementation(() => {}));

function openRounds() {
  const files = openTestStore();
  const { root, selected, store } = files;
  const settings = createHeroSettings(() => root);
  const world = { wuid: 'first', name: null, avatarName: null, workspaceId: null };
  const { leaveOldRound, disarm } = createRoundChange({
    heroRoot: () => root,
    settings,
    selectedWorld: {
      getSelectedGameWorldUrl: () => selected.url,
      getSelectedWorld: () => ({ ...world, gameWorldUrl: selected.url }),
    },
  });
  // Spreading the fixture also brings along its dispose method, which the tests' `using` needs.
  return {
    ...files,
    settings,
    disarm,
    begin(wuid: string, url = 'https://ts1.example.com/') {
      world.wuid = wuid;
      selected.url = url;
      leaveOldRound();
    },
    seen: () => [settings.loadHeroSettings().settings.mode, store.readHeroSnapshot().hero?.healthPercent],
  };
}

test('a new round at an old address finds him disarmed and without files, and loses nothing of the old one', () => {
  using hero = openRounds();
  hero.store.saveHeroSnapshot(heroAt(0, { healthPercent: 11 }));
  hero.settings.saveHeroMode('live', { serverKey: 'ts1.example.com' });
  // The first call finds no known round and only notes 'first'; the second finds the same id and
  // returns at once.
  hero.begin('first');
  hero.begin('first');
  expect(hero.seen()).toEqual(['live', 11]);

  hero.begin('second');
  expect(hero.seen()).toEqual(['dry-run', undefined]);
  hero.store.saveHeroSnapshot(heroAt(0, { healthPercent: 22 }));
  // The folder of 'second' is set aside before that of 'first' comes back, so health is 11 again.
  // The mode stays at dry run, because coming back arms nobody.
  hero.begin('first');
  expect(hero.seen()).toEqual(['dry-run', 11]);
  hero.begin('second');
  expect(hero.seen()).toEqual(['dry-run', 22]);
});

test('a while at another address leaves him armed where he was', () => {
  using hero = openRounds();
  hero.begin('first');
  hero.store.saveHeroSnapshot(heroAt(0, { healthPercent: 11 }));
  hero.settings.saveHeroMode('live', { serverKey: 'ts1.example.com' });
  // The other address has its own folder without a known round, so nothing is moved. disarm then
  // compares the server keys, and he is armed for the first address.
  hero.begin('elsewhere', 'https://ts2.example.com/');
  hero.disarm();
  // Chosen by its address, a world says nothing of its round.
  hero.begin('ts1.example.com');
  hero.begin('first');
  expect(hero.seen()).toEqual(['live', 11]);
});
