/*
 * Draws four cards of the shared account screen from ready models. Each function looks up its
 * elements once and returns a draw function that can be called again with a newer model. What is
 * allowed is decided in the model, and a running action disables the controls that change
 * something.
 */
import { setClassName, setDisabled, setHidden, setText, setTitle, showText } from '../../parts/draw.ts';
import { buttonById, byId, inputById, make } from '../../parts/elements.ts';
import { createRows } from '../../parts/rows.ts';
import type { OperationalModel } from './model/operational.ts';
import type { ReadyModel } from './model/pageModel.ts';
import type { SharedSettingsModel } from './model/sharedSettings.ts';
import { type ActionButton, createButtonRow, textOf } from './pieces.ts';

export function createSettingsAccessView(): (model: ReadyModel) => void {
  const allowAll = inputById('dualAllowAll');

  return ({ settingsAccess, isBusy }) => {
    // A click flips the box before anything is saved. The next draw puts it back to what the model
    // says.
    allowAll.checked = settingsAccess.allowAll;
    setDisabled(allowAll, !settingsAccess.editable || isBusy);
  };
}

export function createOperationalView(): (model: OperationalModel, isBusy: boolean) => void {
  const hint = byId('dualOperationalHint');
  const error = byId('dualOperationalError');
  const stopAll = buttonById('dualStopAll');
  const reload = buttonById('dualOperationalReload');
  // Badges are kept by module key; text and class follow the model at each draw.
  const drawBadges = createRows<OperationalModel['modules'][number]>(byId('dualOperationalList'), {
    keyOf: ({ key }) => key,
    createRow({ key }) {
      const element = make('span');
      element.dataset.module = key;
      return {
        element,
        draw({ text, on }) {
          setText(element, text);
          setClassName(element, on ? 'tl-badge tl-badge--success' : 'tl-badge');
        },
      };
    },
  });

  return (model, isBusy) => {
    drawBadges(model.modules);
    showText(hint, textOf(model.hintKey));
    setText(error, textOf(model.errorKey));
    setDisabled(stopAll, !model.mayStopAll || isBusy);
    // Offered for a conflict only, not for other errors that the card may show.
    setHidden(reload, !model.conflict);
  };
}

export function createSharedSettingsView(): (model: SharedSettingsModel, isBusy: boolean) => void {
  const line = byId('dualSharedSettingsLine');
  const conflict = byId('dualSharedSettingsConflict');
  const decision = byId('dualSharedSettingsDecision');
  const choices = [buttonById('dualDecisionKeepLocal'), buttonById('dualDecisionTakeWorkspace')];

  return (model, isBusy) => {
    setText(line, model.line);
    setTitle(line, model.localTime);
    setText(conflict, model.conflict ?? '');
    setHidden(decision, !model.decision);
    // Disabled even while their section is hidden, so they cannot act without a decision to make.
    for (const choice of choices) setDisabled(choice, !model.decision || isBusy);
  };
}

export function createDangerZoneView(): (model: ReadyModel) => void {
  const section = byId('dualSectionDanger');
  const drawButtons = createButtonRow(byId('dualManageActions'), true);

  return ({ manage, isBusy: isDisabled }) => {
    // An action that is not allowed has no button at all, whereas a running one only disables
    // those that are there.
    const buttons: ActionButton[] = [];
    if (manage.leave) buttons.push({ action: 'leaveWorkspace', labelKey: 'dual.leave.action', isDisabled });
    if (manage.disableSharedAccess) {
      buttons.push({ action: 'disableSharedAccess', labelKey: 'dual.sharedAccess.disable', isDisabled });
    }
    setHidden(section, buttons.length === 0);
    // Drawn with an empty list too, so earlier buttons do not linger in the hidden section.
    drawButtons(buttons);
  };
}
