/*
 * Two editable lists of the attack protection form: target coordinates per village and Telegram
 * chat ids. Both are built on createDraft, which holds the entries outside the page; the form
 * model decides whether typed text makes an entry. An edit changes the draft first and then calls
 * `onEdit`; drawing is a separate step that the caller starts with `draw`. Text that is complete
 * but not yet added counts as part of the list when it is read with `get`.
 */
import { translate } from '../../i18n/translate.ts';
import { createChips } from '../../parts/chips.ts';
import { setAttribute, setDisabled, setHidden, setText } from '../../parts/draw.ts';
import { buttonById, byId, inputById, make, makeButton } from '../../parts/elements.ts';
import { onPress } from '../../parts/press.ts';
import { createRows } from '../../parts/rows.ts';
import {
  type Addition,
  addTargetVillageEntry,
  addTelegramChatId,
  type TargetEntry,
  type Village,
  villageIdOf,
} from './formModel.ts';
import { formatCoordinatePair } from './statusModel.ts';

/** Hears of an edit, with the text of its refusal or none. */
type OnEdit = (error: string) => void;

/** Where each village's troops go. */
export function createTargetList(onEdit: OnEdit) {
  const villageInput = inputById('attackProtectionTargetVillageIdInput');
  const xInput = inputById('attackProtectionTargetXInput');
  const yInput = inputById('attackProtectionTargetYInput');
  const add = buttonById('attackProtectionTargetAdd');
  // withTyped is a hoisted function that reads `ownVillages`, declared below. That works because
  // createDraft only keeps the function and does not call it while it is being set up.
  const draft = createDraft<TargetEntry>([villageInput, xInput, yInput], withTyped, onEdit);
  let ownVillages: readonly Village[] = [];
  const drawSuggestions = createRows<Village>(byId('attackProtectionVillages'), {
    keyOf: ({ id }) => id,
    createRow({ id }) {
      // The option's value is the id and its text the name, so picking a suggestion puts the id
      // into the field.
      const element = new Option('', id);
      return { element, draw: ({ name }) => setText(element, name) };
    },
  });
  const drawRows = createRows<TargetEntry & { name: string; isLocked: boolean }>(byId('attackProtectionTargetsList'), {
    // The village id can serve as the row key because the form model refuses a second target for
    // the same village.
    keyOf: ({ villageId }) => villageId,
    createRow({ villageId }) {
      const name = make('span', 'tl-note');
      const coords = make('td');
      const remove = makeButton('tl-btn');
      onPress(remove, () => {
        draft.remove((entry) => entry.villageId === villageId);
        // The pressed button belongs to the entry just removed, so the focus moves to a field that
        // stays.
        villageInput.focus();
      });
      return {
        element: make('tr', '', make('td', '', `${villageId} `, name), coords, make('td', '', remove)),
        draw(entry) {
          setText(name, entry.name);
          setText(coords, formatCoordinatePair(entry));
          setText(remove, translate('attackProtection.settings.remove'));
          setAttribute(remove, 'aria-label', translate('attackProtection.settings.removeTarget', { villageId }));
          setDisabled(remove, entry.isLocked);
        },
      };
    },
  });
  // The draft's methods use closures and no `this`, so they can be passed on as they are; `add`
  // ignores the event.
  add.addEventListener('click', draft.add);
  for (const input of [villageInput, xInput, yInput]) {
    // Enter goes through the button rather than calling `add` directly: a disabled button ignores
    // click(), so Enter does nothing either while the button is disabled.
    input.addEventListener('keydown', ({ key }) => key === 'Enter' && add.click());
  }

  return {
    ...draft,
    input: villageInput,
    controls: [villageInput, xInput, yInput, add],
    draw(villages: readonly Village[], isLocked: boolean): void {
      // A target may belong to a village that is not in the list; it is then shown with its id
      // alone.
      const nameOf = (villageId: string) => villages.find(({ id }) => id === villageId)?.name ?? '';
      // Kept for withTyped. Until the first draw the list is empty, and a typed name cannot be
      // resolved.
      ownVillages = villages;
      drawSuggestions(villages);
      drawRows(draft.added().map((entry) => ({ ...entry, name: nameOf(entry.villageId), isLocked })));
      setHidden(byId('attackProtectionTargetsTable'), draft.added().length === 0);
      setHidden(byId('attackProtectionTargetsEmpty'), draft.added().length > 0);
    },
  };

  // Null means that the text names no single village. An empty field is not null and passes on to
  // addTargetVillageEntry, which has its own message for it.
  function withTyped(list: readonly TargetEntry[]): Addition<TargetEntry> {
    const villageId = villageIdOf(villageInput.value, ownVillages);
    if (villageId !== null) return addTargetVillageEntry(list, villageId, xInput.value, yInput.value);
    const name = villageInput.value.trim();
    return { list, error: translate('attackProtection.errors.targetVillageUnclear', { name }) };
  }
}

/** Who hears of attacks. */
export function createChatIdList(onEdit: OnEdit) {
  const input = inputById('attackProtectionTelegramChatIdInput');
  const add = buttonById('attackProtectionTelegramChatIdAdd');
  const draft = createDraft<string>([input], (list) => addTelegramChatId(list, input.value), onEdit);
  const drawChips = createChips({
    list: byId('attackProtectionTelegramChatIdList'),
    empty: byId('attackProtectionTelegramChatIdEmpty'),
    input,
    add,
    describeRemoval: (chatId) => translate('attackProtection.notifications.chatIdRemove', { chatId }),
    remove: (chatId) => draft.remove((other) => other === chatId),
  });
  add.addEventListener('click', draft.add);

  return { ...draft, input, controls: [input, add], draw: (isLocked: boolean) => drawChips(draft.added(), isLocked) };
}

/**
 * Holds the entries of one list along with the fields that feed it. `withTyped` must return the
 * list it was given whenever it reports an error, since `add` and `get` take over its list without
 * looking at the error.
 */
function createDraft<Entry>(
  inputs: readonly HTMLInputElement[],
  withTyped: (list: readonly Entry[]) => Addition<Entry>,
  onEdit: OnEdit,
) {
  let entries: readonly Entry[] = [];
  const clearInputs = () => {
    // Setting a value from code fires no input event, so clearing does not count as an edit.
    for (const input of inputs) input.value = '';
  };

  return {
    added: () => entries,
    /** With the one that stands complete in the fields: who saves without adding it first means it too. */
    get: () => withTyped(entries).list,
    set(list: readonly Entry[]): void {
      // Must be checked against the old entries. With 7 in the list and 8 typed, `get` yields 7
      // and 8; once those come back here, 8 would be refused as a duplicate and stay in the field.
      // Text that is incomplete or wrong is kept, so a refresh does not wipe what is being typed.
      if (!withTyped(entries).error) clearInputs();
      entries = list;
    },
    add(): void {
      const { list, error } = withTyped(entries);
      entries = list;
      if (!error) clearInputs();
      // Called last, so a listener that reads the draft finds the new list and empty fields. The
      // empty string also clears an earlier refusal.
      onEdit(error ?? '');
    },
    remove(isMeant: (entry: Entry) => boolean): void {
      entries = entries.filter((entry) => !isMeant(entry));
      onEdit('');
    },
  };
}
