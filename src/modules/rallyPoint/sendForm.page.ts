export type SendFormUnit = {
  /** Such as "t3". */
  key: string;
  name: string;
  disabled: boolean;
  /** The classes of the unit's picture, such as "u23". */
  iconClasses: string[];
  hero: boolean;
  /** What the count beside the field says; null when there is none. */
  available: string | null;
  /** What the link says that fills the field when it is pressed; null without such a link. */
  countLink: string | null;
};

export type SendFormRoot = {
  formActions: (string | null)[];
  troopsTable: boolean;
  confirmForm: boolean;
  units: SendFormUnit[];
  heroIcons: number;
  eventTypes: { value: string; disabled: boolean }[];
  xInputs: number;
  yInputs: number;
  okButtons: number;
};

/** The send form as it is at one moment. Without a `root` its values are all empty. */
export type SendFormRead = {
  /** Tile dialogs of the map that are still open. */
  dialogCount: number;
  /** Null unless the page holds exactly one. */
  root: SendFormRoot | null;
  /** Null for a field that is not there exactly once; `troops` by unit key. */
  values: { villageName: string | null; x: string | null; y: string | null; troops: Record<string, string> };
  eventTypeChecked: Record<string, boolean>;
  heroEnabled: boolean | null;
  activeVillageIds: (string | null)[];
};

export type SendFormSelectors = {
  sendRoot: string;
  troops: string;
  heroField: string;
  controls: Record<'x' | 'y' | 'villageName' | 'eventType' | 'ok' | 'confirmForm', string>;
  tileDetails: string;
  activeVillage: string;
};

export function readSendFormInPage({ controls, ...selectors }: SendFormSelectors): SendFormRead {
  const roots = document.querySelectorAll(selectors.sendRoot);
  const root = roots.length === 1 ? roots[0] : undefined;
  const all = (selector: string) => [...(root?.querySelectorAll<HTMLInputElement>(selector) ?? [])];
  const only = (selector: string) => (all(selector).length === 1 ? all(selector)[0] : undefined);

  const troops: Record<string, string> = {};
  const units = all(`${selectors.troops} input`).flatMap((input) => {
    const key = /\[(t\d+)\]$/.exec(input.name)?.[1];
    if (!key) return [];
    troops[key] ??= input.value;
    const cell = input.closest('td');
    const iconClasses = [...(cell?.querySelector('img.unit')?.classList ?? [])];
    return {
      key,
      name: input.name,
      disabled: input.matches(':disabled, .disabled'),
      iconClasses,
      hero: iconClasses.includes('uhero'),
      available: (cell?.querySelector('a') ?? cell?.querySelector('span.none'))?.textContent ?? null,
      countLink: cell?.querySelector('a[href="#"]')?.textContent ?? null,
    };
  });
  const radios = all(controls.eventType);

  return {
    dialogCount: document.querySelectorAll(selectors.tileDetails).length,
    root: root
      ? {
          formActions: all('form').map((form) => form.getAttribute('action')),
          troopsTable: all(selectors.troops).length > 0,
          confirmForm: all(controls.confirmForm).length > 0,
          units,
          heroIcons: all(`${selectors.troops} img.uhero`).length,
          eventTypes: radios.map(({ value, disabled }) => ({ value, disabled })),
          xInputs: all(controls.x).length,
          yInputs: all(controls.y).length,
          okButtons: all(controls.ok).length,
        }
      : null,
    values: {
      villageName: only(controls.villageName)?.value ?? null,
      x: only(controls.x)?.value ?? null,
      y: only(controls.y)?.value ?? null,
      troops,
    },
    eventTypeChecked: Object.fromEntries(radios.map(({ value, checked }) => [value, checked])),
    heroEnabled: only(`${selectors.troops} ${selectors.heroField}`)?.matches(':enabled') ?? null,
    activeVillageIds: [...document.querySelectorAll(selectors.activeVillage)].map((row) =>
      row.getAttribute('data-did'),
    ),
  };
}
