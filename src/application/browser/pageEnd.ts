import { wait } from '../../utils/wait.ts';
import type { OpenBrowser } from './openBrowser.ts';

export type PageEnd = 'closed' | 'crashed';

const LEAVE_MS = 200;

/** Resolves when the page is gone: a browser takes leave of one that somebody closes, and of none that a crash takes away. */
export async function untilPageIsGone({ context, page, devTools }: OpenBrowser): Promise<PageEnd> {
  let isClosing = false;
  const takeLeave = () => {
    isClosing = true;
  };
  devTools.once('Inspector.detached', takeLeave).once('close', takeLeave);
  const hasCrashed = await new Promise<boolean>((resolve) => {
    page.once('crash', () => resolve(true)).once('close', () => resolve(false));
    context.once('close', () => resolve(false));
  });
  if (!hasCrashed && !isClosing) await wait(LEAVE_MS);
  return !hasCrashed && isClosing ? 'closed' : 'crashed';
}
