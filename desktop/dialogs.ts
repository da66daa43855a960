import type { Page } from 'playwright-core';
import { askOwner, type Choice, chooseFile, type Question, saveText } from './dialogs.page.ts';

/** What the window asks its owner. A window that goes away meanwhile has answered no. */
export type Dialogs = {
  confirm(question: Question): Promise<boolean>;
  /** Tells a no from a dialog that was dismissed. */
  decide(question: Question): Promise<Choice>;
  /** Saves a text where the owner wants it; answers the file's name, or null when the owner doesn't. */
  saveText(file: { fileName: string; text: string }): Promise<string | null>;
  /** The path of the file that the owner chose, or null. */
  chooseFile(): Promise<string | null>;
};

export function createDialogs(page: Page): Dialogs {
  const unlessGone = (error: unknown) => {
    if (page.isClosed()) return null;
    throw error;
  };

  const decide = (question: Question) => page.evaluate(askOwner, question).catch(() => null);

  return {
    decide,
    confirm: async (question) => (await decide(question)) === 'confirmed',
    saveText: (file) => page.evaluate(saveText, file).catch(unlessGone),
    chooseFile: () => choosePath(page).catch(unlessGone),
  };
}

/** A page never learns where a file lies; the browser tells it to whoever drives it. */
async function choosePath(page: Page): Promise<string | null> {
  const browser = await page.context().newCDPSession(page);
  try {
    const { result } = await browser.send('Runtime.evaluate', {
      expression: `(${chooseFile})()`,
      userGesture: true,
      awaitPromise: true,
    });
    if (!result.objectId) return null;
    const { path } = await browser.send('DOM.getFileInfo', { objectId: result.objectId });
    return path;
  } finally {
    await browser.detach().catch(() => {});
  }
}
