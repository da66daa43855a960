import { setImmediate, setTimeout as sleep } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { createPageLock } from '../../core/pageLock.ts';
import { keepUnseenPageDrawn } from './unseenPage.ts';

type Tab = Parameters<typeof keepUnseenPageDrawn>[0];

test.each([
  { where: 'alone in its window', tabs: 1, windowState: 'normal', drawn: [] },
  { where: 'behind another tab', tabs: 2, windowState: 'normal', drawn: ['startScreencast', 'work', 'stopScreencast'] },
  { where: 'minimised', tabs: 1, windowState: 'minimized', drawn: ['startScreencast', 'work', 'stopScreencast'] },
])('a page $where is drawn for whoever works on it', async ({ tabs, windowState, drawn }) => {
  const sent: string[] = [];
  const lock = createPageLock();
  const send = async (command: string) => {
    await setImmediate();
    if (command.startsWith('Page.')) sent.push(command.slice('Page.'.length));
    return { bounds: { windowState } };
  };
  keepUnseenPageDrawn({ context: { pages: () => Array(tabs) }, devTools: { send } } as unknown as Tab, lock);

  await lock.withPageLock(async () => {
    await sleep(10);
    if (sent.length > 0) sent.push('work');
  });
  await sleep(10);
  expect(sent).toEqual(drawn);
});

test('work that is over before the window has answered leaves no page drawn', async () => {
  const lock = createPageLock();
  const sent: string[] = [];
  const send = async (command: string) => {
    sent.push(command);
    await sleep(10);
    return { bounds: { windowState: 'minimized' } };
  };
  keepUnseenPageDrawn({ context: { pages: () => Array(1) }, devTools: { send } } as unknown as Tab, lock);

  await lock.withPageLock(() => {});
  await sleep(20);
  expect(sent).toEqual(['Browser.getWindowForTarget']);
});
