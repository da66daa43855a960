/*
 * Checks that both opening steps wait for their element before they count it. The fake page has no
 * elements until `waitForSelector` is called, and both kinds of click are mocked as having worked.
 */
import { expect, test, vi } from 'vitest';
import type { GamePage } from '../../../utils/gamePage.ts';
import { humanMouseClick } from '../../../utils/hand/click.ts';
import { clickWithProvenEffect } from '../../navigation/provenClick.ts';
import { openManagementTab, openNpcDialog } from './opening.ts';

vi.mock(import('../../../utils/hand/click.ts'), async (original) => ({
  ...(await original()),
  humanMouseClick: vi.fn(),
}));
vi.mock(import('../../navigation/provenClick.ts'), () => ({ clickWithProvenEffect: vi.fn() }));

test.each([
  ['the Management tab', openManagementTab],
  ['the merchant on it', openNpcDialog],
])('%s may be drawn only after the page has loaded', async (_, open) => {
  vi.mocked(humanMouseClick).mockResolvedValue({ x: 0, y: 0 });
  vi.mocked(clickWithProvenEffect).mockResolvedValue({ clicked: true, effective: true, urlBefore: '', urlAfter: '' });
  let isDrawn = false;
  const locator = {
    first: () => locator,
    count: async () => (isDrawn ? 1 : 0),
    inputValue: async () => '7',
  };
  // The object has no prototype and just these two members, so anything else the code called on
  // the page would throw and turn into a failure. `page.url()` is therefore out of reach, and the
  // tab must be confirmed by its marker.
  const page: GamePage = Object.assign(Object.create(null), {
    locator: () => locator,
    async waitForSelector() {
      isDrawn = true;
    },
  });

  expect(await open(page)).toMatchObject({ success: true });
});
