/*
 * Pins down how `clickRedeemButtonAndVerify` sorts the ways a press can end. A fake form throws
 * before or after it asks the gate, and a fake page answers the counts and the wait for the
 * dialog. The same error must mean "not-pressed" before the gate and "unproven" after it.
 */
import { expect, test } from 'vitest';
import type { GameForm } from '../../../game/forms.ts';
import { CodedError } from '../../../utils/errors.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { HUMAN_MOUSE_POINT_NOT_ON_TARGET } from '../../../utils/hand/aim.ts';
import { pageCoveredInputError } from '../../../utils/pageInputGate.ts';
import { clickRedeemButtonAndVerify } from './redeem.ts';

type Scene = {
  /** What the page answers when it is asked for the button: before the press, then after it. */
  counts: (number | Error)[];
  /**
   * Decides the wait for the dialog: it resolves when true and otherwise rejects like a timeout,
   * which makes the code count the button a second time.
   */
  isDialogGone?: boolean;
  /**
   * Thrown before the gate is asked, so the press can't have happened.
   */
  beforeGate?: Error;
  /**
   * Thrown once the gate has said yes; now the kind of error decides whether the button may have
   * gone down.
   */
  afterGate?: Error;
};

/**
 * Stands for a page that is lost, an error that says nothing about the press.
 */
const LOST = new Error('Target closed');

test.each<[string, Scene, string]>([
  ['the dialog goes', { counts: [1], isDialogGone: true }, 'proven'],
  ['only the button goes', { counts: [1, 0] }, 'proven'],
  ['both stay', { counts: [1, 1] }, 'unproven'],
  ['the page no longer answers', { counts: [1, LOST] }, 'unproven'],
  ['the page fails while the button is down', { counts: [1], afterGate: LOST }, 'unproven'],
  ['the button is gone beforehand', { counts: [0] }, 'not-pressed'],
  ['the page fails on the way to it', { counts: [1], beforeGate: LOST }, 'not-pressed'],
  ['a cover comes at the last moment', { counts: [1], afterGate: pageCoveredInputError('press') }, 'not-pressed'],
  ['it slips away', { counts: [1], afterGate: new CodedError(HUMAN_MOUSE_POINT_NOT_ON_TARGET, '') }, 'not-pressed'],
])('%s', async (_, { counts, isDialogGone, beforeGate, afterGate }, outcome) => {
  const form: GameForm = {
    read: (look) => look(),
    isAsRead: async () => true,
    async send(options) {
      if (beforeGate) throw beforeGate;
      await options?.isStillRight?.();
      if (afterGate) throw afterGate;
    },
  };
  const locator = {
    first: () => locator,
    waitFor: () => (isDialogGone ? Promise.resolve() : Promise.reject(new Error('Timeout'))),
    async count() {
      const count = counts.shift();
      if (count instanceof Error) throw count;
      return count;
    },
  };
  const page: GamePage = Object.assign(Object.create(null), { locator: () => locator });

  // The gate always agrees here, so no case ends in "not-allowed".
  expect((await clickRedeemButtonAndVerify(page, form, () => true)).outcome).toBe(outcome);
});
