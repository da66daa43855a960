/*
 * Looks up what the bot's queue has reserved in a village and puts one slot's reservation into
 * translated lines for its tile.
 */
import type { BuildStatus } from '../../../../src/control/build/buildStatusTypes.ts';
import type { ReservedSlot } from '../../../../src/modules/economy/tasks/slotReservations.ts';
import { findText, translate } from '../../../i18n/translate.ts';
import { getWorkLabel } from '../../../parts/build/labels.ts';

export type Reservations = Readonly<Record<string, ReservedSlot>>;

/** By slot: what the bot's own queue has in store for it. */
export function getDurableSlotReservationsForVillage(
  build: BuildStatus | null,
  villageId: string | null,
): Reservations {
  // Without a village or a reservation record the result is an empty object, so callers can look
  // up a slot without a null check.
  return (villageId === null ? null : build?.durableSlotReservationsByVillageId[villageId]?.bySlotId) ?? {};
}

export function getDurableReservationLines(reservation: ReservedSlot | null): string[] {
  if (!reservation) return [];
  const { all, reservationCount: count, highestTargetLevel: level } = reservation;
  const building = getWorkLabel(reservation.buildingKey, reservation.resourceGroup);
  // A status without a text of its own reads as unknown instead of showing a raw key.
  const status = findText(`queue.bot.status.${reservation.lifecycleStatus}`) ?? translate('queue.bot.status.unknown');
  const ofOneType = all.filter(({ resourceGroup }) => resourceGroup !== 'all');
  // Entries for the resource group 'all' are left out first. The slot is contested when a
  // remaining entry names another building than the first one does; with none or one remaining it
  // can't be.
  const isContested = ofOneType.some((entry) => entry.reservedBuildingKey !== ofOneType[0]?.reservedBuildingKey);
  return [
    translate('build.slotGrid.botQueuePlanned', { building, level: reservation.targetLevel }),
    translate('build.slotGrid.botQueueStatus', { status }),
    ...(reservation.multiSlot
      ? [translate('build.slotGrid.botQueueMultiSlot', { slots: reservation.slotIds.join(', ') })]
      : []),
    translate(count > 1 ? 'build.slotGrid.botQueueUpToCount' : 'build.slotGrid.botQueueUpTo', { level, count }),
    ...(isContested ? [translate('build.slotGrid.botQueueContested', { count })] : []),
  ];
}
