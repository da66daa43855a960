/*
 * Runs the card for signing in from a browser: its fields, switches and buttons start actions, and
 * one render function repaints everything from the state held in the core. A load or an action
 * changes that state and calls render, which has buildModel turn it into a plain model and hands
 * the parts of it to the row lists, the member blocks and the TOTP block. The caller gives a
 * viewer through show before calling load, because load does nothing without one. Typed passwords
 * live just in their input fields and are wiped on save, on close and when the card is hidden.
 */
import { translate, translateLine } from '../../../i18n/translate.ts';
import { setDisabled, setHidden, setText, setTitle, showText } from '../../../parts/draw.ts';
import { buttonById, byId, inputById, make, makeButton } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import { createRows } from '../../../parts/rows.ts';
import { markUnsaved } from '../../../parts/saveBar.ts';
import { dualTimestamp, localTimestamps } from '../model/times.ts';
import { createMemberActions, createSignInActions } from './actions.ts';
import { type CardDeps, createCardCore } from './cardCore.ts';
import { startMemberBlocks } from './memberBlocks.ts';
import { buildModel, type CardModel, type Viewer } from './model.ts';
import { createTotpActions } from './totpActions.ts';
import { startTotpBlock } from './totpBlock.ts';

const element = (name: string) => byId(`webAccess${name}`);

/** Signing in from a browser. The account's screen tells the card who looks, and when to load. */
export function startWebAccessCard(commands: CardDeps['commands'], isBlocked: CardDeps['isBlocked']) {
  const username = input('Username');
  const password = input('Password');
  const repeat = input('PasswordRepeat');
  const view = input('ViewSwitch');
  const control = input('ControlSwitch');
  // The core keeps render for later and does not call it here. That matters because render reads
  // constants assigned further down, such as drawTotp, and would throw if it ran before this setup
  // is complete.
  const core = createCardCore({
    commands,
    isBlocked,
    render,
    onOverview({ credential }) {
      // Fills the field only while it is empty. Each action ends with another load, so a plain
      // assignment would wipe a name that is still being typed: with "anna" in the field and "ann"
      // in the overview, "anna" stays.
      username.value ||= credential.username ?? '';
    },
  });
  const signIn = createSignInActions(core);
  const totp = createTotpActions(core);
  const saveButton = button('Save', save);
  const disableButton = button('Disable', signIn.disable);
  const signOutButton = button('SignOutAll', signIn.signOutAll);
  // Setting checked from render fires no change event, so redrawing the switch cannot start this
  // action again.
  view.addEventListener('change', () => letGo(signIn.setView(view.checked)));
  control.addEventListener('change', () => letGo(signIn.setControl(control.checked)));
  const drawApprovals = startApprovals();
  const drawSessions = startSessions();
  const drawMembers = startMemberBlocks(createMemberActions(core));
  const drawTotp = startTotpBlock(core, totp);

  return {
    load: core.load,
    /** Null hides the card. */
    show(viewer: Viewer | null) {
      // The viewer has to be set before render, which asks the core for it. Hiding drops the
      // passwords but keeps the username and anything revealed, so a card that is shown again to
      // the same role picks up where it was.
      core.setViewer(viewer);
      if (!viewer) forgetPasswords();
      render();
    },
    tick: totp.endIfExpired,
    /** For another workspace. */
    reset() {
      // Emptying the core draws nothing by itself. The render inside close comes last, so it
      // paints the emptied state and not the old workspace.
      core.reset();
      username.value = '';
      close();
    },
    close,
  };

  function close(): void {
    forgetPasswords();
    // Besides hiding a secret or recovery codes, this moves the reveal sequence on, so a TOTP
    // answer still on its way finds that the card was closed and does not show its values.
    core.reveal(null);
    render();
  }

  function save(): Promise<void> {
    // The values are copied before the fields are wiped; the other way round, empty passwords
    // would be sent. The wipe does not wait for the outcome, so after a refusal both passwords
    // have to be typed again.
    const form = { username: username.value, password: password.value, repeat: repeat.value };
    forgetPasswords();
    return signIn.save(form, (saved) => {
      username.value = saved;
    });
  }

  function forgetPasswords(): void {
    password.value = repeat.value = '';
  }

  function render(): void {
    const viewer = core.viewer();
    // No viewer means no model, which hides the card. The current time goes in at each draw
    // because expired approvals and countdowns are worked out from it.
    const model = viewer && buildModel(core.state, viewer, Date.now());
    setHidden(element('Card'), !model);
    // This and the unsaved mark come before the early return, so that they also hear of a hidden
    // card; otherwise the mark could stay on for drafts nobody can see.
    drawTotp(model);
    markUnsaved('dual', model?.owner === true && model.members.some(({ dirty }) => dirty));
    if (!model) return;

    const { overview, viewers } = model;
    const isHeld = core.isHeld();
    const status = translate(model.statusKey, { username: overview?.credential.username ?? '' });
    const sessions = overview && translate('web.status.sessions', { count: overview.activeSessions });
    setText(element('Status'), sessions ? `${status} · ${sessions}` : status);
    setText(element('Error'), model.errorKey ? translate(model.errorKey) : '');
    setText(element('Notice'), model.notice ? translateLine(model.notice) : '');
    showText(element('RelayStatus'), viewers === null ? null : translate('web.relay.serving', { count: viewers }));
    for (const name of ['Intro', 'Switches']) setHidden(element(name), !model.owner);

    // The fields are locked only when the server lacks the feature, not while an action runs, so
    // typing is not interrupted.
    for (const field of [username, password, repeat]) setDisabled(field, model.unsupported);
    setText(saveButton, translate(model.enabled ? 'web.form.change' : 'web.form.set'));
    setHidden(disableButton, !model.enabled);
    setHidden(signOutButton, !model.canSignOutAll);
    // Without an overview the present settings are unknown, so nothing that would change them can
    // be pressed. This covers the time before the first load as well as an unsupported server.
    for (const one of [saveButton, disableButton, signOutButton, view]) setDisabled(one, isHeld || !overview);
    // Control depends on viewing: with viewing off this switch is locked, and the model also
    // reports it as off.
    setDisabled(control, isHeld || !model.viewEnabled);
    // Both switches follow the state and not the last click, so one whose change was declined or
    // failed goes back to the known value at the next draw.
    view.checked = model.viewEnabled;
    control.checked = model.controlEnabled;

    setHidden(element('ApprovalsBlock'), model.approvals.length === 0);
    setHidden(element('SessionsNone'), model.sessions.length > 0);
    drawApprovals(model.approvals);
    drawSessions(model.sessions);
    drawMembers(model, isHeld);
  }

  function startApprovals() {
    return createRows<CardModel['approvals'][number]>(element('Approvals'), {
      keyOf: ({ id }) => id,
      // The click handler keeps just the id, which is also the row's key. Whatever can change
      // while the row exists, such as the countdown, is set in draw.
      createRow({ id }) {
        const label = make('div', 'is-default');
        const note = make('div', 'tl-note');
        const review = makeButton('tl-btn');
        review.addEventListener('click', () => letGo(signIn.review(id)));
        return {
          element: make('div', 'tl-list-row', make('div', '', label, note), review),
          draw({ browserLabel, createdAt, countdown }) {
            const requested = translate('web.approvals.requested', { time: dualTimestamp(createdAt) });
            setText(label, browserLabel ?? translate('web.browser.unknown'));
            setText(note, `${requested} · ${translate('web.approvals.expiresIn', { time: countdown })}`);
            setTitle(note, localTimestamps(createdAt));
            setText(review, translate('web.approvals.review'));
            setDisabled(review, core.isBusy());
          },
        };
      },
    });
  }

  function startSessions() {
    return createRows<CardModel['sessions'][number]>(element('Sessions'), {
      keyOf: ({ id }) => id,
      createRow() {
        const label = make('div', 'is-default');
        const note = make('div', 'tl-note');
        return {
          element: make('div', 'tl-list-row', make('div', '', label, note)),
          draw({ browserLabel, createdAt, lastSeenAt, expiresAt }) {
            const times = {
              created: dualTimestamp(createdAt),
              lastSeen: dualTimestamp(lastSeenAt),
              expires: dualTimestamp(expiresAt),
            };
            setText(label, browserLabel ?? translate('web.browser.unknown'));
            setText(note, translate('web.sessions.meta', times));
            setTitle(note, localTimestamps(createdAt, lastSeenAt, expiresAt));
          },
        };
      },
    });
  }
}

function input(name: string): HTMLInputElement {
  return inputById(`webAccess${name}`);
}

function button(name: string, press: () => Promise<void>): HTMLButtonElement {
  const control = buttonById(`webAccess${name}`);
  // A click listener has nobody to await the promise, so it is passed to letGo.
  control.addEventListener('click', () => letGo(press()));
  return control;
}
