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
    if (command.startsWith('Page.')) sent.push(command.slice('Page.'.length));
    return { bounds: { windowState } };
  };
  keepUnseenPageDrawn({ context: { pages: () => Array(tabs) }, devTools: { send } } as unknown as Tab, lock);

  await lock.withPageLock(() => sent.length > 0 && sent.push('work'));
  expect(sent).toEqual(drawn);
});
