import { buttonById, byId } from '../../parts/elements.ts';
import { createOverlay, makeDismissible } from '../../parts/overlay.ts';

export type Dialog = { isOpen(): boolean; open(): void; close(): void };

/** Closed by its cross, by the button at its foot, by Escape and by a press beside it. */
export function createDialog(name: string, footButtonId: string, onChange: () => void = () => {}): Dialog {
  const overlay = byId(`${name}Overlay`);
  const cross = buttonById(`${name}Close`);
  const setShown = createOverlay(overlay, cross);
  const show = (isShown: boolean) => {
    setShown(isShown);
    onChange();
  };
  const close = () => show(false);

  cross.addEventListener('click', close);
  buttonById(footButtonId).addEventListener('click', close);
  makeDismissible(overlay, close);

  return { isOpen: () => !overlay.classList.contains('modal-hidden'), open: () => show(true), close };
}
