/*
 * Draws the row that adds an upgrade of a resource group to the draft, and builds the request when
 * the button is pressed. The selects and the checkbox hold the choice, while groups and levels are
 * read from the current slot model at each draw and press. A change of group asks for a redraw,
 * because the levels on offer and the gold box depend on it.
 */
import type { DirectDraftItem } from '../../../../src/modules/economy/direct/directBuildRequest.ts';
import { translate } from '../../../i18n/translate.ts';
import { getGroupLabel } from '../../../parts/build/labels.ts';
import { getDirectReasonText } from '../../../parts/build/reasons.ts';
import { isBusyReviewState, type ReviewState } from '../../../parts/build/reviewBanner.ts';
import { createChoices } from '../../../parts/choices.ts';
import { setAttribute, setDisabled, setText, setTitle } from '../../../parts/draw.ts';
import { buttonById, byId, inputById, selectById } from '../../../parts/elements.ts';
import type { BuildFrame } from '../frame.ts';
import { createLevelSelect, levelsAbove } from '../levels.ts';
import type { SlotModel } from '../slots/slotModel.ts';

/** All fields, or those of one resource, to one level. What is chosen stays while it can. */
export function startGroupRow(frame: BuildFrame, slotModel: SlotModel, addToDraft: (request: DirectDraftItem) => void) {
  const groupSelect = selectById('buildDirectGroupSelect');
  const drawGroups = createChoices(groupSelect);
  const levelSelect = createLevelSelect('buildDirectGroupTarget');
  const gold = inputById('buildDirectGroupFinishWithGold');
  const goldLabel = byId('buildDirectGroupFinishWithGoldLabel');
  const add = buttonById('buildDirectGroupPreviewButton');
  const summary = byId('buildDirectGroupSummary');
  const groups = () => slotModel.current()?.resourceGroups ?? [];
  const chosenGroup = () => groups().find(({ group }) => group === groupSelect.value);

  groupSelect.addEventListener('change', frame.redraw);
  add.addEventListener('click', () => {
    const group = chosenGroup()?.group;
    const targetLevel = levelSelect.chosen();
    // The model is asked again at the press, so a group that has gone since the last draw adds
    // nothing.
    if (!group || targetLevel === null) return;
    // The key is left out when gold isn't wanted, since the draft rows test for its presence.
    const mark = gold.checked && group === 'all' ? { finishWithGold: true as const } : {};
    addToDraft({ kind: 'resource-group-upgrade-to-level', group, targetLevel, ...mark });
  });

  return (reviewState: ReviewState) => {
    // A chosen group that still exists stays chosen even if it can't be upgraded, and then the
    // button is off. The first actionable group steps in only when the select's value matches no
    // group.
    const chosen = chosenGroup() ?? groups().find(({ actionable }) => actionable);
    drawGroups(
      groups().map(({ group }) => ({ value: group, label: getGroupLabel(group) })),
      chosen?.group ?? '',
    );
    // Options are matched to groups by position, so this must follow drawGroups and keep the same
    // order.
    for (const [index, option] of [...groupSelect.options].entries()) {
      setAttribute(option, 'disabled', groups()[index]?.actionable ? null : '');
    }
    const levels = levelsAbove(chosen?.lowestLevel ?? null, chosen?.maxLevel ?? null);
    levelSelect.fill(levels, levelSelect.chosen());

    const count =
      chosen && translate('buildDirect.groupSummary', { count: chosen.fieldCount, lowest: chosen.lowestLevel ?? '-' });
    const reason =
      chosen?.reasonCode &&
      getDirectReasonText(chosen.reasonCode, chosen, { reconciledState: frame.reconciledState() });
    setText(summary, [count, reason].filter(Boolean).join(' | '));
    setTitle(summary, chosen?.reasonCode ?? '');

    const isOff = !chosen?.actionable || levels.length === 0 || isBusyReviewState(reviewState);
    const isGoldAllowed = chosen?.group === 'all';
    // The tick is removed with any group but "all", so going back to "all" starts without gold.
    if (!isGoldAllowed) gold.checked = false;
    setDisabled(groupSelect, groups().length === 0);
    setDisabled(add, isOff);
    setDisabled(gold, isOff || !isGoldAllowed);
    setTitle(goldLabel, translate('buildDirect.group.finishWithGoldHint'));
  };
}
