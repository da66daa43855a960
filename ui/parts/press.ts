/**
 * For a button that stands for something else once it was pressed: the opposite, or the next row of a list. The second
 * half of a double click is no press of its own.
 */
export function onPress(button: HTMLElement, press: () => unknown): void {
  button.addEventListener('click', ({ detail }) => {
    if (detail < 2) press();
  });
}
