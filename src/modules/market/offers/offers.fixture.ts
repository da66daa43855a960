/*
 * Provides sample offers and a simulated offer tab for tests. The tab and `game` share one state:
 * presses open or close the dialog, picks and typing change its form, and a create press adds
 * offers to the list that later reads return. A test steers failures by changing the fields of
 * `game`, whose hooks are looked up at the time of each call and so can be swapped midway.
 */
import type { MarketOfferTemplate } from '../../../config/market.ts';
import type { OpenOffer } from './offersTypes.ts';
import type { FormSide, OfferForm, OfferFormRead } from './tab/offerForm.ts';
import type { OfferTab } from './tab/offerTab.ts';
import type { OfferList, OfferTabRead } from './tab/offerTabRead.ts';

export const LUMBER: MarketOfferTemplate = {
  giveResource: 'lumber',
  giveAmount: 1_000,
  wantResource: 'iron',
  wantAmount: 900,
  positions: 3,
};

export const openOffer = (row = LUMBER): OpenOffer => ({
  offered: { resource: row.giveResource, amount: row.giveAmount },
  wanted: { resource: row.wantResource, amount: row.wantAmount },
  merchants: 1,
});

export const offerList = (offers: OpenOffer[] = [], available = 20, activeVillageId = '1'): OfferList => ({
  ok: true,
  activeVillageId,
  offers,
  merchants: { available, total: 20, capacityPerMerchant: 500 },
});

/** An offer tab whose dialog shows what is put into it; every field of `game` can put it wrong. */
export function fakeOfferTab() {
  // Lumber and clay are active from the start, so giving lumber needs no click while wanting iron
  // does.
  const side = (resource: 'lumber' | 'clay'): FormSide => ({
    active: [resource],
    amount: null,
    rawValue: '',
    inputDisabled: false,
  });
  const emptyForm = (): OfferForm => ({
    ok: true,
    give: side('lumber'),
    want: side('clay'),
    maxTimeChecked: false,
    ownAllianceChecked: false,
    createDisabled: false,
  });
  const game = {
    villageId: '1',
    offers: [] as OpenOffer[],
    form: emptyForm(),
    isOpen: false,
    presses: 0,
    reads: 0,
    openButtons: 1,
    opens: true,
    cancels: true,
    closes: true,
    rowsPerPress: 1,
    // Replace these two to return a different form or list than the real state, such as a failed
    // read.
    showForm: (form: OfferForm): OfferFormRead => form,
    showList: (list: OfferList): OfferTabRead => list,
    /** The pointer has arrived on the create button. */
    onAim() {},
    // Runs after the offers were added and the dialog state was set, so throwing here imitates a
    // press that fails although the offer exists.
    onPress() {},
  };

  const tab: OfferTab = {
    async readOffers() {
      game.reads += 1;
      // The array is copied, so offers pushed by a later press do not slip into a list that was
      // read before it.
      return game.showList(offerList([...game.offers], 20, game.villageId));
    },
    readForm: async () => (game.isOpen ? game.showForm(game.form) : { ok: false, reason: 'create-offer-form-missing' }),
    // Every part but the open button, such as the form or the cancel button, counts 1 while the
    // dialog is open and 0 otherwise.
    count: async (part) => (part === 'openButton' ? game.openButtons : Number(game.isOpen)),
    async press(button) {
      game.isOpen = button === 'openButton' ? game.opens : !game.cancels;
      // Any press, opening or cancelling, discards what was picked and typed.
      game.form = emptyForm();
    },
    pick: async (name, resource) => Object.assign(game.form[name], { active: [resource] }),
    typeAmount: async (name, amount) => Boolean(Object.assign(game.form[name], { amount })),
    async pressCreate(isStillRight) {
      game.onAim();
      // The check comes after `onAim`, so a test can withdraw permission at the last moment;
      // nothing has been added by then.
      if (!isStillRight()) throw new Error('not pressed');
      const goods = ({ active, amount }: FormSide) => ({ resource: active[0] ?? 'crop', amount: amount ?? 0 });
      const offer = { offered: goods(game.form.give), wanted: goods(game.form.want), merchants: 1 };
      // With `rowsPerPress` at 0 the press leaves no trace in the list, and with 2 the count
      // jumps.
      game.offers.push(...Array.from({ length: game.rowsPerPress }, () => offer));
      game.presses += 1;
      game.isOpen = !game.closes;
      game.onPress();
    },
  };
  return { tab, game };
}
