/*
 * Runs the dialog that asks for an upgrade of everything and draws the breakdown of its review.
 * Start closes the dialog and hands the checkbox value to the build object; once a preview with a
 * summary is there, the returned function draws it. Whether the diagnostics are open is remembered
 * here as the summary they were opened for, which both the toggle and the draw compare by
 * identity.
 */
import type { UpgradeAllSummary } from '../../../../src/modules/economy/direct/upgradeAllSummary.ts';
import { translate } from '../../../i18n/translate.ts';
import { isBusyReviewState } from '../../../parts/build/reviewBanner.ts';
import { setAttribute, setDisabled, setHidden, setText } from '../../../parts/draw.ts';
import { buttonById, byId, inputById } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import { createDialog } from '../dialog.ts';
import type { BuildFrame } from '../frame.ts';
import { createLines } from '../lines.ts';
import { getDirectUpgradeAllBreakdownReadModel } from './breakdown.ts';
import type { DirectBuild, DirectBuildState } from './directBuild.ts';

/** The dialog that asks for every slot at its maximum, and which slots its review takes and leaves. */
export function startUpgradeAll(frame: BuildFrame, direct: DirectBuild) {
  const dialog = createDialog('buildUpgradeAll', 'buildUpgradeAllCancel');
  const start = buttonById('buildDirectUpgradeAllButton');
  const withFields = inputById('buildDirectUpgradeAllFields');
  const breakdown = byId('buildDirectUpgradeAllBreakdown');
  const leftOut = byId('buildDirectUpgradeAllLeftOut');
  const toggle = buttonById('buildDirectUpgradeAllDiagnosticsToggle');
  const drawIncluded = createLines('buildDirectUpgradeAllIncluded');
  const drawExcluded = createLines('buildDirectUpgradeAllExcluded');
  const drawDiagnostics = createLines('buildDirectUpgradeAllDiagnostics');
  /** The list starts closed for every new review. */
  let openFor: UpgradeAllSummary | null = null;

  buttonById('buildPageUpgradeAllOpen').addEventListener('click', dialog.open);
  start.addEventListener('click', () => {
    dialog.close();
    letGo(direct.upgradeAll(withFields.checked));
  });
  toggle.addEventListener('click', () => {
    const summary = summaryOf(direct.state());
    // A second press on the same summary closes the list. A new preview brings another object,
    // which no longer matches, so its list is closed without a reset.
    openFor = openFor === summary ? null : summary;
    frame.redraw();
  });

  return (state: DirectBuildState) => {
    const summary = summaryOf(state);
    // The start button is set before the early return, since it has to follow the state without a
    // summary too.
    setDisabled(start, isBusyReviewState(state.review.state) || state.isCommitting);
    setHidden(breakdown, summary === null);
    if (!summary) return;
    const { included, expectedSkips, findings, diagnostics } = getDirectUpgradeAllBreakdownReadModel(
      summary,
      frame.reconciledState(),
    );
    const isOpen = openFor === summary;
    drawIncluded(included);
    setHidden(leftOut, diagnostics.length === 0);
    // Expected skips come first and look plain; findings follow with the warning class.
    drawExcluded([...expectedSkips, ...findings.map((text) => ({ text, className: 'is-warning' }))]);
    setText(
      toggle,
      translate(`buildDirect.upgradeAllDiagnostics${isOpen ? 'Hide' : 'Show'}`, { count: diagnostics.length }),
    );
    setAttribute(toggle, 'aria-expanded', String(isOpen));
    // A closed list is emptied, while the toggle still tells the full count.
    drawDiagnostics(isOpen ? diagnostics : []);
  };
}

/**
 * Null covers both a review without a preview and a preview of a draft, which has no such summary.
 */
function summaryOf({ review }: DirectBuildState): UpgradeAllSummary | null {
  return review.preview?.resolved.upgradeAll ?? null;
}
