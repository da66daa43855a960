/*
 * Draws the summary card: the counts, who holds control, the handover wait, the executor's status
 * and the release button. All of it comes from the ready model except the handover text, which the
 * page passes in.
 */
import { translate } from '../../i18n/translate.ts';
import { setClassName, setText, showText } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import type { ReadyModel } from './model/pageModel.ts';
import { createButtonRow, textOf, withRemark } from './pieces.ts';

export function createSummaryView(): (model: ReadyModel, handoverText: string) => void {
  const members = byId('dualSummaryMembers');
  const devices = byId('dualSummaryDevices');
  const pill = byId('dualSummaryController');
  const handover = byId('dualSummaryHandover');
  const line = byId('dualExecutorStatus');
  const drawButtons = createButtonRow(byId('dualExecutorActions'), false);

  return ({ summary, executor, isBusy }, handoverText) => {
    const { controller } = summary;
    // Null without a controller, which leads to the "no holder" text below. The remark is added
    // only when the controller is the viewer's own device.
    const holder = controller && withRemark(controller.label, controller.isViewerDevice && 'dual.executor.thisDevice');
    const action = executor.releaseAction;
    setText(members, String(summary.activeMembers));
    setText(devices, String(summary.activeDevices));
    setText(pill, holder ?? translate('dual.executor.radio.noHolder'));
    setClassName(pill, controller ? 'tl-status tl-status--success' : 'tl-status');
    // The countdown text is shown only while there is a controller and the executor still reports
    // seconds to wait.
    setText(handover, controller && executor.handoverSeconds > 0 ? handoverText : '');
    showText(line, [...executor.lineKeys, executor.readOnlyKey].map(textOf).filter(Boolean).join(' · '));
    // Without a release action the row gets an empty list and so holds no button.
    drawButtons(action ? [{ action, labelKey: 'dual.executor.release', isDisabled: isBusy }] : []);
  };
}
