/*
 * Checks how a shared workspace passes changes on to its forms and when it locks editing. `open`
 * puts a workspace on top of commands that answer with one fixed state, and hands back `tell` to
 * play a change made by a device. The forms write down what happens to them, so the first test
 * compares the order of steps as well as the steps. The second test looks only at the two
 * read-only answers after a load.
 */
import { expect, test } from 'vitest';
import type { WorkspaceChange, WorkspaceSharedState } from '../../src/application/workspace/sharedState.ts';
import { createCommandObject } from '../../src/control/commandObject.ts';
import { sharedAccountCommands } from '../preview/sharedAccount.ts';
import { createSharedWorkspace } from './sharedWorkspace.ts';

const { getWorkspaceSharedState } = createCommandObject(sharedAccountCommands('owner'));

function open(state: WorkspaceSharedState) {
  let tell: (change: WorkspaceChange) => void = () => {};
  const commands = createCommandObject({
    getWorkspaceSharedState: () => state,
    onWorkspaceStateChanged(listener) {
      tell = listener;
      return () => {};
    },
  });
  const workspace = createSharedWorkspace(commands, { refresh: async () => {} });
  // Has to run before `tell` is returned: it subscribes, which swaps the empty function for the
  // real listener. Returned earlier, `tell` would reach nobody.
  workspace.start();
  return { workspace, tell };
}

test.each<{ what: string; change: (state: WorkspaceSharedState) => WorkspaceChange; steps: string[] }>([
  {
    what: 'settings of another device',
    // The edited form is registered third but comes first, because edited forms are told before
    // the others reload. 'broken' rejects and the forms after it still load.
    change: ({ settings }) => ({ kind: 'settings-applied', revision: 15, settings }),
    steps: ['typed in: told', 'broken: loads', 'plain: loads', 'switches: loads'],
  },
  {
    what: 'module switches of another device',
    // Only forms with `followsSwitches` take part, so even the edited one hears nothing.
    change: ({ operational }) => ({ kind: 'operational', operational }),
    steps: ['switches: loads'],
  },
  {
    what: 'settings of this device',
    // Forms are still rendered for this kind, but neither told nor reloaded, so no step is
    // recorded.
    change: ({ settings }) => ({ kind: 'settings-published', revision: 15, settings }),
    steps: [],
  },
])('forms follow $what, but never over what the owner types', async ({ change, steps }) => {
  const state = await getWorkspaceSharedState();
  const { workspace, tell } = open(state);
  const seen: string[] = [];
  const register = (name: string, facts: { isDirty?: true; followsSwitches?: true; fails?: true }) =>
    workspace.register({
      followsSwitches: facts.followsSwitches ?? false,
      isDirty: () => facts.isDirty ?? false,
      noteChangedElsewhere: () => void seen.push(`${name}: told`),
      async reload() {
        seen.push(`${name}: loads`);
        if (facts.fails) throw new Error('no answer');
      },
      render() {},
    });
  register('broken', { fails: true });
  register('plain', {});
  register('typed in', { isDirty: true });
  register('switches', { followsSwitches: true });

  // Listeners are called last, after the reloads and the status refresh, so once this resolves the
  // list of steps is complete.
  const isFollowed = new Promise<void>((resolve) => {
    workspace.onChange(resolve);
  });
  tell(change(state));
  await isFollowed;
  expect(seen).toEqual(steps);
});

test.each([
  [true, false],
  [null, false],
  [false, true],
])('a member whose right to edit is %s reads only: %s', async (mayEdit, isReadOnly) => {
  const { operational, settings } = await getWorkspaceSharedState();
  // Both parts get the same right, so one case covers both getters. The `false` case also needs
  // the sample state to have its control and its settings active, since a lock takes both
  // conditions.
  const { workspace } = open({ operational: { ...operational, mayEdit }, settings: { ...settings, mayEdit } });
  await workspace.load();
  expect([workspace.areSettingsReadOnly(), workspace.isControlReadOnly()]).toEqual([isReadOnly, isReadOnly]);
});
