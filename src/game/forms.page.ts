/**
 * Everything in a form that a person can type or choose, in its order; null without the field. A field outside any form
 * stands for all that the page holds.
 */
export function readFormInPage(fieldSelector: string): string[] | null {
  const field = document.querySelector(fieldSelector);
  if (!field) return null;
  const controls = (field.closest('form') ?? document).querySelectorAll<HTMLInputElement>(
    'input:not([type="hidden"]), select, textarea',
  );
  return [...controls].map(({ type, name, value, checked }) =>
    JSON.stringify([name, type === 'radio' || type === 'checkbox' ? [value, checked] : value]),
  );
}
