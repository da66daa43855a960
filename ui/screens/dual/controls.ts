/*
 * Turns clicks and changes anywhere inside the dualShell element into calls of the given actions.
 * Two listeners on that one element read the data attributes of what was hit, so rows drawn later
 * need no wiring. Whatever an action returns goes to letGo and isn't awaited here.
 */
import { byId } from '../../parts/elements.ts';
import { letGo } from '../../parts/letGo.ts';
import type { DualActions } from './actions.ts';

/** Buttons, radios and checkboxes come and go with the members, so all are heard in one place, by their marks. */
export function wireDualControls({ buttons, setPolicy, setPermission, transferTo }: DualActions): void {
  const shell = byId('dualShell');
  const actions = new Map(Object.entries(buttons));

  shell.addEventListener('click', ({ target }) => {
    const button = target instanceof Element ? target.closest('[data-dual-action]') : null;
    // The click may land on a child of the button; closest finds the marked ancestor.
    if (!(button instanceof HTMLButtonElement) || button.disabled) return;
    const { dualAction = '', memberId = '' } = button.dataset;
    const act = actions.get(dualAction);
    if (act) letGo(act(memberId));
  });

  shell.addEventListener('change', ({ target }) => {
    if (!(target instanceof HTMLInputElement)) return;
    const { dualExecutorDevice, dualToggle, memberId } = target.dataset;
    // A radio without a device id matches none of the three cases and asks for nothing.
    if (target.id === 'dualAllowAll') letGo(setPolicy(target.checked));
    else if (dualToggle === 'settings' && memberId) letGo(setPermission(memberId, target.checked));
    else if (dualExecutorDevice) letGo(transferTo(dualExecutorDevice));
  });
}
