/*
 * Turns market deliveries, planned sends and starvation forecasts into list rows made of labelled
 * facts, with a mark on those that need attention. The describers take a moment, so the comparison
 * with now and the printed countdown rest on the same clock reading. Wording comes from
 * translation keys and the helpers in words.ts, and the three share timeLeft for their countdown
 * and clock texts.
 */
import type { MarketDelivery, PlannedSend, StarvationRow } from '../../../../src/modules/market/marketStatusTypes.ts';
import { translate } from '../../../i18n/translate.ts';
import { formatClock, formatClockCountdown } from '../../../parts/format.ts';
import { badge, fact, type ListRow } from './listRow.ts';
import { formatAmount, formatResources, type Moment, nameOrId, needText, routeText } from './words.ts';

const HOUR_MS = 3_600_000;

export function describeDelivery(delivery: MarketDelivery, moment: Moment): ListRow {
  const { status, donorVillageId, receiverVillageId, arrivalAtMs } = delivery;
  // An arrival at exactly nowMs already counts as arrived.
  const hasArrived = arrivalAtMs <= moment.nowMs;
  const arrival = hasArrived ? 'market.deliveries.arrived' : 'market.deliveries.arrivesIn';
  return {
    status,
    mark: status === 'sent' ? null : 'unverified',
    facts: [
      badge(status === 'sent' ? 'success' : 'danger', translate(`market.deliveries.${status}`)),
      fact('route', routeText(nameOrId(moment, donorVillageId), nameOrId(moment, receiverVillageId))),
      fact('resources', formatResources(delivery.resources)),
      fact('reason', needText(delivery.reason)),
      fact('time', translate(arrival, timeLeft(arrivalAtMs, moment))),
    ],
  };
}

export function describePlannedSend(send: PlannedSend, moment: Moment): ListRow {
  const when = send.notBeforeMs <= moment.nowMs ? 'market.planned.due' : 'market.planned.sendIn';
  return {
    facts: [
      fact('route', nameOrId(moment, send.receiverVillageId, send.receiverName)),
      fact('reason', needText(send.reason)),
      fact('time', translate(when, timeLeft(send.notBeforeMs, moment))),
    ],
  };
}

export function describeStarvation(row: StarvationRow, moment: Moment, alertHours: number | null): ListRow {
  // Clamped at zero, so a stock that ran out earlier still falls below a positive alert limit. The
  // limit itself is exclusive: with 6 alert hours, 21,600,000 ms left gives no mark and one
  // millisecond less does. Null alert hours switch the mark off.
  const leftMs = Math.max(0, row.starvesAtMs - moment.nowMs);
  // The last colon group of this countdown is cut off below, so a text like 5:12:40 would read
  // 5:12.
  const { countdown, time } = timeLeft(row.starvesAtMs, moment);
  const end = leftMs > 0 ? 'market.starvation.runsOutIn' : 'market.starvation.ranOut';
  return {
    mark: alertHours !== null && leftMs < alertHours * HOUR_MS ? 'alert' : null,
    facts: [
      fact('route', nameOrId(moment, row.villageId, row.name)),
      fact('resources', translate('market.starvation.netCrop', { value: formatAmount(row.netCropPerHour) })),
      fact('resources', translate('market.starvation.stock', { value: formatAmount(row.cropStock) })),
      fact('time', translate(end, { countdown: countdown.replace(/:\d+$/, ''), time })),
    ],
  };
}

function timeLeft(atMs: number, { nowMs }: Moment) {
  return { countdown: formatClockCountdown(atMs, nowMs), time: formatClock(atMs, nowMs) };
}
