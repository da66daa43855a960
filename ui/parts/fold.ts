import { setAttribute, setHidden } from './draw.ts';

/**
 * A part of the page that opens and folds at the press of its heading, and by itself until the owner has pressed
 * something there. What newly has a reason to be open opens in any case.
 */
export function createFold(heading: HTMLButtonElement, content: HTMLElement): (opensByItself: boolean) => void {
  let isOpen = !content.hidden;
  let hadReason = false;
  let isOwners = false;
  const show = (open: boolean) => {
    isOpen = open;
    setAttribute(heading, 'aria-expanded', String(open));
    setHidden(content, !open);
  };

  heading.classList.add('tl-fold');
  heading.addEventListener('click', () => {
    isOwners = true;
    show(!isOpen);
  });
  // Where he works it stays open.
  for (const work of ['click', 'input']) {
    content.addEventListener(work, () => {
      isOwners = true;
    });
  }

  return (opensByItself) => {
    if (opensByItself && !hadReason) isOwners = false;
    hadReason = opensByItself;
    if (!isOwners) show(opensByItself);
  };
}
