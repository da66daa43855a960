/*
 * Runs one exchange in the capital, from the configuration check to the payment. The capital is
 * made the active village, the store capacities are read, the Management tab is opened, and only
 * then is the dialog filled, verified and paid for. A stage that can't go on returns an Ending,
 * which passes up through the functions until toResult fills its gaps with null. Unless the
 * redemption is proven, openAndExchange also closes the dialog and adds to the ending whether that
 * worked.
 */
import { isDeepStrictEqual } from 'node:util';
import type { Config } from '../../../config/config.ts';
import { beginAnewIfChanged, FORM_CHANGED, formSentBy } from '../../../game/forms.ts';
import { PAGE_STATES } from '../../../game/pageState.ts';
import type { GamePage } from '../../../utils/gamePage.ts';
import { asFilledText } from '../../../utils/readers.ts';
import { closeNpcDialog, openManagementTab, openMarketplace } from '../dialog/opening.ts';
import { readCapacity } from '../dialog/reading.ts';
import { clickRedeemButtonAndVerify } from '../dialog/redeem.ts';
import { REDEEM_BUTTON_SELECTOR } from '../dialog/selectors.ts';
import { activateCapitalVillage, type CapitalWays, resolveCapital } from './capital.ts';
import { failAt, log } from './exchangeLog.ts';
import { type Ending, type NpcExchangeResult, toResult } from './exchangeResult.ts';
import { type Asker, type GoldBooks, payForExchange } from './payment.ts';
import { type CapitalStores, prepareExchange } from './preparation.ts';

export type CapitalExchangeDeps = CapitalWays & {
  config: Pick<Config, 'npcExchange' | 'villages'>;
  books: GoldBooks;
  getVillagesReady: () => boolean;
};

type RunOptions = Asker & {
  /** With less crop than this, it is not worth the gold. */
  dueAtCrop?: number;
  /** The exchange must leave as much. */
  leastCropLeft?: number;
  /** Asked once more when the pointer rests on the button that costs gold. */
  isStillAllowed: () => boolean;
};

/** One exchange in the capital, for whoever holds the page and the claim. */
export type RunCapitalNpcExchange = (page: GamePage, options: RunOptions) => Promise<NpcExchangeResult>;

export const MODULE_DISABLED = 'npcExchange is disabled (config.npcExchange.enabled=false)';

const LEAVES_TOO_LITTLE_CROP =
  'The capital eats more crop than it grows, or its balance is unknown, and the configured distribution would leave it too little; its troops could starve.';

export function createCapitalExchange(deps: CapitalExchangeDeps): RunCapitalNpcExchange {
  const { config, books, session, getVillagesReady } = deps;

  return async function runCapitalNpcExchange(page, options) {
    const { enabled, mode } = config.npcExchange;
    if (!enabled) return toResult(mode, { step: 'disabled', reason: MODULE_DISABLED });
    const capital = resolveCapital(config.villages, getVillagesReady());
    if (!capital.ready) return toResult(mode, failAt(capital.status, capital.reason));

    log.info(`Starting | Capital DID: ${capital.did} | Mode: ${mode}`);
    return toResult(mode, { capitalVillageDid: capital.did, ...(await visitCapital(page, capital.did, options)) });
  };

  async function visitCapital(page: GamePage, capitalVillageDid: string, options: RunOptions): Promise<Ending> {
    const activation = await activateCapitalVillage(page, capitalVillageDid, deps);
    if (!activation.success) return failAt(activation.step, activation.reason);
    const warehouse = await readCapacity(page, 'Warehouse');
    if (!warehouse.success) return failAt('read-warehouse-capacity', warehouse.reason);
    const granary = await readCapacity(page, 'Granary');
    // Unlike the warehouse, an unknown granary does not end the run. It goes on as null, and the
    // calculation refuses later only if goods above the warehouse capacity would have to become
    // crop.
    if (!granary.success) log.info(`Granary capacity unknown | Crop not capped | Reason: ${granary.reason}`);

    const marketplace = await openMarketplace(page, deps.navigation, capitalVillageDid);
    if (!marketplace.success) {
      // The page is classified only after the opening has failed, to tell a lost session from a
      // link that did not work.
      return (await session.classifyPage(page)).state === PAGE_STATES.LOBBY_AUTHENTICATED
        ? failAt('session-lost', 'Game session lost (Lobby detected) while opening Marketplace')
        : failAt('marketplace-quick-link', marketplace.reason);
    }
    const tab = await openManagementTab(page);
    if (!tab.success) return failAt('management-tab', tab.reason);
    log.info(`Marketplace opened | Village DID: ${capitalVillageDid}`);

    const granaryCapacity = granary.success ? granary.capacity : null;
    const stores = { capitalVillageDid, warehouseCapacity: warehouse.capacity, granaryCapacity };
    // The predicate accepts an ending only if the form changed and the old dialog is known to be
    // closed. The stores are read outside the callback, so a second pass works with the same
    // capacities.
    return beginAnewIfChanged(
      () => openAndExchange(page, stores, options),
      ({ reason, dialogClosed }) => reason === FORM_CHANGED && dialogClosed === true,
    );
  }

  async function openAndExchange(page: GamePage, stores: CapitalStores, options: RunOptions): Promise<Ending> {
    const ending = await exchangeInDialog(page, stores, options);
    if (ending.step === 'redeemed') return ending;

    // After a press that may be under way, a reload could repeat it.
    const { dismissed, via } = await closeNpcDialog(page, {
      allowReload: ending.step !== 'redeem-confirmation-unknown',
    });
    log.info(`Dialog ${dismissed ? 'closed' : 'close failed'} | Via: ${via}`);
    return { ...ending, dialogClosed: dismissed };
  }

  async function exchangeInDialog(page: GamePage, stores: CapitalStores, options: RunOptions): Promise<Ending> {
    const { capitalVillageDid: villageId, granaryCapacity } = stores;
    // The defaults of 0 switch off the crop checks below, as no amount is under 0. What remains in
    // asker are the two answers that the budget needs.
    const { isStillAllowed, dueAtCrop = 0, leastCropLeft = 0, ...asker } = options;
    const { targetDistribution } = config.npcExchange;
    // The configuration is looked up anew at each call and compared with the distribution taken at
    // the start. If a different one has been put in its place while the dialog was being filled,
    // the answer is false; a new object with equal values still passes.
    const isStillWanted = () =>
      isStillAllowed() && isDeepStrictEqual(config.npcExchange.targetDistribution, targetDistribution);
    // One form object serves both the verified reading during the preparation and the press in the
    // payment, so it has to be made before either.
    const form = formSentBy(page, REDEEM_BUTTON_SELECTOR);
    const prepared = await prepareExchange(page, form, stores, targetDistribution);
    if (prepared.step !== null) return prepared;

    const { target, goldCost: gold } = prepared;
    const crop = prepared.originalResources?.crop ?? null;
    // With dueAtCrop at 5000, a stock of 4999 crop is skipped and 5000 goes on. An unknown stock
    // is not skipped.
    if (crop !== null && crop < dueAtCrop) return { ...prepared, step: 'skipped-below-threshold', goldCharged: 0 };
    // The first condition is needed because with a threshold of 0 every target would count as due
    // again.
    if (dueAtCrop > 0 && target.crop >= dueAtCrop) {
      log.info(`Redeem skipped | With ${target.crop} crop left, the next exchange would be due at once`);
      return { ...prepared, step: 'nothing-to-exchange', goldCharged: 0 };
    }
    if (target.crop < leastCropLeft) {
      return { ...prepared, ...failAt('leaves-too-little-crop', LEAVES_TOO_LITTLE_CROP), goldCharged: 0 };
    }
    // A dry run ends before the budget, the ledger and the journal are involved, so its
    // goldCharged stays null.
    if (config.npcExchange.mode !== 'live') {
      log.info(`Redeem skipped in confirm-dry-run | Gold cost: ${gold}`);
      return { ...prepared, step: 'verified' };
    }
    // This uses the crop from before the exchange: 4500 in a granary of 6000 gives 75.
    const cropFill = crop === null || granaryCapacity === null ? null : Math.round((crop * 100) / granaryCapacity);
    const villageName = asFilledText(config.villages.find(({ id }) => id === villageId)?.name);
    const purchase = { ...asker, villageId, villageName, target, gold, cropFill };
    // The press is handed over as a callback, so that payForExchange can count the gold before it
    // calls it.
    const paid = await payForExchange(books, purchase, () => clickRedeemButtonAndVerify(page, form, isStillWanted));
    // The order of the spreads matters: paid must come last, so that its step replaces the null
    // that prepared carries.
    return { ...prepared, ...paid };
  }
}
