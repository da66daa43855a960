/*
 * Shows a switch for the debug cursor and keeps it in line with what the back end reports. The
 * first read, and the answer to each change, pass through `applyDebugCursorState`, which updates
 * the shared flags and draws. The row stays hidden until an answer says that the cursor is
 * available.
 */
import { translate } from '../../i18n/translate.ts';
import { setDisabled, setHidden, setTitle } from '../../parts/draw.ts';
import { byId, inputById } from '../../parts/elements.ts';
import { fieldsOf } from '../../parts/fields.ts';
import { letGo } from '../../parts/letGo.ts';
import { drawSwitchWord } from '../../parts/moduleSwitch.ts';
import type { Page } from '../page.ts';

/** Development builds can show the bot's pointer on the game page. */
export function startDebugCursor({ status, commands: { getDebugCursorState, setDebugCursorEnabled } }: Page): void {
  const row = byId('debugCursorRow');
  const word = byId('debugCursorState');
  const toggle = inputById('debugCursorToggle');
  let isAvailable = false;
  let isOn = false;
  let isPending = false;

  status.onDraw('debug cursor', renderDebugCursorToggle);
  toggle.addEventListener('change', () => letGo(handleDebugCursorToggleChange(toggle.checked)));
  letGo(getDebugCursorState().then(applyDebugCursorState));

  function applyDebugCursorState(answer: unknown): void {
    const { available, enabled } = fieldsOf(answer);
    // An answer without a boolean `available` changes nothing. One that says unavailable also
    // means off, even with `enabled: true`.
    if (typeof available === 'boolean') {
      isAvailable = available;
      isOn = available && enabled === true;
    }
    renderDebugCursorToggle();
  }

  function renderDebugCursorToggle(): void {
    setHidden(row, !isAvailable);
    setTitle(row, translate('debugCursor.hint'));
    // `isOn` changes only with an answer, so a click jumps back to the old position until the back
    // end confirms it, and stays there if the call fails.
    if (toggle.checked !== isOn) toggle.checked = isOn;
    setDisabled(toggle, !isAvailable || isPending);
    drawSwitchWord(word, isOn);
  }

  async function handleDebugCursorToggleChange(isWanted: boolean): Promise<void> {
    // The browser has already flipped the checkbox by now; drawing puts it back.
    if (isPending || !isAvailable) return renderDebugCursorToggle();
    isPending = true;
    renderDebugCursorToggle();
    try {
      applyDebugCursorState(await setDebugCursorEnabled(isWanted));
    } catch (error) {
      console.error(`Debug cursor toggle failed: ${error instanceof Error ? error.message : error}`);
    } finally {
      // Has to be cleared before the draw, which would otherwise leave the switch disabled. The
      // draw inside the `try` still ran with it set.
      isPending = false;
      renderDebugCursorToggle();
    }
  }
}
