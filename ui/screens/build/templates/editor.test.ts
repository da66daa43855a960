/*
 * Runs the editor without a page, against the real template commands over a library held in
 * memory. One mutable object plays the outside world: tests set its templates, the answer to every
 * question and a hook that runs during a save, and read from it the state that was drawn last.
 * Many cases start a command without awaiting it, edit the draft, and then check that the late
 * answer left the edit alone.
 */
import { expect, test } from 'vitest';
import { createBuildTemplateCommands } from '../../../../src/control/build/templateCommands.ts';
import { type CommandTargets, createCommandObject } from '../../../../src/control/commandObject.ts';
import { NO_SHARED_SETTINGS } from '../../../../src/control/settings/unshared.fixture.ts';
import type { TemplateList } from '../../../../src/modules/economy/templates/libraryOperations.ts';
import { storagePersistencePolicy } from '../../../../src/modules/storage/persistencePolicy.ts';
import { translateLine } from '../../../i18n/translate.ts';
import { createTemplateEditor } from './editor.ts';
import { CLOSED_EDITOR, getEditorButtonState, type Message } from './editorState.ts';
import { templateOf } from './templates.fixture.ts';

/**
 * Passes null through, so a test can tell no message from an empty text.
 */
const textOf = (message: Message | null) => message && translateLine(message);

/** Template "a" of two is selected; the commands are the real ones over a library in memory. */
async function openEditor(targets: CommandTargets = {}) {
  const templates: TemplateList = [templateOf('a'), templateOf('b')];
  // The flags are read at the moment of each load, save or question, so a test can flip them
  // between two steps.
  const at = { templates, isBroken: false, confirms: true, state: CLOSED_EDITOR, whileSaving: () => {} };
  const real = createBuildTemplateCommands({
    shared: NO_SHARED_SETTINGS,
    persistencePolicy: { ...storagePersistencePolicy, isPersistenceBlocked: () => false },
    library: {
      // Throwing here stands for a library that can't be read; the editor then has to show none.
      loadBuildTemplates() {
        if (at.isBroken) throw new Error('broken');
        return { schemaVersion: 1, templates: at.templates };
      },
      saveBuildTemplates(next) {
        at.templates = next;
        at.whileSaving();
        return true;
      },
    },
  });
  // The targets of a test come last and replace the real command of the same name.
  const editor = createTemplateEditor({
    commands: createCommandObject({
      getBuildTemplateCatalog: real.getBuildTemplateBuildingCatalogCommand,
      getBuildTemplates: real.getBuildTemplatesCommand,
      duplicateBuildTemplate: real.duplicateBuildTemplateCommand,
      deleteBuildTemplate: real.deleteBuildTemplateCommand,
      saveBuildTemplate: real.saveBuildTemplateCommand,
      restoreDefaultBuildTemplate: real.restoreDefaultBuildTemplateCommand,
      reorderBuildTemplateSteps: real.reorderBuildTemplateStepsCommand,
      ...targets,
    }),
    confirm: async () => at.confirms,
    // Drawing just keeps the newest state, so assertions see what the page would have been given.
    draw: (state) => Object.assign(at, { state }),
    onClosed: async () => {},
    handOver: async () => {},
  });
  await editor.open();
  await editor.select('a');
  const rename = (name: string) => editor.updateDraft(() => ({ name }));
  return {
    editor,
    at,
    rename,
    // Draft and names are functions because state and library are replaced, not altered; a value
    // taken here would go stale.
    draft: () => at.state.selection?.draft,
    names: () => at.templates.map(({ name }) => name),
  };
}

test('nothing is discarded or deleted without a yes', async () => {
  const { editor, at, rename, draft, names } = await openEditor();
  rename('typed');
  at.confirms = false;
  await editor.select('b');
  // The actions are called detached from the editor, as the buttons do it, so none may rely on
  // "this".
  for (const action of [editor.create, editor.duplicate, editor.importTemplate, editor.restoreDefault]) await action();
  for (const action of [editor.remove, editor.close]) await action();
  // After seven refusals the typed name, the open editor and both templates are still there, and
  // no message was left.
  expect([at.state.isOpen, draft()?.name, at.state.libraryMessage, names()]).toEqual([true, 'typed', null, ['a', 'b']]);

  at.confirms = true;
  await editor.remove();
  // With the yes, 'a' goes and its neighbour 'b' is selected in its place.
  expect([draft()?.name, names()]).toEqual(['b', ['b']]);
  await editor.duplicate();
  await editor.restoreDefault();
  await editor.restoreDefault();
  // The second default can't take the name of the first, so it gets a suffix.
  expect(names()).toEqual(['b', 'b (copy)', 'New village', 'New village (default)']);
  expect(textOf(at.state.libraryMessage)).toBe('Default template added: New village (default)');
});

test('a reload brings what changed elsewhere, but not into what the owner has typed', async () => {
  const { editor, at, rename, draft } = await openEditor();
  const reloadedWith = async (...templates: TemplateList) => {
    at.templates = templates;
    await editor.reload();
    return draft()?.name;
  };
  // Nothing was typed yet, so the draft follows the stored record.
  expect(await reloadedWith(templateOf('a', { name: 'theirs' }))).toBe('theirs');
  rename('mine');
  // Now the draft differs from its record, so the reload keeps it.
  expect(await reloadedWith(templateOf('a', { name: 'theirs again' }))).toBe('mine');
  // Template 'a' is gone from the library, and the selection goes with it, typed name included.
  expect(await reloadedWith(templateOf('b'))).toBeUndefined();

  at.isBroken = true;
  await editor.reload();
  // True means disabled: with neither library nor selection no button may be usable.
  expect(Object.values(getEditorButtonState(at.state))).not.toContain(false);
});

test('what was saved elsewhere since the draft began is replaced only after a yes', async () => {
  const { editor, at, rename, draft, names } = await openEditor();
  rename('mine');
  at.templates = [templateOf('a', { name: 'theirs' }), templateOf('b')];
  at.confirms = false;
  await editor.save();
  // A refused replacement must also end the saving state, or the next save would return at once.
  expect([names(), draft()?.name, at.state.isSaving]).toEqual([['theirs', 'b'], 'mine', false]);

  at.confirms = true;
  await editor.save();
  expect(names()).toEqual(['mine', 'b']);
  // Any question would now be answered with no. That the save still succeeds shows that none was
  // asked: the draft's base is the record saved just before.
  at.confirms = false;
  rename('mine again');
  await editor.save();
  expect(names()).toEqual(['mine again', 'b']);
});

test('an answer never undoes what was edited while it was out', async () => {
  const { editor, at, rename, draft, names } = await openEditor();
  rename('saved');
  const saving = editor.save();
  rename('typed later');
  await saving;
  // The save sends the draft as it was at the press; the later name stays and counts as unsaved.
  expect([names(), draft()?.name, editor.isDirty()]).toEqual([['saved', 'b'], 'typed later', true]);

  editor.addBuilding();
  // Both moves go out with the same steps, and the deletion makes both answers outdated. Each is
  // asked for again, and the added building ends up above the resource step.
  const moves = [editor.reorder('up'), editor.reorder('up')];
  editor.deleteStep('cranny');
  await Promise.all(moves);
  expect(draft()?.steps.map(({ type }) => type)).toEqual(['building', 'resource-group']);
  expect(draft()?.steps.map(({ id }) => id)).not.toContain('cranny');

  // The microtask runs after the library was written but before the test gets its answer, so the
  // typing falls into the wait.
  at.whileSaving = () => queueMicrotask(() => rename('typed last'));
  await editor.duplicate();
  at.whileSaving = () => {};
  // The copy is made from the stored 'saved', not from the unsaved name in the draft.
  expect([names(), draft()?.name]).toEqual([['saved', 'b', 'saved (copy)'], 'typed last']);
  const removing = editor.remove();
  rename('in vain');
  await removing;
  // Edits to a template that is being deleted are lost with it, and 'b' is selected.
  expect([names(), draft()?.name]).toEqual([['b', 'saved (copy)'], 'b']);
});

// One case is a refusal by the real command for a blank name, the other a call that rejects. Both
// must end in a message, with Save enabled.
test.each([
  { targets: {}, told: 'Save failed: blocked' },
  { targets: { saveBuildTemplate: () => Promise.reject(new Error('gone')) }, told: 'Save failed: unknown-error' },
])('"$told" keeps the draft, which can be saved again', async ({ targets, told }) => {
  const { editor, at, rename, draft } = await openEditor(targets);
  rename(' ');
  await editor.save();
  expect([textOf(at.state.saveMessage), draft()?.name, getEditorButtonState(at.state).Save]).toEqual([
    told,
    ' ',
    false,
  ]);
});

test('a file dialog that is closed says nothing', async () => {
  // Cancelling arrives as a failure with its own code, which must not be shown as an error.
  const cancel = () => ({ success: false, code: 'build-template-transfer-cancelled' }) as const;
  const { editor, at } = await openEditor({ importBuildTemplate: cancel, exportBuildTemplate: cancel });
  for (const transfer of [editor.importTemplate, editor.exportTemplate]) {
    await transfer();
    expect(at.state).toMatchObject({ libraryMessage: null, isTransferBusy: false });
  }
});
