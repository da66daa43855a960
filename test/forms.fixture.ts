import type { Bot } from './rig/rig.ts';

/** A button of the game, and a field or a choice of its form. */
export type Key = readonly [button: string, field: string];

const ARRIVED = '/pointer-arrived';

/**
 * The owner types 7 into a field, or takes a choice, as the pointer comes to the button after the form was filled: once
 * for each button. The answer grows by each time that he does.
 */
export async function typeOnArrival(bot: Pick<Bot, 'tab' | 'now'>, keys: readonly Key[]): Promise<number[]> {
  const typedAt: number[] = [];
  const context = bot.tab.context();
  await context.exposeBinding('tellTyped', () => void typedAt.push(bot.now()));
  for (const key of keys) await context.addInitScript(typeWhenPointed, key);
  return typedAt;
}

/** Something happens once, as the pointer comes to the button; the page stands still until it is done. */
export async function actOnArrival(bot: Bot, button: string, act: () => Promise<unknown>): Promise<void> {
  const context = bot.tab.context();
  await context.route(`**${ARRIVED}`, async (route) => {
    await act();
    await route.fulfill({ status: 204 });
  });
  await context.addInitScript(askWhenPointed, { button, address: ARRIVED });
}

function typeWhenPointed([button, field]: Key): void {
  addEventListener('mouseover', ({ target }) => {
    const isFilled = document.activeElement instanceof HTMLInputElement && document.activeElement.value !== '';
    const input = document.querySelector<HTMLInputElement>(field);
    if (!isFilled || !input || !(target as Element).closest(button) || localStorage.getItem(button)) return;
    localStorage.setItem(button, 'typed');
    if (input.type === 'radio') input.checked = true;
    else {
      input.focus();
      document.execCommand('insertText', false, '7');
    }
    (window as unknown as { tellTyped(): void }).tellTyped();
  });
}

function askWhenPointed({ button, address }: { button: string; address: string }): void {
  addEventListener('mouseover', ({ target }) => {
    if (!(target as Element).closest(button) || localStorage.getItem(button)) return;
    localStorage.setItem(button, 'pointed');
    const request = new XMLHttpRequest();
    request.open('GET', address, false);
    request.send();
  });
}
