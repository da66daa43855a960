/** The probe page writes down how input reaches it: the game would see the same. */
type Seen = {
  /**
   * The browser sets isTrusted on real input; events that a script dispatches have it false.
   */
  clickTrusted: boolean;
  pointerType: string;
  keyTrusted: boolean;
  fieldValue: string;
  scrolled: boolean;
  scrollTop: number;
};

/**
 * Fields appear as their events arrive, so a missing one means that nothing was seen.
 */
let seen: Partial<Seen> = {};

record('#probe-button', 'pointerdown', ({ pointerType }) => ({ pointerType }));
record('#probe-button', 'click', ({ isTrusted }) => ({ clickTrusted: isTrusted }));
// One untrusted key press keeps this false for good: true, false, true ends as false.
record('#probe-field', 'keydown', ({ isTrusted }) => ({ keyTrusted: isTrusted && seen.keyTrusted !== false }));
record('#probe-field', 'input', (_, { value }) => ({ fieldValue: value }));
record('#probe-scroll', 'scroll', (_, { scrollTop }) => ({ scrolled: scrollTop > 0, scrollTop }));

function record<Type extends keyof HTMLElementEventMap>(
  selector: string,
  type: Type,
  read: (event: HTMLElementEventMap[Type], element: HTMLInputElement) => Partial<Seen>,
): void {
  const element = document.querySelector<HTMLInputElement>(selector);
  element?.addEventListener(type, (event) => {
    seen = { ...seen, ...read(event, element) };
    // Lands in the body's data-probe attribute, where it can be read from outside.
    document.body.dataset.probe = JSON.stringify(seen);
  });
}
