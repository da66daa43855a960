/**
 * Gathers raw evidence of the offer tab and of the create-offer form from the live DOM. Both
 * functions are handed to `page.evaluate` in offerTab.ts, so they run inside the page: selectors
 * have to come in as an argument, and module-level values would be undefined there. They give back
 * plain strings, booleans, arrays and nulls, which survive the trip out of the page, and they
 * leave all judging of the texts to the parsers.
 */
type Text = string | null;

/** The offer tab as it stands in one moment, nothing of it parsed. */
export type OfferTabEvidence = {
  activeVillageId: Text;
  header: { available: Text; capacity: Text };
  tablePresent: boolean;
  rows: { offered: SideEvidence; wanted: SideEvidence; merchants: Text }[];
};

export type SideEvidence = { iconClass: Text; amount: Text };

export type CreateOfferEvidence = {
  pickers: PickerEvidence[];
  maxTimeChecked: boolean | null;
  ownAllianceChecked: boolean | null;
  /** Null without a button. */
  createDisabled: boolean | null;
};

export type PickerEvidence = {
  /** Of every selected option. */
  activeClasses: string[];
  value: Text;
  /** Null without an input. */
  disabled: boolean | null;
};

/** Null without the tab's mount. */
export function extractOfferTabEvidence(
  selectors: Record<'root' | 'villageId' | 'available' | 'capacity', string>,
): OfferTabEvidence | null {
  const mount = document.querySelector(selectors.root);
  if (!mount) return null;
  // These helpers live inside the function because `page.evaluate` carries over only the
  // function's own source.
  const textIn = (root: Element, selector: string) => root.querySelector(selector)?.textContent ?? null;
  const sideOf = (row: Element, side: string) => ({
    iconClass: row.querySelector(`td.${side} .inlineIcon i`)?.getAttribute('class') ?? null,
    amount: textIn(row, `td.${side} .inlineIcon span`),
  });
  // A missing table gives `tablePresent: false` and no rows; a table without body rows gives
  // `true` and no rows. The parser treats the two differently.
  const table = mount.querySelector('table.offers');
  return {
    activeVillageId: document.querySelector(selectors.villageId)?.getAttribute('data-did') ?? null,
    header: {
      available: textIn(mount, selectors.available),
      capacity: textIn(mount, selectors.capacity),
    },
    tablePresent: table !== null,
    rows: [...(table?.querySelectorAll('tbody tr') ?? [])].map((row) => ({
      offered: sideOf(row, 'offered'),
      wanted: sideOf(row, 'wanted'),
      merchants: textIn(row, 'td.merchants'),
    })),
  };
}

/** Null without the form. */
export function extractCreateOfferEvidence(
  selectors: Record<'form' | 'pickers' | 'option' | 'select' | 'amountInput' | 'create', string>,
): CreateOfferEvidence | null {
  const form = document.querySelector(selectors.form);
  if (!form) return null;
  // A missing checkbox gives null, which keeps it apart from one that is there but unchecked.
  const isChecked = (name: string) => form.querySelector<HTMLInputElement>(`input[name="${name}"]`)?.checked ?? null;
  const create = document.querySelector<HTMLButtonElement>(selectors.create);
  return {
    pickers: [...document.querySelectorAll(selectors.pickers)].map((picker) => {
      const input = picker.querySelector<HTMLInputElement>(selectors.amountInput);
      // The `active` class is looked for on the option's button, but the classes reported are
      // those of the option itself.
      const selected = [...picker.querySelectorAll(selectors.option)].filter((option) =>
        option.querySelector(selectors.select)?.classList.contains('active'),
      );
      return {
        activeClasses: selected.map(({ className }) => className),
        value: input?.value ?? null,
        disabled: input?.disabled ?? null,
      };
    }),
    maxTimeChecked: isChecked('maxTime'),
    ownAllianceChecked: isChecked('ownAlliance'),
    createDisabled: create && (create.classList.contains('disabled') || create.disabled),
  };
}
