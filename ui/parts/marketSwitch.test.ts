/*
 * Runs the market switch against mocked commands and a mocked dialog. It checks when the owner is
 * asked before something goes live, what is then sent, and where a refusal ends up.
 */
import { expect, test, vi } from 'vitest';
import { createMarketSwitch } from './marketSwitch.ts';

/**
 * The mocked save answers with the stored settings, whatever patch it gets, so the tests look at
 * the patch that was sent and not at a changed state.
 */
function switchOver(stored: object, isConfirmed = false) {
  const settings = { enabled: false, mode: 'dry-run', offersMode: 'off', ...stored };
  const confirm = vi.fn().mockResolvedValue(isConfirmed);
  const set = vi.fn().mockResolvedValue({ success: true, settings });
  const showError = vi.fn();
  const market = createMarketSwitch({
    commands: { getMarketSettings: vi.fn().mockResolvedValue({ success: true, settings }), setMarketSettings: set },
    status: { redraw() {}, async refresh() {} },
    confirm,
    showError,
  });
  return { market, confirm, set, showError };
}

// Only turning on with something live asks, so the second row switches off at once. With both
// modes live there is one question, its two bodies joined by a space.
test.each([
  { stored: { offersMode: 'dry-run' }, asks: [], sent: [{ enabled: true }] },
  { stored: { enabled: true, mode: 'live' }, asks: [], sent: [{ enabled: false }] },
  { stored: { offersMode: 'live' }, asks: [/^Offers are set to LIVE/], sent: [] },
  { stored: { mode: 'live', offersMode: 'live' }, asks: [/^MARKET is set to LIVE.* Offers are set/], sent: [] },
])('the switch over $stored, with an owner who says no', async ({ stored, asks, sent }) => {
  const { market, confirm, set } = switchOver(stored);
  await market.toggleEnabledLatest();
  expect(confirm.mock.calls.map(([{ body }]) => body)).toEqual(asks.map((body) => expect.stringMatching(body)));
  // An empty list proves that no save was called after the owner's no.
  expect(set.mock.calls.flat()).toEqual(sent);
});

test('nothing is switched during a save, and a refusal stands beside its control', async () => {
  const { market, set, showError } = switchOver({}, true);
  // The hold marks the switch as pending before it runs the toggle, which therefore returns at
  // once.
  await market.hold(market.toggleEnabledLatest);
  expect(set).not.toHaveBeenCalled();

  set.mockResolvedValue({ success: false, error: 'inspection-mode-active' });
  await market.toggleEnabledLatest();
  expect(showError).toHaveBeenLastCalledWith(expect.stringContaining('Inspection mode is on'));
  // The toggle above has already loaded the settings, without which this would do nothing. The new
  // refusal replaces the one beside the send mode, and the offers mode stays off because only a
  // successful answer is noted.
  await market.changeMode('offersMode', 'live');
  expect([market.refusal('mode'), market.refusal('offersMode')]).toEqual([null, 'market.errors.inspection']);
  expect([market.current()?.offersMode, market.isBusy()]).toEqual(['off', false]);
});
