/*
 * Draws the page from the view model and hands each card its part. The elements and card views are
 * made once, and the returned function runs for every redraw. It first draws what must be right
 * even without a workspace, then stops, or goes on to the cards that need one. The messages keep
 * one piece of state, the error text already on screen, to tell a new error from an old one.
 */
import { translate } from '../../i18n/translate.ts';
import { setClassName, setDisabled, setHidden, setText, showText } from '../../parts/draw.ts';
import { buttonById, byId } from '../../parts/elements.ts';
import { createActivityView } from './activityView.ts';
import {
  createDangerZoneView,
  createOperationalView,
  createSettingsAccessView,
  createSharedSettingsView,
} from './cardsView.ts';
import { createMembersView } from './membersView.ts';
import { wholeSecondsOf } from './model/control.ts';
import { buildDualOperationalModel, type SwitchSources } from './model/operational.ts';
import type { DualViewModel } from './model/pageModel.ts';
import { buildDualSharedSettingsModel } from './model/sharedSettings.ts';
import type { DualUi } from './model/state.ts';
import { textOf } from './pieces.ts';
import { createSummaryView } from './summaryView.ts';

/**
 * `ui` is kept and read anew at each draw. Its audit, shared and operational records are replaced
 * when the workspace data is reset, so holding on to one of them here would show old data.
 */
export function createPageView(ui: DualUi): (model: DualViewModel, switches: SwitchSources) => void {
  const unavailable = byId('dualUnavailableCard');
  const finishLeave = buttonById('dualFinishLeave');
  const ofWorkspace = [byId('dualSummaryCard'), byId('dualLayout')];
  const drawMessages = createMessagesView();
  const drawSummary = createSummaryView();
  const drawMembers = createMembersView();
  const drawSettingsAccess = createSettingsAccessView();
  const drawOperational = createOperationalView();
  const drawSharedSettings = createSharedSettingsView();
  const drawDangerZone = createDangerZoneView();
  const drawActivity = createActivityView();

  return (model, switches) => {
    const { ready } = model;
    const isBusy = ui.busyAction !== null;
    // Worked out from the clock at each draw, so the countdown moves only as often as the page is
    // redrawn. At zero the text is empty.
    const seconds = wholeSecondsOf(ui.handoverDeadline - Date.now());
    const handoverText = seconds > 0 ? translate('dual.executor.handoverShort', { seconds }) : '';
    setHidden(unavailable, !model.isUnavailable);
    setHidden(finishLeave, !model.mayFinishLeave);
    setDisabled(finishLeave, isBusy);
    for (const part of ofWorkspace) setHidden(part, !ready);
    drawMessages(model);
    // Members and activity are drawn with empty lists when there is no workspace, which takes away
    // the rows of the previous one. That is why both stand before the return.
    drawMembers(ready?.members ?? [], { isBusy, handoverText });
    drawActivity(ready ? ui.audit : { ...ui.audit, events: [] }, ready?.overview.members ?? []);
    // The cards below keep their last content from here on; they are out of sight because their
    // containers were hidden above.
    if (!ready) return;

    drawSummary(ready, handoverText);
    drawSettingsAccess(ready);
    drawOperational(buildDualOperationalModel(switches, ui.operational), isBusy);
    drawSharedSettings(buildDualSharedSettingsModel(ui.shared, ready.overview), isBusy);
    drawDangerZone(ready);
  };
}

function createMessagesView(): (model: DualViewModel) => void {
  const messages = byId('dualMessages');
  const account = byId('dualAccountLine');
  const status = byId('dualStatusLine');
  const error = byId('dualActionError');
  const notice = byId('dualActionNotice');
  const step = byId('dualActionStep');

  return ({ ready, loadingKey, problemKey, actionErrorKey, actionNoticeKey, actionStepKey }) => {
    // This must be read before the error text is set, as it asks whether the line was still empty.
    // An error that stays, or is replaced by another without a gap, doesn't scroll the page again.
    const isNewError = actionErrorKey !== null && !error.textContent;
    showText(account, ready?.accountLine ?? null);
    // Loading goes before a problem, so a first load that is repeated after a failure shows the
    // loading text.
    showText(status, textOf(loadingKey ?? problemKey));
    setText(error, textOf(actionErrorKey));
    setText(step, textOf(actionStepKey));
    setText(notice, textOf(actionNoticeKey));
    // Beside an error a notice explains it, and must not look like a success.
    setClassName(notice, actionErrorKey ? 'tl-notice' : 'tl-success');
    // What failed may have been pressed at the far end of the screen.
    if (isNewError) messages.scrollIntoView({ block: 'nearest' });
  };
}
