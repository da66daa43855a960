/*
 * Drives `executeLiveSend` against a fake send tab and checks its outcome together with the number
 * of presses. The base case is a delivery that goes through; a test spoils one thing in what the
 * form shows, in how the hand works or in what the caller answers. Several tests count reads to
 * place a change at an exact stage, so they depend on how many times the code reads the form
 * before and after typing.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { goods, NOW, transports } from '../market.fixture.ts';
import { MARKET_SEND_SELECTORS } from '../page/selectors.ts';
import type { SendPage, SendPageMerchants, SendTarget } from '../page/sendPage.ts';
import { executeLiveSend, type LiveSend } from './executeLiveSend.ts';
import { fakeSendForm } from './sendForm.fixture.ts';
import type { SendForm } from './sendForm.ts';

// The code pauses between reads; with fake timers those pauses cost no real time.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * 1,500 at 1,000 a merchant needs two, which is also what the fake form works out for its summary.
 */
const LOAD = goods({ crop: 1_500 });

async function send(form: SendForm, changes: Partial<LiveSend> = {}) {
  const outcome = executeLiveSend(form, {
    place: { x: 1, y: 0 },
    now: () => NOW,
    recompute: () => ({
      ok: true,
      resources: LOAD,
      total: 1_500,
      merchants: 2,
      merchantCapacity: 1_000,
      changed: false,
    }),
    checkArrival: () => null,
    stillAllowed: () => true,
    beforePress: () => ({ ok: true }),
    ...changes,
  });
  // The promise is awaited after the timers have run; awaiting it first would hang, as its pauses
  // wait for these timers.
  await vi.runAllTimersAsync();
  return outcome;
}

const target = (changes: Partial<SendTarget>) => (page: SendPage) => ({ target: { ...page.target, ...changes } });
const merchants = (changes: Partial<SendPageMerchants>) => (page: SendPage) => ({
  merchants: { ...page.merchants, ...changes },
});
/**
 * The crop field is null until typed, so the change first shows after the target has settled and
 * tests the last check of the form.
 */
const onceFilled = (change: (page: SendPage) => Partial<SendPage>) => (page: SendPage) =>
  page.amounts.crop ? change(page) : {};

/**
 * `shows` changes what is read, `hand` replaces methods of the form, and `asks` replaces answers
 * of the caller.
 */
type Fault = {
  code: string;
  shows?: (page: SendPage) => Partial<SendPage>;
  hand?: Partial<SendForm>;
  asks?: Partial<LiveSend>;
};

// The merchant cases fail on different limits: one merchant with 2,000 could carry 1,500, but the
// load asks for two; two with 700 carry 1,400, which is too little. The attack case answers null
// once, so the refusal comes from the second arrival check, after the amounts were typed.
test.each<Fault>([
  {
    code: 'send-page-unreadable',
    hand: { read: async () => ({ ok: false, reason: 'send-resources-read-failed', message: '' }) },
  },
  { code: 'own-player-unknown', shows: () => ({ ownPlayerName: null }) },
  { code: 'send-input-missing', hand: { type: async () => false } },
  { code: 'send-typing-failed', hand: { leaveField: () => Promise.reject(new Error('covered')) } },
  { code: 'coordinate-input-mismatch', shows: target({ x: 11 }) },
  { code: 'target-not-settled', shows: target({ playerName: null }) },
  { code: 'target-error', shows: target({ hasError: true }) },
  { code: 'target-player-mismatch', shows: target({ playerName: 'Osric' }) },
  { code: 'duration-unknown', shows: target({ durationSeconds: null }) },
  { code: 'no-free-merchants', asks: { recompute: () => ({ ok: false, code: 'no-free-merchants' }) } },
  { code: 'send-exceeds-donor-page', shows: () => ({ stock: goods({ crop: 1_499 }) }) },
  { code: 'send-exceeds-donor-page', shows: merchants({ usable: 1, capacityPerMerchant: 2_000 }) },
  { code: 'send-exceeds-donor-page', shows: merchants({ usable: 2, capacityPerMerchant: 700 }) },
  { code: 'target-changed', shows: onceFilled(target({ durationSeconds: 601 })) },
  { code: 'target-changed', shows: onceFilled(target({ x: 2 })) },
  { code: 'amount-mismatch', shows: ({ amounts }) => ({ amounts: { ...amounts, wood: 500 } }) },
  { code: 'summary-mismatch', shows: ({ summary }) => ({ summary: { ...summary, merchantsNominator: 3 } }) },
  { code: 'summary-mismatch', shows: ({ summary }) => ({ summary: { ...summary, totalNominator: 1_600 } }) },
  { code: 'deliveries-not-1x', shows: () => ({ singleDeliveryChecked: false }) },
  { code: 'send-button-disabled', shows: () => ({ sendButton: { present: false, disabled: null } }) },
  { code: 'outgoing-unreadable', shows: () => ({ outgoing: { ...transports(), readable: false } }) },
  { code: 'execution-not-allowed', asks: { stillAllowed: () => false } },
  {
    code: 'incoming-attack',
    asks: { checkArrival: vi.fn().mockReturnValueOnce(null).mockReturnValue({ code: 'incoming-attack' }) },
  },
  { code: 'journal-write-failed', asks: { beforePress: () => ({ ok: false }) } },
])('nothing is pressed: $code', async ({ code, shows, hand, asks }) => {
  const { form, game } = fakeSendForm((page) => ({ ...page, ...shows?.(page) }));
  expect(await send({ ...form, ...hand }, asks)).toMatchObject({ status: 'refused', refusal: { code } });
  expect(game.presses).toBe(0);
});

test('what the form showed for the old coordinates is not taken for the new target', async () => {
  // Nine reads show the old result: the first one, one after each coordinate, three quiet polls
  // and three that count. Three equal reads fall short of the four asked of an unchanged result,
  // so the wait goes on until two reads show the new one.
  let reads = 0;
  const old = target({ playerName: 'Osric', durationSeconds: 5 });
  const { form } = fakeSendForm((page) => ({ ...page, ...(reads++ < 9 && old(page)) }));
  expect(await send(form)).toMatchObject({ status: 'sent', durationSec: 600, arrivalAtMs: NOW + 600_000 });
});

test('coordinates that change after they were typed prove no target', async () => {
  // The first four reads are right: the opening one, one after each coordinate and the first poll.
  // From then on x is 2, so no poll that counts is aimed at the place.
  let reads = 0;
  const { form, typed } = fakeSendForm((page) => ({ ...page, ...(reads++ > 3 && target({ x: 2 })(page)) }));
  expect(await send(form)).toMatchObject({ refusal: { code: 'target-not-settled' } });
  expect(typed.has(MARKET_SEND_SELECTORS.amount.crop)).toBe(false);
});

test('an amount left in the form is cleared, and an empty field is left alone', async () => {
  const { form, typed } = fakeSendForm();
  const { wood, clay } = MARKET_SEND_SELECTORS.amount;
  // Wood is left from before and not part of the load, so it is overwritten with an empty text;
  // clay is empty already and its field is not touched.
  typed.set(wood, '500');
  await send(form);
  expect([typed.get(wood), typed.has(clay)]).toEqual(['', false]);
});

test.each([
  { sends: true, status: 'sent', afterCount: 3 },
  { sends: false, status: 'unverified', afterCount: 2 },
])('beside two like transports only a third is proof, even when the press fails: $status', async ({ sends, ...is }) => {
  const { form, game } = fakeSendForm();
  // Changes the object that the fake form reads from; replacing it with a new one would have no
  // effect.
  Object.assign(game, { sends, underWay: [LOAD, LOAD] });
  // The inner press is carried out before the rejection, as when the page is lost just after the
  // click.
  const pressSend: SendForm['pressSend'] = (gate) => form.pressSend(gate).then(() => Promise.reject(new Error('lost')));
  expect(await send({ ...form, pressSend })).toMatchObject({ ...is, beforeCount: 2, pressError: 'lost' });
  expect(game.presses).toBe(1);
});

test('switched off while the pointer is on its way, it does not press', async () => {
  const { form, game } = fakeSendForm();
  // The first yes goes to the check that ends the preparation, the no to the gate inside the
  // press.
  const stillAllowed = vi.fn().mockReturnValueOnce(true).mockReturnValue(false);
  expect(await send(form, { stillAllowed })).toMatchObject({
    status: 'refused',
    refusal: { code: 'execution-not-allowed' },
  });
  expect(game.presses).toBe(0);
});
