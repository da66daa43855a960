import type { GamePage, Locator } from '../gamePage.ts';
import { drawInteger } from '../numbers.ts';
import { humanPause, whenHandRested } from '../pace.ts';
import { assertPageInputAllowed, assertPageNotCovered } from '../pageInputGate.ts';
import { type ClickOptions, humanMouseClick } from './click.ts';
import { HAND_LIMITS, type Pause } from './limits.ts';

export type TypingOptions = {
  /** Names the typing in the refusal of a covered page, such as "FARM scout typing". */
  site: string;
  /** One pause between keys is drawn from it for the whole text. */
  keyDelayMs?: Pause;
  /** False where typing over the selection must do, because the page objects to an empty field. */
  backspace?: boolean;
};

const KEY_DELAY_MS: Pause = [60, 130];

/** The chord that selects all text of the focused field. */
function getSelectAllShortcut(): string {
  return process.platform === 'darwin' ? 'Meta+A' : 'Control+A';
}

/** Replaces what the focused field holds, key by key; an empty text only clears it. No key falls on a covered page. */
export async function clearAndType(
  page: GamePage,
  text: string,
  { site, keyDelayMs = KEY_DELAY_MS, backspace = true }: TypingOptions,
): Promise<void> {
  const delayMs = drawInteger(...keyDelayMs);
  // A cover may have come with the press on the field, and keys need no aim that would meet it.
  await whenHandRested();
  await assertPageNotCovered(page, site);
  for (const key of backspace ? [getSelectAllShortcut(), 'Backspace'] : [getSelectAllShortcut()]) {
    assertPageInputAllowed(site);
    await page.keyboard.press(key);
  }
  for (const character of text) {
    assertPageInputAllowed(site);
    await Promise.all([page.keyboard.type(character), humanPause(delayMs)]);
  }
}

/** Presses a field and replaces what it holds; fails as the press or the keys do. */
export async function typeIntoField(
  page: GamePage,
  field: Locator,
  text: string,
  { click, ...typing }: TypingOptions & { click?: ClickOptions },
): Promise<void> {
  await humanMouseClick(page, field, click);
  await clearAndType(page, text, typing);
}

/** What the first such field holds now; null when there is none or the page does not answer. */
export async function readField(field: Locator): Promise<string | null> {
  try {
    return (await field.count()) === 0
      ? null
      : await field.first().inputValue({ timeout: HAND_LIMITS.visibleTimeoutMs });
  } catch {
    return null;
  }
}
