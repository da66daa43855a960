/*
 * Runs the card with the queue summary and the three scout settings, from first load to save or
 * drop. What is in force lives in the stored settings, what is typed lives in the inputs
 * themselves, and comparing the two decides whether there is something to save. Saving sends the
 * raw texts, keeps the errors that come back and, on success, refreshes the scouting state. Every
 * change ends in a draw, which can be repeated at any time because it never writes to the inputs.
 */
import type {
  ScoutSettings,
  ScoutSettingsErrors,
  ScoutSettingsLimits,
} from '../../../../src/modules/farm/scout/scoutSettings.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { markInvalid, setClassName, setText } from '../../../parts/draw.ts';
import { buttonById, byId, inputById } from '../../../parts/elements.ts';
import { letGo } from '../../../parts/letGo.ts';
import { createSaveBar } from '../../../parts/saveBar.ts';
import type { Page } from '../../../shell/page.ts';
import type { Scouting } from './scouting.ts';
import { describeFarmScoutSettingsError, farmScoutSettingsStatusKey } from './scoutModel.ts';

/**
 * Each setting is paired with the id of its input; the line for its error must have the same id
 * with "Error" added.
 */
const FIELD_IDS = [
  ['maxQueued', 'farmScoutMaxQueued'],
  ['pauseMinSeconds', 'farmScoutPauseMin'],
  ['pauseMaxSeconds', 'farmScoutPauseMax'],
] as const;
const SAVED = 'farm.scout.settings.saved';

/** How full the scout queue is, and its settings. The back end judges what is typed. */
export function startScoutCard({ commands }: Page, scouting: Scouting) {
  const fields = FIELD_IDS.map(([name, id]) => ({ name, input: inputById(id), errorLine: byId(`${id}Error`) }));
  const summary = byId('farmScoutQueueSummary');
  const statusLine = byId('farmScoutSettingsStatus');
  const drawSaveBar = createSaveBar('farmScoutSettings', drop);
  let stored: ScoutSettings | null = null;
  let limits: ScoutSettingsLimits | null = null;
  let errors: ScoutSettingsErrors = {};
  let status: TextKey | null = null;

  buttonById('farmScoutSettingsSave').addEventListener('click', () => letGo(save()));
  for (const { input } of fields) input.addEventListener('input', noteEdit);
  // Taken before anything can be loaded or typed: it is the baseline for the first fill, and the
  // value in force as long as nothing is stored.
  const untouched = readFields();

  return {
    draw,
    /** Once: after that the fields are the owner's. */
    async load(): Promise<void> {
      // The limits double as the mark that loading has succeeded. After a refusal they are still
      // null, so the next call asks again.
      const answer = limits ? null : await commands.getFarmScoutSettings();
      if (!answer?.ok) return;
      limits = answer.limits;
      fill(answer.settings, untouched);
    },
  };

  async function save(): Promise<void> {
    const typed = readFields();
    // A command that throws is treated like an answer without a code, which ends in the general
    // text for a failed save.
    const answer = await commands.setFarmScoutSettings(typed).catch(() => null);
    errors = answer?.errors ?? {};
    status = answer?.ok ? SAVED : farmScoutSettingsStatusKey(answer?.code);
    draw();
    if (!answer?.ok) return;
    // Compared with what was sent, not with what is there now: a field edited while the command
    // ran keeps its new text and counts as unsaved again.
    fill(answer.settings, typed);
    await scouting.refresh();
  }

  function valueInForce(name: keyof ScoutSettings): string {
    return String(stored?.[name] ?? untouched[name]);
  }

  function drop(): void {
    errors = {};
    status = null;
    for (const { name, input } of fields) input.value = valueInForce(name);
    draw();
  }

  function noteEdit(): void {
    // Only the success message goes away on typing; a failure stays until the next save or drop.
    if (status === SAVED) status = null;
    draw();
  }

  function readFields(): Record<string, string> {
    return Object.fromEntries(fields.map(({ name, input }) => [name, input.value]));
  }

  /** Leaves alone what the owner has typed since he asked. */
  function fill(settings: ScoutSettings, before: Record<string, string>): void {
    stored = settings;
    // If "5" was sent and the field still says "5", it takes the stored value; if it says "57" by
    // now, it is left alone.
    for (const { name, input } of fields) if (input.value === before[name]) input.value = String(settings[name]);
    draw();
  }

  function draw(): void {
    for (const { name, input, errorLine } of fields) {
      const error = describeFarmScoutSettingsError(name, errors, limits);
      setText(errorLine, error);
      markInvalid(input, error !== '');
    }
    drawSaveBar(fields.some(({ name, input }) => input.value !== valueInForce(name)));
    setClassName(statusLine, status === SAVED ? 'tl-success' : 'tl-error');
    setText(statusLine, status ? translate(status) : '');
    setText(summary, scouting.summary());
  }
}
