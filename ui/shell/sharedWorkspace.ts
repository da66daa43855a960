import type { WorkspaceChange, WorkspaceSharedState } from '../../src/application/workspace/sharedState.ts';
import type { CommandObject } from '../../src/control/commandObjectTypes.ts';
import { unlessRefused } from '../parts/fields.ts';
import { letGo } from '../parts/letGo.ts';
import type { StatusFeed } from './statusFeed.ts';

/** A settings form that shows what the workspace shares. */
type SharedForm = {
  /** Whether it follows the workspace's module switches too. */
  followsSwitches?: boolean;
  isDirty(): boolean;
  reload(): Promise<void>;
  /** Keeps what the owner is typing and says that there is something newer. */
  noteChangedElsewhere(): void;
  render(): void;
};

export type SharedWorkspace = {
  isControlReadOnly(): boolean;
  areSettingsReadOnly(): boolean;
  /** Null before the first answer, and after a read that failed. */
  getState(): WorkspaceSharedState | null;
  register(form: SharedForm): void;
  /** Hears of a change when forms and status have followed it. */
  onChange(listener: () => void): void;
  load(): Promise<void>;
  /** Follows the changes that other devices make. */
  start(): void;
};

export function createSharedWorkspace(
  { getWorkspaceSharedState, onWorkspaceStateChanged }: WorkspaceCommands,
  status: Pick<StatusFeed, 'refresh'>,
): SharedWorkspace {
  const forms: SharedForm[] = [];
  const listeners: (() => void)[] = [];
  let state: WorkspaceSharedState | null = null;

  async function load(): Promise<void> {
    state = await getWorkspaceSharedState().then(unlessRefused, () => null);
  }

  async function follow({ kind }: WorkspaceChange): Promise<void> {
    await load();
    if (kind === 'settings-applied') await takeOver(forms);
    if (kind === 'operational') await takeOver(forms.filter(({ followsSwitches }) => followsSwitches));
    for (const form of forms) form.render();
    await status.refresh();
    for (const listener of listeners) listener();
  }

  return {
    isControlReadOnly: () => isWorkspaceControlReadOnly(state),
    areSettingsReadOnly: () => isSharedSettingsReadOnly(state),
    getState: () => state,
    register: (form) => void forms.push(form),
    onChange: (listener) => void listeners.push(listener),
    load,
    start() {
      onWorkspaceStateChanged((change) => letGo(follow(change)));
      letGo(load());
    },
  };
}

/** Only a clear no locks: what is not known yet doesn't. */
function isWorkspaceControlReadOnly(state: WorkspaceSharedState | null): boolean {
  return state?.operational.controlActive === true && state.operational.mayEdit === false;
}

function isSharedSettingsReadOnly(state: WorkspaceSharedState | null): boolean {
  return state?.settings.active === true && state.settings.mayEdit === false;
}

async function takeOver(forms: readonly SharedForm[]): Promise<void> {
  const edited = forms.filter((form) => form.isDirty());
  for (const form of edited) form.noteChangedElsewhere();
  await Promise.allSettled(forms.filter((form) => !edited.includes(form)).map((form) => form.reload()));
}

type WorkspaceCommands = Pick<CommandObject, 'getWorkspaceSharedState' | 'onWorkspaceStateChanged'>;
