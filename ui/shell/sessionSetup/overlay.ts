/*
 * Keeps a dialog open while the session setup state is 'world-selection-required', with one row
 * per offered world and buttons to retry or cancel. Each status draw starts a read, which stores
 * the fetched state and then draws from it. Clicks on any of the buttons go through `perform`,
 * which runs one command at a time, records its outcome, refreshes the status and reads the state
 * again. `setup`, `pending` and `error` are shared by all of these steps, so whoever changes one
 * of them has to call `draw` for it to show.
 */
import type { SessionSetupState } from '../../../src/modules/session/sessionSetup.ts';
import type { TextKey } from '../../i18n/dictionaries.ts';
import { translate, translateLine } from '../../i18n/translate.ts';
import { setAttribute, setDisabled, setText, showText } from '../../parts/draw.ts';
import { buttonById, byId, make, makeButton } from '../../parts/elements.ts';
import { letGo } from '../../parts/letGo.ts';
import { createOverlay } from '../../parts/overlay.ts';
import { createRows, type Row } from '../../parts/rows.ts';
import type { Page } from '../page.ts';
import {
  describeChoice,
  describeDiscovery,
  describeWorldContext,
  formatWorldOptionAvatar,
  formatWorldOptionLabel,
  formatWorldOptionRole,
} from './model.ts';

type World = SessionSetupState['worlds'][number];
type Action = 'select' | 'retry' | 'cancel';

const ERROR_KEYS: Readonly<Record<Action, TextKey>> = {
  select: 'sessionSetup.errorGeneric',
  retry: 'sessionSetup.errorRetryFailed',
  cancel: 'sessionSetup.errorCancelFailed',
};

/** Asks the owner which game world to play, for as long as the back end waits for the answer. */
export function startSessionSetup({ commands, status, showError }: Page): void {
  const show = createOverlay(byId('sessionSetupOverlay'), byId('sessionSetupDialog'));
  const subtitle = byId('sessionSetupSubtitle');
  const noWorlds = byId('sessionSetupNoWorlds');
  const worldContext = byId('sessionSetupWorldContext');
  const diagnosis = byId('sessionSetupDiagnosis');
  const errorLine = byId('sessionSetupError');
  const retry = buttonById('sessionSetupRetry');
  const cancel = buttonById('sessionSetupCancel');
  const drawWorlds = createRows<World>(byId('sessionSetupWorldList'), {
    keyOf: ({ wuid }) => wuid,
    createRow: createWorldRow,
  });
  let setup: SessionSetupState | null = null;
  let pending: Action | null = null;
  // Holds a key and not the finished text, so that each draw translates it into the language then
  // in use.
  let error: TextKey | null = null;

  status.onDraw('session setup', () => letGo(read()));
  retry.addEventListener('click', () => letGo(perform('retry', commands.retrySessionEstablishment)));
  cancel.addEventListener('click', () => letGo(perform('cancel', commands.cancelSessionEstablishment)));

  async function read(): Promise<void> {
    // If the command rejects, `setup` keeps its last value and nothing is drawn; `perform` relies
    // on that rejection to report a failed refresh.
    setup = await commands.getSessionSetupState();
    draw();
  }

  function draw(): void {
    const isNeeded = setup?.state === 'world-selection-required';
    show(isNeeded);
    if (!setup || !isNeeded) {
      // Forgets the message once no choice is needed, so that a later question doesn't open with
      // an old error. This is also why `perform` looks the key up again in `ERROR_KEYS` for the
      // message on the page.
      error = null;
      return;
    }
    // The rows take their disabled state from `pending` in their own draw, so they have to be
    // drawn again even when the list of worlds is the same.
    drawWorlds(setup.worlds);
    const advice = describeChoice(setup);
    showText(subtitle, advice && translate(advice));
    showText(noWorlds, setup.worlds.length > 0 ? null : translate('sessionSetup.discoveryFoundNoWorlds'));
    const context = describeWorldContext(setup.worldContext);
    showText(worldContext, context && translateLine(context));
    setText(diagnosis, translateLine(describeDiscovery(setup.diagnosis)));
    setText(errorLine, error ? translate(error) : '');
    // Only the button whose command runs changes its label. With 'select' pending both keep their
    // usual words, yet both are disabled below.
    setText(retry, translate(pending === 'retry' ? 'sessionSetup.retryingLabel' : 'sessionSetup.retryButton'));
    setText(cancel, translate(pending === 'cancel' ? 'sessionSetup.cancellingLabel' : 'sessionSetup.cancelButton'));
    setDisabled(retry, pending !== null);
    setDisabled(cancel, pending !== null);
  }

  function createWorldRow({ wuid }: World): Row<World> {
    const name = make('b');
    const player = make('span');
    const button = makeButton('tl-btn tl-btn--sm');
    // The listener keeps the `wuid` the row was created with. That holds because rows are keyed by
    // `wuid`: a redraw may bring new labels but not another world.
    button.addEventListener('click', () => letGo(perform('select', () => play(wuid))));

    return {
      element: make('li', 'tl-list-row', make('span', '', name, player), button),
      draw(world) {
        const label = formatWorldOptionLabel(world);
        const role = formatWorldOptionRole(world);
        setText(name, label);
        // The empty first entry makes `join` begin with the separator, which sets this text off
        // from the name before it: ' | Avatar: Ann | Role: x', or ' | Avatar: Ann' without a role.
        setText(
          player,
          [
            '',
            `${translate('sessionSetup.avatarLabel')}: ${formatWorldOptionAvatar(world)}`,
            ...(role ? [`${translate('sessionSetup.roleLabel')}: ${role}`] : []),
          ].join(' | '),
        );
        setText(button, translate('sessionSetup.selectButton'));
        // The visible word is the same in each row, so the spoken label adds which world it
        // belongs to.
        setAttribute(button, 'aria-label', `${translate('sessionSetup.selectButton')}: ${label}`);
        setDisabled(button, pending !== null);
      },
    };
  }

  async function play(wuid: string): Promise<void> {
    const answer = await commands.selectGameWorld(wuid);
    // A refusal arrives as a normal answer. Throwing turns it into a rejection, the only sign of
    // failure that `perform` looks at, and keeps the session from continuing without an accepted
    // world.
    if (!answer.success) throw new Error(answer.reason);
    await commands.continueSessionEstablishment();
  }

  /** One at a time. Whatever comes of it, both ways out can be used again. */
  async function perform(action: Action, run: () => Promise<unknown>): Promise<void> {
    if (pending) return;
    pending = action;
    error = null;
    // Draws before the command starts, so that the buttons are locked and the last error is gone
    // while it runs.
    draw();
    // Both outcomes become a boolean, so a rejection can't skip the lines that unlock the buttons.
    // The reason itself is dropped; the owner sees the text that belongs to the action.
    const hasWorked = await run().then(
      () => true,
      () => false,
    );
    pending = null;
    error = hasWorked ? null : ERROR_KEYS[action];
    // Unlocks the buttons and shows the result at once, without waiting for the two reads that
    // follow.
    draw();
    await status.refresh();
    await read().catch(() => {
      error ??= 'sessionSetup.errorRefreshFailed';
      draw();
    });
    // The back end no longer asks, yet the start has failed: that has to be seen on the page itself.
    if (!hasWorked && setup?.state === 'idle') showError(translate(ERROR_KEYS[action]));
  }
}
