/*
 * Shows the state of the app's update in a row with at most one button: check, download or
 * install. States arrive from the first read, from pushed messages and from the answers to the
 * row's own commands; all pass through `applyUpdateStatusProjection`, which keeps the latest
 * readable one and draws it. A click runs the operation that the descriptor of the current state
 * names. Status draws repaint the row and fetch the state again when it no longer fits the bot.
 */
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { translate } from '../../i18n/translate.ts';
import { setAttribute, setDisabled, setHidden, setText, showText } from '../../parts/draw.ts';
import { buttonById, byId } from '../../parts/elements.ts';
import { fieldsOf } from '../../parts/fields.ts';
import { letGo } from '../../parts/letGo.ts';
import type { Page } from '../page.ts';
import {
  getUpdateInstallConfirmation,
  getUpdateStatusDescriptor,
  readUpdateStatus,
  UPDATE_STATUS_ACTION_KEYS,
  type UpdateStatus,
} from './updateStatus.ts';

/** Offers the app's own updates, one step at a time. */
export function startUpdateRow({ status, commands, confirm }: Page): void {
  const { getUpdateStatus, checkForUpdates, downloadUpdate, installUpdate, onUpdateStatus } = commands;
  // The keys have to match the action names of the descriptor, since a click picks its command by
  // that name.
  const operations = { check: checkForUpdates, download: downloadUpdate, install: installUpdate };
  const row = byId('updateStatusRow');
  const text = byId('updateStatusText');
  const hint = byId('updateStatusHint');
  const button = buttonById('updateActionButton');
  let update: UpdateStatus | null = null;
  let isPending = false;

  status.onDraw('update row', (snapshot) => {
    renderUpdateStatus();
    // Not while a command runs, because its own answer brings a newer state.
    if (isOutdated(update, snapshot) && !isPending) loadUpdateStatus();
  });
  button.addEventListener('click', () => letGo(handleUpdateActionClick()));
  // Subscribes before the first read, so that a change during that read is heard too.
  onUpdateStatus(applyUpdateStatusProjection);
  loadUpdateStatus();

  function loadUpdateStatus(): void {
    letGo(getUpdateStatus().then(applyUpdateStatusProjection));
  }

  function applyUpdateStatusProjection(answer: unknown): void {
    // An answer that can't be read leaves the last known state in place, so the row doesn't vanish
    // over it.
    update = readUpdateStatus(answer) ?? update;
    renderUpdateStatus();
  }

  function renderUpdateStatus(): void {
    const shown = getUpdateStatusDescriptor(update);
    setHidden(row, !shown);
    if (!shown) return;
    setAttribute(row, 'data-tone', shown.tone);
    setText(text, translate(shown.text, shown.values));
    showText(hint, shown.hint ? translate(shown.hint) : null);
    showText(button, shown.action ? translate(UPDATE_STATUS_ACTION_KEYS[shown.action.name]) : null);
    setDisabled(button, isPending || !shown.action?.isEnabled);
  }

  async function handleUpdateActionClick(): Promise<void> {
    // Worked out again from the current state, so the click follows the same rules as the drawn
    // button.
    const action = getUpdateStatusDescriptor(update)?.action;
    if (isPending || !update || !action?.isEnabled) return;
    // The lock is set only after a yes, so a declined question leaves nothing to undo.
    if (action.name === 'install' && !(await confirm(getUpdateInstallConfirmation(update)))) return;
    isPending = true;
    renderUpdateStatus();
    // A failed call becomes null. Its `status` then can't be read, so the old state stays and the
    // row offers its button again.
    const answer = await operations[action.name]().catch(() => null);
    // Comes before the answer is applied, because applying draws the row and would leave the
    // button disabled.
    isPending = false;
    applyUpdateStatusProjection(fieldsOf(answer).status);
  }
}

/** Whether it still holds back an install for a bot that has stopped, or allows one beside a bot that plays. */
function isOutdated(update: UpdateStatus | null, snapshot: StatusSnapshot | null): boolean {
  if (update?.phase !== 'ready' || !snapshot) return false;
  // True when both sides are equal: blocked (true) though the bot is 'stopped' (true), or free
  // (false) though it is 'running' (false). A null equals neither, so a service that doesn't say
  // causes no extra reads.
  return update.isBlockedByBot === ['stopped', 'error', 'auth-failed'].includes(snapshot.bot.state);
}
