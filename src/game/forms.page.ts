/**
 * Everything in a form that a person can type or choose, in its order; null when the element is gone. One outside any
 * form stands for all that the page holds.
 */
export function readFormInPage(elementInForm: string): string[] | null {
  const element = document.querySelector(elementInForm);
  if (!element) return null;
  const controls = (element.closest('form') ?? document).querySelectorAll<HTMLInputElement>(
    'input:not([type="hidden"]), select, textarea',
  );
  return [...controls].map(({ type, name, value, checked }) =>
    JSON.stringify([name, type === 'radio' || type === 'checkbox' ? [value, checked] : value]),
  );
}
