/*
 * Defines offer rows as the editor holds them and converts them from stored templates and back to
 * numbers. Amounts and positions stay text while they are edited, so half-typed input is kept as
 * it is. Groups are keyed by village id, and a village without a group has no key. The copy
 * helpers return new groups and leave the given ones as they were.
 */
import type { MarketOfferTemplate } from '../../../../src/config/market.ts';
import type { MarketSettings } from '../../../../src/modules/market/settings/marketFields.ts';
import { typedNumber } from '../../../parts/fields.ts';

export type OfferField = (typeof OFFER_TEMPLATE_INPUTS)[number];
/** An offer row as its inputs hold it. */
export type OfferTemplateDraft = Readonly<Record<OfferField, string>>;
export type OfferGroupDraft = { readonly offers: boolean; readonly offerTemplates: readonly OfferTemplateDraft[] };
/** By village id. */
export type OfferGroups = Readonly<Record<string, OfferGroupDraft>>;

export const OFFER_RESOURCES = ['lumber', 'clay', 'iron', 'crop'] as const;
/**
 * The editor stops adding rows at maxTemplates; the other two are the upper bounds set on the
 * number inputs.
 */
export const OFFER_LIMITS = { maxTemplates: 20, maxPositions: 10, maxAmount: 10_000_000 } as const;
export const OFFER_TEMPLATE_INPUTS = ['giveResource', 'giveAmount', 'wantResource', 'wantAmount', 'positions'] as const;

/**
 * Stands for a missing group when two form states are compared.
 */
export const EMPTY_OFFER_GROUP: OfferGroupDraft = { offers: false, offerTemplates: [] };
/**
 * Unlike a group made by a copy, one the owner adds starts switched on.
 */
export const NEW_OFFER_GROUP: OfferGroupDraft = { offers: true, offerTemplates: [] };
export const NEW_OFFER_TEMPLATE: OfferTemplateDraft = {
  giveResource: 'lumber',
  giveAmount: '',
  wantResource: 'crop',
  wantAmount: '',
  positions: '1',
};

export function offerGroupsFromSettings({ villages }: MarketSettings, rows: readonly { id: string }[]): OfferGroups {
  return Object.fromEntries(
    rows.flatMap(({ id }) => {
      const { offers = false, offerTemplates = [] } = villages[id] ?? {};
      const group = { offers, offerTemplates: offerTemplates.map(offerTemplateDraft) };
      // A village that is off and has no rows gets no group, but one that is on without rows does.
      return offers || offerTemplates.length > 0 ? [[id, group]] : [];
    }),
  );
}

export function offerTemplatePatch({ giveAmount, wantAmount, positions, ...resources }: OfferTemplateDraft) {
  return {
    ...resources,
    giveAmount: typedNumber(giveAmount),
    wantAmount: typedNumber(wantAmount),
    positions: typedNumber(positions),
  };
}

/** What can be told while the owner types; the back end judges the rest. */
export function precheckOfferTemplate(draft: OfferTemplateDraft): { field: OfferField; error: string }[] {
  const { giveResource, wantResource, giveAmount, wantAmount } = offerTemplatePatch(draft);
  // An offer may ask for at most twice what it gives: 1000 allows 2000, not 2001. Until an amount
  // above zero is given there is nothing to compare.
  const asksTooMuch = giveAmount !== null && giveAmount > 0 && (wantAmount ?? 0) > 2 * giveAmount;
  return [
    ...(giveResource === wantResource ? [{ field: 'wantResource', error: 'offer-same-resource' } as const] : []),
    ...(asksTooMuch ? [{ field: 'wantAmount', error: 'offer-ratio-above-two' } as const] : []),
  ];
}

/** A copy switches nothing on: a village keeps its own switch, and a new group is off. */
export function copyGroupRows(groups: OfferGroups, sourceId: string, targetIds: readonly string[]): OfferGroups {
  const source = groups[sourceId];
  // A missing source gives back the same object, not a copy of it.
  if (!source) return groups;
  // The target's rows are replaced, not added to. Source and copies share one rows array, so an
  // edit must build a new array rather than change it in place.
  const copies = targetIds.map((id) => [id, { ...source, offers: groups[id]?.offers ?? false }] as const);
  return { ...groups, ...Object.fromEntries(copies) };
}

/** The targets whose own rows a copy would replace. */
export function copyConflicts(groups: OfferGroups, targetIds: readonly string[]): string[] {
  // A target with no group, or with an empty one, has nothing to lose and is no conflict.
  return targetIds.filter((id) => groups[id]?.offerTemplates.length);
}

function offerTemplateDraft({ giveAmount, wantAmount, positions, ...resources }: MarketOfferTemplate) {
  return { ...resources, giveAmount: String(giveAmount), wantAmount: String(wantAmount), positions: String(positions) };
}
