import type { LongBreakSettings } from '../../../src/config/longBreak.ts';
import type { SettingsAnswer } from '../../../src/control/settings/settingsAnswer.ts';
import { translate } from '../../i18n/translate.ts';
import { type Control, setAttribute, setHidden, showText } from '../../parts/draw.ts';
import { byId, inputById, make, selectById } from '../../parts/elements.ts';
import { typedNumber } from '../../parts/fields.ts';
import { createSettingsForm, type SettingsForm } from '../../parts/settingsForm.ts';
import type { Page } from '../../shell/page.ts';
import {
  describeLongBreakFieldErrors,
  describeLongBreakModuleRow,
  LONG_BREAK_ERROR_TEXTS,
  LONG_BREAK_VIEW_MODULES,
} from './model.ts';

/** Controls by the names of the settings that they hold. */
type Fields = Readonly<Record<string, Control>>;

const INVALID_DEFAULTS_USED = 'shared-long-break-invalid-defaults-used';

export function startLongBreakSettingsCard(page: Page): SettingsForm {
  const { commands, loaded } = page;
  const enabled = inputById('longBreakEnabled');
  const shared = windowFields('longBreak');
  const rows = LONG_BREAK_VIEW_MODULES.map((module) => {
    const mode = selectById(`longBreakMode-${module}`);
    const earlyReturn = inputById(`longBreakEarlyReturn-${module}`);
    const fields: Fields = { mode, earlyReturnMinutes: earlyReturn, ...windowFields('longBreakOwn', `-${module}`) };
    const earlyReturnRow = byId(`longBreakEarlyReturnRow-${module}`);
    return { module, mode, earlyReturn, fields, earlyReturnRow, ownRow: byId(`longBreakOwnRow-${module}`) };
  });
  /** By the path that the back end names them with. */
  const controls = new Map<string, Control>([
    ['enabled', enabled],
    ...Object.entries(shared),
    ...rows.flatMap(({ module, fields }) =>
      Object.entries(fields).map(([name, control]) => [`modules.${module}.${name}`, control] as const),
    ),
  ]);
  const notice = byId('longBreakIncomingNotice');
  const errorList = byId('longBreakSettingsFieldErrors');
  /** Whether the workspace sent settings that nobody could use. */
  let hadInvalidSettings = false;

  return createSettingsForm<LongBreakSettings>(page, {
    prefix: 'longBreakSettings',
    controls: [...controls.values()],
    async get() {
      const answer = await commands.getLongBreakSettings();
      if (answer.success) hadInvalidSettings = answer.incomingNotice?.kind === INVALID_DEFAULTS_USED;
      return answer;
    },
    set: (patch, options) => settled(commands.setLongBreakSettings(patch, options)),
    reset: () => settled(commands.resetLongBreakSettings()),
    lists: ['modules'],
    read: () => ({
      enabled: enabled.checked,
      ...read(shared),
      modules: Object.fromEntries(rows.map(({ module, fields }) => [module, read(fields)])),
    }),
    write(settings) {
      enabled.checked = settings.enabled;
      write(shared, settings);
      for (const { module, fields } of rows) write(fields, settings.modules[module]);
    },
    faults: LONG_BREAK_ERROR_TEXTS.errors,
    texts: {
      saved: 'breaks.saveSuccess',
      reset: 'breaks.resetSuccess',
      otherError: LONG_BREAK_ERROR_TEXTS.otherError,
    },
    faultyControls: (refusal) =>
      describeLongBreakFieldErrors(refusal).flatMap(({ field }) => controls.get(field) ?? []),
    explain(refusal) {
      const errors = refusal ? describeLongBreakFieldErrors(refusal) : [];
      const lines = new Set(errors.map(({ scope, key }) => `${translate(scope)}: ${translate(key)}`));
      errorList.replaceChildren(...[...lines].map((line) => make('li', '', line)));
    },
    draw() {
      for (const { mode, earlyReturn, earlyReturnRow, ownRow } of rows) {
        const row = describeLongBreakModuleRow(mode.value, typedNumber(shared.durationMaxMinutes.value));
        setHidden(earlyReturnRow, !row.showEarlyReturn);
        setHidden(ownRow, !row.showOwnWindow);
        if (row.earlyReturnMax !== null) setAttribute(earlyReturn, 'max', String(row.earlyReturnMax));
      }
      showText(notice, hadInvalidSettings ? translate('breaks.notice.sharedInvalid') : null);
    },
    onSettings(settings) {
      loaded.longBreakSettings = settings;
    },
  });

  async function settled<T extends object>(answering: Promise<SettingsAnswer<T>>): Promise<SettingsAnswer<T>> {
    const answer = await answering;
    if (answer.success) hadInvalidSettings = false;
    return answer;
  }
}

function windowFields(prefix: string, suffix = '') {
  return {
    intervalMinHours: inputById(`${prefix}IntervalMin${suffix}`),
    intervalMaxHours: inputById(`${prefix}IntervalMax${suffix}`),
    durationMinMinutes: inputById(`${prefix}DurationMin${suffix}`),
    durationMaxMinutes: inputById(`${prefix}DurationMax${suffix}`),
  };
}

function read(fields: Fields): object {
  return Object.fromEntries(
    Object.entries(fields).map(([name, control]) => [
      name,
      control instanceof HTMLSelectElement ? control.value : typedNumber(control.value),
    ]),
  );
}

function write(fields: Fields, settings: object): void {
  const stored = new Map(Object.entries(settings));
  for (const [name, control] of Object.entries(fields)) control.value = String(stored.get(name));
}
