import { fieldsOf, filledText } from '../../../parts/fields.ts';
import { pageStorage } from '../../../parts/pageStorage.ts';
import { type FarmCandidatesForm, MEASURE_NEAREST } from './filterForm.ts';

/** From where the owner measures and scouts, kept for the next time. */
type MeasureChoice = Pick<FarmCandidatesForm, 'measure' | 'customX' | 'customY'>;

const STORAGE_KEY = 'taloven.farmCandidates.measure';

export function loadMeasureChoice(): MeasureChoice {
  const { measure, customX, customY } = fieldsOf(readStored());
  return {
    measure: filledText(measure) ?? MEASURE_NEAREST,
    customX: filledText(customX) ?? '',
    customY: filledText(customY) ?? '',
  };
}

/** Where nothing can be written, the choice still holds for as long as the page is open. */
export function keepMeasureChoice({ measure, customX, customY }: MeasureChoice): void {
  try {
    pageStorage()?.setItem(STORAGE_KEY, JSON.stringify({ measure, customX, customY }));
  } catch {}
}

function readStored(): unknown {
  try {
    return JSON.parse(pageStorage()?.getItem(STORAGE_KEY) ?? 'null');
  } catch {
    return null;
  }
}
