import { translate } from '../../i18n/translate.ts';
import { setAttribute, setClassName, setHidden, setText, setTitle, showText } from '../../parts/draw.ts';
import { buttonById, byId, make, makeButton } from '../../parts/elements.ts';
import { NOTHING } from '../../parts/format.ts';
import { nextIndex } from '../../parts/nextIndex.ts';
import { createRows, type Row } from '../../parts/rows.ts';
import type { Page } from '../page.ts';
import { getShellVillageOptions, shellKnownVillages, type VillageOption } from './villageOptions.ts';

/** Names the village that the whole page shows, and lets the owner pick another one. */
export function startVillageSelector({ status, village }: Page): void {
  const trigger = buttonById('shellVillageTrigger');
  const backdrop = byId('shellVillageBackdrop');
  const menu = byId('shellVillageMenu');
  const list = byId('shellVillageList');
  const empty = make('p', 'tl-village-empty');
  const drawOptions = createRows<VillageOption>(list, { keyOf: ({ id }) => id, createRow: createOption });

  status.onDraw('village selector', (snapshot) => {
    const options = getShellVillageOptions(shellKnownVillages(snapshot), village.id());
    const selected = options.find((option) => option.selected);
    setText(byId('shellVillageName'), selected?.name ?? NOTHING);
    showText(byId('shellVillageMeta'), selected?.coordinates ?? null);
    setClassName(byId('shellVillageDot'), dotClass(selected?.enabled));
    setTitle(trigger, selected?.name ?? '');
    setText(empty, translate('villages.noneKnown'));
    if (options.length > 0) empty.remove();
    drawOptions(options);
    if (options.length === 0 && !empty.isConnected) list.append(empty);
  });

  trigger.addEventListener('click', () => (menu.hidden ? open() : close({ restoreFocus: true })));
  trigger.addEventListener('keydown', (event) => {
    if (event.key === 'ArrowDown' || event.key === 'ArrowUp') {
      event.preventDefault();
      open();
    }
    if (event.key === 'Escape') close();
  });
  backdrop.addEventListener('click', () => close());
  menu.addEventListener('keydown', handleKey);

  function open(): void {
    if (!menu.hidden) return;
    show(true);
    const options = optionButtons();
    (options.find((option) => option.ariaSelected === 'true') ?? options[0])?.focus();
  }

  function close({ restoreFocus = false } = {}): void {
    if (menu.hidden) return;
    show(false);
    if (restoreFocus) trigger.focus();
  }

  function show(isShown: boolean): void {
    setHidden(menu, !isShown);
    setHidden(backdrop, !isShown);
    setAttribute(trigger, 'aria-expanded', String(isShown));
  }

  function handleKey(event: KeyboardEvent): void {
    const options = optionButtons();
    const focused = options.findIndex((option) => option.matches(':focus'));
    const next = nextIndex(event.key, focused, options.length);
    if (next !== null || event.key === 'Escape') event.preventDefault();
    if (next !== null) options[next]?.focus();
    if (event.key === 'Escape') close({ restoreFocus: true });
    if (event.key === 'Tab') close();
  }

  function optionButtons(): HTMLElement[] {
    return [...list.querySelectorAll<HTMLElement>('[role="option"]')];
  }

  function createOption({ id }: VillageOption): Row<VillageOption> {
    const dot = make('span');
    const name = make('span', 'tl-village-option-name');
    const meta = make('span', 'tl-village-option-meta');
    const capital = make('span', 'tl-badge tl-badge--gold');
    const disabled = make('span', 'tl-badge tl-badge--neutral');
    const text = make('span', 'tl-village-option-text', name, meta);
    const element = makeButton(
      'tl-village-option',
      dot,
      text,
      make('span', 'tl-village-option-tags', capital, disabled),
    );
    element.tabIndex = -1;
    element.dataset.villageId = id;
    element.setAttribute('role', 'option');
    element.addEventListener('click', () => {
      close({ restoreFocus: true });
      village.pick(id);
    });

    return {
      element,
      draw(option) {
        setClassName(dot, dotClass(option.enabled));
        setText(name, option.name);
        setText(meta, option.coordinates || option.id);
        showText(capital, option.isCapital ? translate('shell.village.capital') : null);
        showText(disabled, option.enabled ? null : translate('common.disabled'));
        setAttribute(element, 'aria-selected', String(option.selected));
      },
    };
  }
}

function dotClass(isEnabled = false): string {
  return isEnabled ? 'tl-dot tl-dot--success' : 'tl-dot';
}
