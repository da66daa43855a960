// Only tests call this: the bot itself trains by the village cycle in `visit/`.

import type { Config } from '../../../config/config.ts';
import type { VillageRecord } from '../../../config/village.ts';
import { onlyAmountIn } from '../../../game/texts.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import type { GameSession } from '../../session/gameSession.ts';
import { openTrainingBuildingForActiveVillage } from '../page/openTrainingBuilding.ts';
import type { PageSideNavigation } from '../page/pageSide.ts';
import { buildUnitInputSelector, normalizeUnitId, TRAIN_BUTTON_SELECTOR } from '../page/selectors.ts';
import { readTrainingPage } from '../page/trainingPage.ts';
import { decideTrainingAction, type TrainingDecision } from './trainingDecision.ts';
import { readTrainMaxInPage } from './trainMax.page.ts';

/**
 * The last form has no `action`, so a caller has to look for `success` before it tells train from
 * skip.
 */
export type SingleBarracksPlan =
  | (TrainingDecision & { action: 'train'; selector: string; button: string })
  | { action: 'skip'; reason: string; queueTime: number | null }
  | { success: false; reason: string };

export type SingleBarracksDeps = Pick<GameSession, 'detectAuthRequired'> & {
  config: Pick<Config, 'maxTrainingQueueTime' | 'batchSize'>;
  navigation: PageSideNavigation;
};

/**
 * `link` finds a link whose onclick writes a number into the input, with either kind of quotes.
 * All but `row` are searched for inside the row.
 */
const TRAIN_MAX_SELECTORS = {
  row: '.innerTroopWrapper, .details, tr, .cta, .row, .unit',
  link: `a[onclick*=".find('input').val("], a[onclick*='.find("input").val(']`,
  candidates: ['.max', '[class*="max"]', 'a[href*="max"]', '[onclick*="max"]'],
};

/** An order for the one barracks of a village record of the older form. It names field and button, and touches neither. */
export async function planTraining(
  page: GamePage,
  { config, navigation, detectAuthRequired }: SingleBarracksDeps,
  village: Pick<VillageRecord, 'unitId'>,
): Promise<SingleBarracksPlan> {
  const opened = await openTrainingBuildingForActiveVillage(page, navigation, { type: 'barracks' });
  // When the building does not open, a required login is the better explanation and goes first;
  // otherwise the failure itself is passed on.
  if (!opened.success) return (await detectAuthRequired(page)) ?? opened;
  const safe = await navigation.ensureSafePage(page);
  if (!safe.success) return safe;

  const { queue } = await readTrainingPage(page);
  // An unknown queue must not pass for an empty one: 0 seconds would stay within the limit and
  // lead to an order.
  if (!queue.known) return { action: 'skip', reason: 'queue-unreadable', queueTime: null };
  const unitId = normalizeUnitId(village.unitId ?? '');
  const trainMax = await getTrainMaxForUnit(page, unitId);
  // As long as `config` carries no amount mode, the order is the smaller of batch size and
  // maximum: 10 for a batch size of 10 and a maximum of 50.
  const decision = decideTrainingAction({ ...config, queueTimeSeconds: queue.endSeconds, unitId, trainMax });
  if (decision.action === 'skip') return decision;
  return { ...decision, selector: buildUnitInputSelector(unitId), button: TRAIN_BUTTON_SELECTOR };
}

/** The first maximum above 0; 0 when the page names none. */
export async function getTrainMaxForUnit(page: GamePage, unitId: string): Promise<number> {
  // Joined into one selector list, these match whichever element comes first in the document, so
  // their order here gives none of them precedence.
  const fields = [
    buildUnitInputSelector(unitId),
    `input.text.unit.${unitId}`,
    `input[name="${unitId}"]`,
    `input.${unitId}`,
  ];
  // The function runs inside the page and can't reach this module's constants, so the selectors
  // travel as its argument.
  const texts = await page.evaluate(readTrainMaxInPage, { ...TRAIN_MAX_SELECTORS, field: fields.join(', ') });
  // `find(Boolean)` passes over 0 as well as null, so amounts of null, 0 and 50 give 50.
  return texts.map(onlyAmountIn).find(Boolean) ?? 0;
}
