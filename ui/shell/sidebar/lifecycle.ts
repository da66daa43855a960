/*
 * Draws the bot's state as a badge and keeps two buttons in step that start or stop it. Each
 * status draw derives label, action and lock from the state and writes the action into the
 * button's `data-action`. A press reads it back from there, so it does what the button last
 * offered. The command and the status refreshes then lead to the next draw, which sets the buttons
 * anew.
 */
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate } from '../../i18n/translate.ts';
import { setAttribute, setClassName, setDisabled, setText } from '../../parts/draw.ts';
import { buttonById, byId } from '../../parts/elements.ts';
import { letGo } from '../../parts/letGo.ts';
import { onPress } from '../../parts/press.ts';
import type { Page } from '../page.ts';
import { translateBotState } from '../statusWords.ts';

type PrimaryAction = { labelKey: TextKey; kind: 'start' | 'stop' | 'none'; disabled: boolean };

/**
 * States with a badge class of their own; another one, say 'paused', gets `badge-unknown`.
 */
const KNOWN_STATES = ['running', 'stopped', 'starting', 'stopping', 'auth-failed', 'error'];

/** The bot's state and the button that starts or stops it; that of the dashboard's card does the same. */
export function startLifecycle({ commands, status, showError }: Page): void {
  const badge = byId('lifecycleBadge');
  const buttons = [buttonById('primaryLifecycleButton'), buttonById('dashStartBot')];

  status.onDraw('lifecycle', (snapshot) => {
    // Without a snapshot the state counts as 'unknown', which offers an enabled start button like
    // every state that isn't running or on its way.
    const state = snapshot?.bot.state ?? 'unknown';
    const { labelKey, kind, disabled } = primaryLifecycleAction(state);
    setText(badge, translateBotState(snapshot?.bot));
    setClassName(badge, `badge ${lifecycleBadgeClass(state)}`);
    for (const button of buttons) {
      setText(button, translate(labelKey));
      setDisabled(button, disabled);
      setAttribute(button, 'data-action', kind);
      button.classList.toggle('action-start', kind === 'start');
      button.classList.toggle('action-stop', kind === 'stop');
    }
  });

  // The action is read at the moment of the press, since the same listener serves both starting
  // and stopping.
  for (const button of buttons) onPress(button, () => letGo(press(button.dataset.action)));

  async function press(kind: string | undefined): Promise<void> {
    if (kind !== 'start' && kind !== 'stop') return;
    // Locks both buttons, not just the pressed one, before any answer is there, so that the other
    // can't send a second command meanwhile.
    for (const button of buttons) setDisabled(button, true);
    showError('');
    // Not awaited yet: the refresh below has to run while the command is still under way, or a
    // passing state such as 'starting' could be missed.
    const answer = kind === 'start' ? commands.startBot() : commands.stopBot();
    // Shows that it is on its way.
    letGo(status.refresh());
    await answer;
    // Fetches the state once more, now that the command is done.
    await status.refresh();
  }
}

function lifecycleBadgeClass(state: string): string {
  return `badge-${KNOWN_STATES.includes(state) ? state : 'unknown'}`;
}

function primaryLifecycleAction(state: string): PrimaryAction {
  if (state === 'running') return { labelKey: 'lifecycle.stopBot', kind: 'stop', disabled: false };
  if (state === 'starting') return { labelKey: 'lifecycle.starting', kind: 'none', disabled: true };
  if (state === 'stopping') return { labelKey: 'lifecycle.stopping', kind: 'none', disabled: true };
  return { labelKey: 'lifecycle.startBot', kind: 'start', disabled: false };
}
