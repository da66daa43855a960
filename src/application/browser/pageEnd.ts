import { pollUntil } from '../../utils/pollUntil.ts';
import type { OpenBrowser } from './openBrowser.ts';

export type PageEnd = 'closed' | 'crashed';

/** The leave can be told after the end. */
const LEAVE = { timeoutMs: 2_000, pauseMs: [20, 50] } as const;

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
  return !hasCrashed && (await pollUntil(() => isClosing, Boolean, LEAVE)) ? 'closed' : 'crashed';
}
