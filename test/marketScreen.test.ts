/*
 * Edits offer rows on the market screen of a stopped bot and follows them into the stored
 * settings. The draft passes through a refused save, a change of screen and a declined question
 * before it is saved. After a restart, a save of another field checks that stored villages are
 * kept when the page has no list of them.
 */
import { expect, test } from 'vitest';
import { MILLBROOK, OAKFORD } from './building.fixture.ts';
import { startBot } from './rig/rig.ts';

test('on a stopped bot an offer row is edited, refused and saved, and a save without a village list keeps it', async () => {
  // A village that this world does not have. It must survive each save, though the screen has no
  // fields for it.
  const inAnotherWorld = { 41001: { give: false, receive: true } };
  await using bot = await startBot({ files: { 'config/market.json': { villages: inAnotherWorld } } });
  await bot.until(bot.commands.stopBot());
  const screen = await bot.screen('market');
  const stored = async () => (await bot.commands.getMarketSettings()).settings;
  const save = screen.locator('#marketSettingsSave');
  const given = screen.getByLabel('Row 1: Amount given');
  const wanted = screen.getByLabel('Row 1: Amount wanted');
  const rowErrors = () => screen.locator('.market-offer-row-errors li').allTextContents();
  const tooMuch = "Amount wanted: at most twice what is given (the game's 1:2 limit)";

  await screen.locator('#marketOfferAddVillage').selectOption(OAKFORD);
  await screen.getByRole('button', { name: 'Add a row' }).click();
  await screen.getByLabel('Row 1: Resource given').selectOption('iron');
  await given.fill('100');
  await wanted.fill('201');
  // 11 is out of range too, but until a save is tried only the error about the amounts shows. The
  // save then lists both and stores nothing.
  await screen.getByLabel('Row 1: Positions').fill('11');
  expect(await rowErrors()).toEqual([tooMuch]);

  await save.click();
  await expect.poll(rowErrors).toEqual(['Positions: must be a whole number from 1 to 10', tooMuch]);
  // The limit involves both amounts, yet just the wanted one is marked as invalid.
  expect([await wanted.getAttribute('aria-invalid'), await given.getAttribute('aria-invalid')]).toEqual(['true', null]);
  expect((await stored()).villages).toEqual(inAnotherWorld);

  // Neither another screen nor a declined question costs the draft.
  await bot.screen('dashboard');
  await bot.screen('market');
  await screen.getByLabel('Offers mode').selectOption('live');
  await screen.locator('#modalCancel').click();
  // After the refusal the select has to fall back to the stored mode, or the next save would turn
  // offers live.
  await expect.poll(() => screen.getByLabel('Offers mode').inputValue()).toBe('off');
  // Exactly twice the 100 given, the highest amount that the limit lets through.
  await wanted.fill('200');
  await screen.getByLabel('Row 1: Positions').fill('2');
  expect(await rowErrors()).toEqual([]);
  await screen.getByRole('button', { name: 'Copy to…' }).click();
  await screen.locator('.market-offer-copy').getByLabel('Millbrook').check();
  await screen.getByRole('button', { name: 'Copy', exact: true }).click();
  await save.click();
  const offerTemplates = [
    { giveResource: 'iron', giveAmount: 100, wantResource: 'crop', wantAmount: 200, positions: 2 },
  ];
  // The copy brings Millbrook the rows but does not switch its offers on.
  const villages = {
    ...inAnotherWorld,
    [OAKFORD]: { offers: true, offerTemplates },
    [MILLBROOK]: { offers: false, offerTemplates },
  };
  await expect.poll(stored).toMatchObject({ offersMode: 'off', villages });

  // Started in the stopped state, the bot gives the page no village list, so what is sent with
  // this save must not wipe the stored one.
  await bot.restart({ stopped: true });
  const unlisted = await bot.screen('market');
  await unlisted.getByLabel('Donor keeps at least').fill('45');
  await unlisted.locator('#marketSettingsSave').click();
  await expect.poll(stored).toMatchObject({ donorReservePercent: 45, villages });
  await unlisted.getByRole('button', { name: 'Run one cycle now' }).click();
  // A cycle cannot run on a stopped bot, and the screen has to say so as an error.
  await unlisted.locator('#marketRunNowResult.tl-error').waitFor();
});
