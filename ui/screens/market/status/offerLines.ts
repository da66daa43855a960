/*
 * Words what the market does with offers: the modes, the state and next check of a group being
 * edited, and the row of a village that was read. For a group, the draft first decides whether
 * there is anything to tell, and the last read or the check with the same village id then supplies
 * the numbers. Nothing is kept between calls, so the lines are as current as the arguments.
 */
import type { MarketStatus } from '../../../../src/modules/market/marketStatusTypes.ts';
import type { LastOfferRead, OffersProjection } from '../../../../src/modules/market/offers/offersTypes.ts';
import { translate } from '../../../i18n/translate.ts';
import { formatClock, NOTHING } from '../../../parts/format.ts';
import type { OfferGroupDraft } from '../settings/offerDrafts.ts';
import { fact, type ListRow } from './listRow.ts';
import { formatOfferTemplate, type Moment, modeText, nameOrId, offerCodeText } from './words.ts';

/** What it does with deliveries, which no mode tells while it is off, and with offers. */
export function describeModes({ enabled, mode, offers }: Pick<MarketStatus, 'enabled' | 'mode' | 'offers'>) {
  return {
    deliveries: { text: enabled ? modeText(mode) : NOTHING, isLive: enabled && mode === 'live' },
    offers: { text: describeOffersMode(offers), isLive: offers.effectiveMode === 'live' },
  };
}

function describeOffersMode({ mode, effectiveMode }: OffersProjection): string {
  // When the mode in effect differs from the one that was set, both are named.
  if (mode === effectiveMode) return modeText(mode);
  return translate('market.offers.status.effective', { mode: modeText(mode), effective: modeText(effectiveMode) });
}

/** Follows the group as it is edited, saved or not. */
export function describeOfferGroupStatus(group: OfferGroupDraft, id: string, offers: OffersProjection | null): string {
  // The order matters: a group that is off or has no templates ends here, even if an earlier read
  // still holds numbers for the village.
  if (!group.offers) return translate('market.offers.groups.status.off');
  if (group.offerTemplates.length === 0) return translate('market.offers.groups.status.noRows');
  const read = offers?.villages.find(({ villageId }) => villageId === id);
  if (!read) return translate('market.offers.groups.status.notRead');
  // A reason for the whole village replaces the counts; reasons of single rows are added after
  // them instead.
  if (read.reason) return offerCodeText(read.reason);

  const sum = (count: (row: LastOfferRead['rows'][number]) => number) =>
    read.rows.reduce((total, row) => total + count(row), 0);
  const count = sum((row) => row.missing);
  // With 3 offers open of 4 positions and 1 missing, this gives the open count, the merchants and
  // the missing count, then the row reasons. The Set names a reason shared by several rows once,
  // and the filter drops absent merchants and reasons so that no empty separators remain.
  return [
    translate('market.offers.groups.status.open', {
      open: sum((row) => row.openCount),
      positions: sum((row) => row.template.positions),
    }),
    merchantsText(read),
    translate(count > 0 ? 'market.offers.groups.status.missing' : 'market.offers.groups.status.full', { count }),
    ...new Set(read.rows.map(({ reason }) => reason && offerCodeText(reason))),
  ]
    .filter(Boolean)
    .join(' · ');
}

export function describeOfferNextCheck(
  group: OfferGroupDraft,
  id: string,
  offers: OffersProjection | null,
  nowMs: number,
): string | null {
  // Null means there is no check to speak of, which differs from a check that is due.
  if (!offers || offers.mode === 'off' || !group.offers || group.offerTemplates.length === 0) return null;
  const check = offers.checks.find(({ villageId }) => villageId === id);
  // Tested before the time, so an early check shows no clock time even if nextCheckAtMs lies
  // ahead. After that, a missing check and one at exactly nowMs both count as due.
  if (check?.early) return translate('market.offers.groups.nextCheckEarly');
  if (!check || check.nextCheckAtMs <= nowMs) return translate('market.offers.groups.nextCheckDue');
  return translate('market.offers.groups.nextCheck', { time: formatClock(check.nextCheckAtMs, nowMs) });
}

/**
 * An empty openOffers array is truthy and still reads as 0 open; only a missing list drops that
 * fact. The planned count is shown only without a village-wide reason.
 */
export function describeOffersVillage(read: LastOfferRead, moment: Moment): ListRow {
  const { villageId, reason, openOffers } = read;
  return {
    villageId,
    facts: [
      fact('route', nameOrId(moment, villageId, read.villageName)),
      fact('code', reason && offerCodeText(reason), reason),
      fact('resources', openOffers && translate('market.offers.status.open', { count: openOffers.length })),
      fact('resources', merchantsText(read)),
      fact('resources', !reason && translate('market.offers.status.planned', { count: read.plannedOffers })),
      ...read.rows.map(({ template, reason: code }) =>
        fact('hint', code && `${formatOfferTemplate(template)}: ${offerCodeText(code)}`, code),
      ),
      fact('time', translate('market.offers.status.readAt', { time: formatClock(read.readAt, moment.nowMs) })),
    ],
  };
}

/**
 * Null merchants give null, which the group line filters out and fact turns into a missing fact.
 */
function merchantsText({ merchants }: LastOfferRead): string | null {
  return merchants && translate('market.offers.status.merchants', merchants);
}
