/*
 * Draws the two sides of member permissions: a read-only summary for a member, and for the owner
 * one editable row per member. Clicks in a row do not change what is on screen directly; they pass
 * an edit to the member actions, and the row shows whatever the next model says. Each row is built
 * once for its member id and then updated by draw, which sets every checkbox, button and badge
 * from the merged draft and the held flag.
 */
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { setAttribute, setDisabled, setHidden, setText } from '../../../parts/draw.ts';
import { byId, make, makeButton } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import { createRows, type Row } from '../../../parts/rows.ts';
import type { MemberActions } from './actions.ts';
import { applyPreset, GRANT_GROUPS, PRESET_ORDER } from './grants.ts';
import type { CardModel, MemberRow } from './model.ts';

/**
 * A row's draw receives nothing but its own item, so the card-wide held flag travels inside each
 * member.
 */
type ShownMember = MemberRow & { isHeld: boolean };

/** What a member is allowed, as the member reads it and as the owner sets it. */
export function startMemberBlocks(actions: MemberActions) {
  const drawMembers = createRows<ShownMember>(byId('webAccessMembers'), {
    keyOf: ({ memberId }) => memberId,
    createRow: ({ memberId }) => createMemberRow(memberId, actions),
  });

  return ({ owner, memberAccess, members, membersLoaded }: CardModel, isHeld: boolean) => {
    setHidden(byId('webAccessMemberBlock'), owner);
    // Access that is not known yet is neither on nor off. With memberAccess null this line and the
    // permissions below both stay hidden; the "off" text needs an explicit false.
    setHidden(byId('webAccessMemberOff'), memberAccess?.enabled !== false);
    setHidden(byId('webAccessMemberPermissions'), !memberAccess?.enabled);
    setText(byId('webAccessMemberGrants'), describeGrants(memberAccess?.grants ?? []));
    setHidden(byId('webAccessMembersBlock'), !owner);
    // An empty list is announced only once the members have been read; before that it would claim
    // there are none while the answer is still awaited.
    setHidden(byId('webAccessMembersNone'), !membersLoaded || members.length > 0);
    drawMembers(members.map((member) => ({ ...member, isHeld })));
  };
}

function describeGrants(held: readonly string[]): string {
  // Returning an empty array lets flatMap leave a group out. Someone holding just 'settings.farm'
  // and 'settings.npc' gets a single line with the settings heading and two labels; someone
  // holding nothing gets the view-only text.
  const lines = GRANT_GROUPS.flatMap(({ id, grants }) => {
    const labels = grants.filter((grant) => held.includes(grant)).map((grant) => translate(`web.grant.${grant}`));
    return labels.length > 0 ? `${translate(`web.members.group.${id}`)}: ${labels.join(', ')}` : [];
  });
  return lines.join('\n') || translate('web.member.viewOnly');
}

function createMemberRow(memberId: string, { edit, save, signOut, resetTotp }: MemberActions): Row<ShownMember> {
  const name = make('h4');
  const facts = make('p', 'tl-note');
  const unsaved = worded(make('span', 'tl-badge tl-badge--warning'), 'web.members.unsaved');
  // The edit is a function that returns just the field it changes, here enabled, so ticking access
  // says nothing about the grants.
  const access = checkRow('tl-checkbox', 'web.members.access', (enabled) => edit(memberId, () => ({ enabled })));
  const presets = PRESET_ORDER.map((preset) => ({
    preset,
    button: button('', `web.members.preset.${preset}`, () =>
      edit(memberId, ({ grants }) => ({ grants: applyPreset(preset, grants) })),
    ),
  }));
  const groups = GRANT_GROUPS.map(({ id, grants }) => {
    // Switching a box on appends its grant and switching it off filters it out, both starting from
    // the draft passed in and not from what was drawn. The order of the result does not matter,
    // since the model sorts grants before they are shown.
    const boxes = grants.map((grant) => ({
      grant,
      ...checkRow('tl-checkbox', `web.grant.${grant}`, (isOn) =>
        edit(memberId, (draft) => ({
          grants: isOn ? [...draft.grants, grant] : draft.grants.filter((one) => one !== grant),
        })),
      ),
    }));
    // An array, so that groups other than 'danger' spread to nothing in the fieldset.
    const warning = id === 'danger' ? [worded(make('p', 'tl-note is-warning'), 'web.members.dangerWarning')] : [];
    const legend = worded(make('legend', 'tl-label'), `web.members.group.${id}`);
    return { boxes, element: make('fieldset', '', legend, ...warning, ...boxes.map(({ label }) => label)) };
  });
  const saveButton = button('tl-btn tl-btn--primary', 'web.members.save', () => letGo(save(memberId)));
  const signOutButton = button('tl-btn', 'web.members.signOut', () => letGo(signOut(memberId)));
  const resetButton = button('tl-btn', 'web.members.totpReset', () => letGo(resetTotp(memberId)));
  const foot = make('footer', 'tl-save', unsaved, signOutButton, resetButton, saveButton);
  const element = make(
    'article',
    'tl-web-member',
    make('header', '', make('div', '', name, facts), access.label),
    make('div', 'tl-segmented', ...presets.map((one) => one.button)),
    make('div', 'tl-web-grants', ...groups.map((group) => group.element)),
    foot,
  );
  element.dataset.memberId = memberId;

  return {
    element,
    draw({ isHeld, ...member }) {
      // Presets and grants can be changed only while the member's access is on. The value comes
      // from the draft, so ticking access unlocks them before anything is saved.
      const isLocked = isHeld || !member.enabled;
      setText(name, member.label ?? translate('web.members.unnamed'));
      setText(facts, describeMember(member));
      access.input.checked = member.enabled;
      for (const one of presets) {
        // A preset looks pressed because the grants match it, not because it was clicked: ticking
        // single boxes until they equal a preset presses its button too.
        setAttribute(one.button, 'aria-pressed', String(one.preset === member.preset));
        setDisabled(one.button, isLocked);
      }
      for (const { grant, input } of groups.flatMap(({ boxes }) => boxes)) {
        // Assigning checked fires no change event, so drawing a draft does not produce another
        // edit.
        input.checked = member.grants.includes(grant);
        setDisabled(input, isLocked);
      }
      // These do not depend on access being on. If the access box were locked along with the
      // grants, a member who was switched off could not be switched on again.
      for (const control of [access.input, signOutButton, resetButton]) setDisabled(control, isHeld);
      // Saving needs a real difference from what the server reported, so an edit that was undone
      // by hand disables the button again.
      setDisabled(saveButton, isHeld || !member.dirty);
      setHidden(signOutButton, !member.canSignOut);
      setHidden(resetButton, !member.totpEnrolled);
      setHidden(unsaved, !member.dirty);
      foot.classList.toggle('is-unsaved', member.dirty);
    },
  };
}

function describeMember({ credentialSet, totpEnrolled, activeSessions, pendingApprovals }: MemberRow): string {
  return [
    translate(credentialSet ? 'web.members.credentialSet' : 'web.members.credentialNotSet'),
    translate(totpEnrolled ? 'web.members.totpOn' : 'web.members.totpOff'),
    translate('web.members.sessions', { count: activeSessions, pending: pendingApprovals }),
  ].join(' · ');
}

/** Named as a text of the markup is, it follows the language. */
function worded<T extends HTMLElement>(element: T, key: TextKey): T {
  element.dataset.i18n = key;
  element.textContent = translate(key);
  return element;
}

function button(className: string, key: TextKey, press: () => void): HTMLButtonElement {
  const element = worded(makeButton(className), key);
  element.addEventListener('click', press);
  return element;
}

function checkRow(className: string, key: TextKey, onChange: (isOn: boolean) => void) {
  const input = make('input', className);
  input.type = 'checkbox';
  input.addEventListener('change', () => onChange(input.checked));
  return { input, label: make('label', 'tl-check-row', input, worded(make('span'), key)) };
}
