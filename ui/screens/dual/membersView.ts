/*
 * Draws the list of members, each with an executor radio of its own or one for each of its
 * devices, and with the right to edit settings. Every create function builds its elements once and
 * returns a draw that only updates them from the current row. Drawing goes from the member row
 * down to its devices and rights, and isBusy and handoverText are passed along all the way. No
 * listener is attached here: ids are left in data attributes, where the screen's shared listeners
 * read them.
 */
import { translate } from '../../i18n/translate.ts';
import { setAttribute, setClassName, setDisabled, setHidden, setText, setTitle, showText } from '../../parts/draw.ts';
import { byId, make, makeLatch } from '../../parts/elements.ts';
import { createRows, type Row } from '../../parts/rows.ts';
import type { DeviceOption, MemberRow } from './model/members.ts';
import { makeActionButton, textOf, withRemark } from './pieces.ts';

/** What all rows of one drawing share. */
type Moment = { isBusy: boolean; handoverText: string };

export function createMembersView(): (rows: readonly MemberRow[], moment: Moment) => void {
  const drawRows = createRows(byId('dualMembersList'), { keyOf: ({ memberId }) => memberId, createRow: createMember });
  // The moment is copied into each row, because a row's draw receives nothing but its own row.
  return (rows, moment) => drawRows(rows.map((row) => ({ ...row, ...moment })));
}

function createMember({ memberId }: MemberRow & Moment): Row<MemberRow & Moment> {
  const secondary = make('span', 'tl-note');
  const reason = make('span', 'tl-note');
  const identity = make('b');
  const role = make('span');
  const status = make('span');
  const choice = createChoice([identity, secondary, role, status], [reason]);
  const devices = make('div');
  const drawDevices = createRows(devices, { keyOf: ({ deviceId }) => String(deviceId), createRow: createDevice });
  const rights = createRights(memberId);
  const element = make('div', 'tl-dual-member', choice.label, choice.handover, devices, rights.element);
  element.dataset.memberId = memberId;

  return {
    element,
    draw(row) {
      const { isBusy, handoverText } = row;
      element.classList.toggle('is-owner', row.isOwnerRow);
      setTitle(element, row.isOwnerRow ? translate('dual.members.ownerAlways') : '');
      // For a member with several devices row.radio is null: the radio on this line is hidden and
      // the device rows below carry theirs.
      choice.draw(row.radio, row.driving, row);
      setText(identity, withRemark(row.identity, row.isSelf && 'dual.members.you'));
      showText(secondary, row.secondaryName);
      setText(role, translate(row.roleKey));
      setClassName(role, row.isOwnerRow ? 'tl-status tl-status--accent' : 'tl-badge tl-badge--neutral');
      setText(status, translate(row.statusKey));
      setClassName(status, `tl-badge tl-badge--${row.statusKey === 'dual.status.ACTIVE' ? 'success' : 'danger'}`);
      showText(reason, textOf(row.reasonKey));
      // An empty list is drawn too, so that device rows vanish when a member is down to one
      // device.
      drawDevices(row.devices.map((option) => ({ ...option, isBusy, handoverText })));
      rights.draw(row);
    },
  };
}

function createDevice(): Row<DeviceOption & Moment> {
  const name = make('span');
  const choice = createChoice([name], []);
  return {
    element: make('div', '', choice.label, choice.handover),
    draw(option) {
      setText(name, withRemark(option.name, option.isViewerDevice && 'dual.executor.thisDevice'));
      choice.draw(option, option.checked, option);
    },
  };
}

/** A line with an executor radio and the mark of the one who drives, and the wait that may stand under it. */
function createChoice(beforeMark: Element[], afterMark: Element[]) {
  // One name for all radios of the list makes them a single group in the browser, across members
  // and devices.
  const radio = Object.assign(make('input', 'tl-checkbox'), { type: 'radio', name: 'dualActiveExecutor' });
  const driving = make('span', 'tl-badge tl-badge--success');
  const handover = make('p', 'tl-note');
  return {
    label: make('label', 'tl-dual-line', radio, ...beforeMark, driving, ...afterMark),
    handover,
    draw(option: DeviceOption | null, isDriving: boolean, { isBusy, handoverText }: Moment) {
      setHidden(radio, !option);
      setAttribute(radio, 'value', option?.deviceId ?? '');
      // The change listener reads this as dualExecutorDevice and transfers control to that id.
      setAttribute(radio, 'data-dual-executor-device', option?.deviceId ?? null);
      // Set anew at each draw, so a click that didn't lead to a transfer is undone by the next
      // drawing, and the mark returns to the device that holds control.
      radio.checked = option?.checked ?? false;
      // Blocked for lack of a device, by the option itself, or while an action is running; one
      // reason is enough.
      setDisabled(radio, !option || option.disabled || isBusy);
      showText(driving, isDriving ? translate('dual.members.driving') : null);
      showText(handover, option?.handover ? handoverText : null);
    },
  };
}

function createRights(memberId: string): Row<MemberRow & Moment> {
  const latch = makeLatch();
  const caption = make('span');
  const override = make('span', 'tl-note');
  const remove = makeActionButton('revokeMember', true);
  const element = make('div', 'tl-dual-line', make('label', 'tl-check-row', latch, caption), override, remove);
  // Both marks are needed: the change listener acts on the toggle 'settings' only when a memberId
  // comes with it.
  Object.assign(latch.dataset, { dualToggle: 'settings', memberId });
  // The click listener hands this id to the action; without it the action would get an empty
  // string.
  remove.dataset.memberId = memberId;

  return {
    element,
    draw({ settings, revoke, isBusy }) {
      setHidden(element, !settings);
      // The owner's row has no settings. Its controls are hidden as a whole, so their contents
      // needn't be brought up to date.
      if (!settings) return;
      const stored = translate(settings.checked ? 'common.on' : 'common.off');
      latch.checked = settings.checked;
      setDisabled(latch, settings.disabled || isBusy);
      setText(caption, translate('dual.members.canEditSettings'));
      // While a rule for all members overrides this right, the note still tells what is stored for
      // the member, on or off.
      showText(override, settings.overridden ? translate('dual.members.settingsOverridden', { stored }) : null);
      showText(remove, revoke ? translate('dual.members.revoke') : null);
      setDisabled(remove, isBusy);
    },
  };
}
