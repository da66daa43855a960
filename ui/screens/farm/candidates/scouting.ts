/*
 * Keeps the latest queue snapshot, the form of each player and the last refusal for each village,
 * and passes commands on to the back end. Answers to refresh, cancel and enqueue all go through
 * one function that takes over the snapshot and reports a change, so the caller needs only to
 * redraw and read again.
 */
import type { ScoutAnswer } from '../../../../src/modules/farm/scout/farmScoutFeature.ts';
import type { ScoutQueueSnapshot } from '../../../../src/modules/farm/scout/scoutQueue.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import type { Page } from '../../../shell/page.ts';
import type { VillageRow } from './rowModel.ts';
import {
  buildFarmScoutRequest,
  createFarmScoutRowForm,
  describeFarmScoutItems,
  describeFarmScoutQueueSummary,
  farmScoutReasonKey,
  type ScoutRowForm,
} from './scoutModel.ts';

/** What the page knows of the scout queue, and what the owner asks of it. */
export type Scouting = ReturnType<typeof createScouting>;

export function createScouting({ commands }: Page, onChange: () => void) {
  const forms = new Map<number, ScoutRowForm>();
  /** By village: its last refusal, until scouts are queued for it. */
  const rowErrors = new Map<number, TextKey>();
  // Null until a first snapshot arrives; until then the summary is empty and no village has chips.
  let queue: ScoutQueueSnapshot | null = null;

  return {
    formOf,
    summary: () => describeFarmScoutQueueSummary(queue),
    statusOf(vid: number) {
      const errorKey = rowErrors.get(vid);
      return { chips: describeFarmScoutItems(queue, vid), error: errorKey ? translate(errorKey) : null };
    },
    refresh: async () => take(await commands.getFarmScoutStatus()),
    cancel: async (id: string) => take(await commands.cancelFarmScout(id)),
    async enqueue(village: VillageRow, playerId: number): Promise<void> {
      const request = buildFarmScoutRequest(village, formOf(playerId));
      // A string is the key of a refusal found here: it is noted for the village and no command is
      // sent.
      if (typeof request === 'string') {
        rowErrors.set(village.vid, request);
        return onChange();
      }
      const answer = await commands.enqueueFarmScout(request).catch(() => null);
      // The refusal is set or cleared before the answer is taken over, because that step triggers
      // the redraw which reads it.
      if (answer?.ok) rowErrors.delete(village.vid);
      else rowErrors.set(village.vid, farmScoutReasonKey(answer?.code));
      take(answer);
    },
  };

  function formOf(playerId: number): ScoutRowForm {
    const form = forms.get(playerId) ?? createFarmScoutRowForm();
    // Stored at once, so that the input row and a later request share the same object, even after
    // the player has been closed and opened again.
    forms.set(playerId, form);
    return form;
  }

  /** A host that refuses by itself sends no snapshot along. */
  function take(answer: Partial<ScoutAnswer> | null): void {
    // Without a new snapshot the last known one stays, so a refusal does not empty the chips and
    // the summary.
    queue = answer?.snapshot?.queue ?? queue;
    onChange();
  }
}
