import { formSentBy } from '../../../game/forms.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { typeIntoField } from '../../../utils/hand/typing.ts';
import { humanPause } from '../../../utils/pace.ts';
import { assertPageInputAllowed } from '../../../utils/pageInputGate.ts';
import { pauseBeforeLook } from '../../../utils/pollUntil.ts';
import { MARKET_SEND_SELECTORS } from '../page/selectors.ts';
import { readSendResourcesPage, type SendResourcesRead } from '../page/sendPage.ts';

/** Eyes and hand on the open send tab. What acts throws as the hand does. */
export type SendForm = {
  read(): Promise<SendResourcesRead>;
  /** False when there is no such field. */
  type(selector: string, text: string): Promise<boolean>;
  /** Makes the game look the target up. */
  leaveField(): Promise<void>;
  /** Sends what was last read, or fails with `FORM_CHANGED`. */
  pressSend(isStillRight: () => boolean): Promise<void>;
};

export type ReadSeries = { reads: number; pauseMs: readonly [min: number, max: number] };

const TYPING = {
  site: 'MARKET send typing',
  keyDelayMs: [60, 129],
  click: { hitTestAccept: 'label' },
} as const;
const AFTER_FIELD_MS = [100, 250] as const;

export function sendFormOn(page: GamePage): SendForm {
  const form = formSentBy(page, MARKET_SEND_SELECTORS.send);

  return {
    read: () => form.read(() => readSendResourcesPage(page)),
    async type(selector, text) {
      const field = page.locator(selector).first();
      if ((await field.count().catch(() => 0)) === 0) return false;
      await typeIntoField(page, field, text, TYPING);
      await humanPause(...AFTER_FIELD_MS);
      return true;
    },
    async leaveField() {
      assertPageInputAllowed('MARKET send Tab');
      await page.keyboard.press('Tab');
      await humanPause(...AFTER_FIELD_MS);
    },
    pressSend: (isStillRight) => form.send({ isStillRight: async () => isStillRight() }),
  };
}

/** So many reads, each after a pause. They are counted, not timed: what proves a form is reads that agree. */
export async function* watchForm(form: SendForm, { reads, pauseMs }: ReadSeries): AsyncGenerator<SendResourcesRead> {
  for (let read = 0; read < reads; read += 1) {
    await pauseBeforeLook(pauseMs);
    yield await form.read();
  }
}
