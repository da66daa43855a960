export type ConfirmPageRadio = { name: string; value: string; disabled: boolean; checked: boolean; inOptions: boolean };

export type ConfirmPageContent = {
  /** What Confirm submits: the hidden fields by name, the last of a name counting. */
  hidden: Record<string, string | null>;
  /** A hidden field's name, once for each time it comes again. */
  duplicates: string[];
  /** Every named field, hidden or not, the first of a name counting. */
  inputs: Record<string, string>;
  radios: ConfirmPageRadio[];
  shortInfo: boolean;
  targetHref: string | null;
  /** Links in the cell that names the target's owner; nature has none. */
  playerLinks: number | null;
  playerStrong: string | null;
  headline: string | null;
  inText: string | null;
  atText: string | null;
  atValue: string | null;
  confirmButtons: number;
};

export type ConfirmPageRead = {
  formCount: number;
  /** Troop tables of the send form that are still there. */
  troopsTableCount: number;
  confirmButtonCount: number;
  /** Null unless the page holds exactly one such form. */
  content: ConfirmPageContent | null;
};

export type ConfirmPageSelectors = Record<'confirmForm' | 'troopsTable' | 'confirmButton' | 'headline', string>;

export function readConfirmPageInPage(selectors: ConfirmPageSelectors): ConfirmPageRead {
  const forms = document.querySelectorAll(selectors.confirmForm);
  const counts = {
    formCount: forms.length,
    troopsTableCount: document.querySelectorAll(selectors.troopsTable).length,
    confirmButtonCount: document.querySelectorAll(selectors.confirmButton).length,
  };
  const form = forms.length === 1 ? forms[0] : undefined;
  if (!form) return { ...counts, content: null };

  const textOf = (element?: Element | null) =>
    element
      ? (element.textContent ?? '')
          .replace(/[\u200E\u200F\u202A-\u202E\u2066-\u2069]/g, '')
          .replace(/\s+/g, ' ')
          .trim()
      : null;
  const fields = [...form.querySelectorAll('input')];
  const named = fields.filter(({ name }) => name !== '');
  const hidden = named.filter(({ type }) => type === 'hidden');
  const shortInfo = form.querySelector('table#short_info');
  const [targetRow, ownerRow] = shortInfo?.querySelectorAll('tr') ?? [];
  const owner = ownerRow?.querySelector('td');
  const arrival = document.querySelector('#at');

  return {
    ...counts,
    content: {
      hidden: Object.fromEntries(hidden.map((field) => [field.name, field.getAttribute('value')])),
      duplicates: hidden.map(({ name }) => name).filter((name, index, names) => names.indexOf(name) < index),
      inputs: Object.fromEntries([...named].reverse().map(({ name, value }) => [name, value])),
      radios: fields
        .filter(({ type }) => type === 'radio')
        .map((radio) => {
          const { name, value, disabled, checked } = radio;
          return { name, value, disabled, checked, inOptions: radio.closest('tbody.options') !== null };
        }),
      shortInfo: shortInfo !== null,
      targetHref: targetRow?.querySelector('a[href]')?.getAttribute('href') ?? null,
      playerLinks: owner?.querySelectorAll('a').length ?? null,
      playerStrong: textOf(owner?.querySelector('strong')),
      headline: textOf(form.querySelector(selectors.headline)),
      inText: textOf(document.querySelector('#in')),
      atText: textOf(arrival),
      atValue: arrival?.getAttribute('value') ?? null,
      confirmButtons: form.querySelectorAll(selectors.confirmButton).length,
    },
  };
}
