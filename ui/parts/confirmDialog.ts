/*
 * Drives a single overlay as a yes-or-no question that is answered through a promise. The function
 * handed out fills in the texts, shows the overlay and stores the promise's resolver, which the
 * buttons settle through `close`. At most one resolver is held at a time.
 */
import { setText } from './draw.ts';
import { buttonById, byId } from './elements.ts';
import { createOverlay } from './overlay.ts';

export type Question = { title: string; body: string; cancelLabel: string; confirmLabel: string };

/** The page's one dialog. Answers whether the owner confirms; another question takes the place of an open one. */
export type Confirm = (question: Question) => Promise<boolean>;

export function createConfirmDialog(): Confirm {
  const cancel = buttonById('modalCancel');
  const confirm = buttonById('modalConfirm');
  const show = createOverlay(byId('modalOverlay'), cancel);
  let answer: ((isConfirmed: boolean) => void) | null = null;

  cancel.addEventListener('click', () => close(false));
  confirm.addEventListener('click', () => close(true));

  return ({ title, body, cancelLabel, confirmLabel }) => {
    // The earlier question is answered with false before its resolver is overwritten; otherwise
    // whoever awaits it would wait forever.
    if (answer) close(false);
    setText(byId('modalTitle'), title);
    setText(byId('modalBody'), body);
    setText(cancel, cancelLabel);
    setText(confirm, confirmLabel);
    show(true);
    return new Promise((resolve) => {
      answer = resolve;
    });
  };

  function close(isConfirmed: boolean): void {
    show(false);
    const resolve = answer;
    // Emptied before resolving, so a further click finds nothing to answer.
    answer = null;
    resolve?.(isConfirmed);
  }
}
