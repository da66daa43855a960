import { isAttack } from './movements.ts';
import { refuse } from './refusal.ts';
import { obstacleToSending, sendTroops } from './sending.ts';
import { newId } from './time.ts';
import type { FarmList, FarmTarget, Village, World } from './types.ts';

export const homeOf = (world: World, { villageId }: FarmList): Village | undefined =>
  world.villages.find(({ id }) => id === villageId);

/** Sends a raid to each chosen target, or to all if none is chosen, from top to bottom while the troops last. */
export function startFarmList(world: World, list: FarmList, chosen: readonly number[] = []): void {
  const village = homeOf(world, list);
  if (!village) return;
  const raided = list.targets.filter(
    (target) =>
      target.active && (chosen.length === 0 || chosen.includes(target.id)) && raidTarget(world, village, target),
  );
  world.note('farm list started', { list: list.id, raids: raided.length });
}

/** Whether the village has the troops for a single target. */
export function canStart(world: World, list: FarmList): boolean {
  const troops = homeOf(world, list)?.troops ?? {};
  return list.targets.some(({ active, unit, count }) => active && count <= (troops[unit] ?? 0));
}

/** How many targets have a raid on its way to them. */
export function raidsUnderWay(world: World, { targets }: FarmList): number {
  const underWay = new Set(world.movements.filter(isAttack).map(({ id }) => id));
  return targets.filter(({ sent }) => sent !== undefined && underWay.has(sent)).length;
}

/** What a row's menu does to it. */
export function changeTarget(world: World, list: FarmList, target: FarmTarget, change: string, count = 0): void {
  const place = list.targets.indexOf(target);
  if (change === 'activate' || change === 'deactivate') target.active = change === 'activate';
  else if (change === 'duplicate') list.targets.splice(place + 1, 0, { ...target, id: newId(world) });
  else if (change === 'delete') list.targets.splice(place, 1);
  else if (change === 'edit' && count >= 1) target.count = Math.floor(count);
  world.note('farm target changed', { list: list.id, target: target.id, change });
}

function raidTarget(world: World, village: Village, target: FarmTarget): boolean {
  const { x, y, unit, count } = target;
  const raid = { kind: 'raid', to: { x, y }, troops: { [unit]: count } } as const;
  const obstacle = obstacleToSending(world, village, raid);
  if (obstacle) {
    refuse(world, village, 'troops', obstacle);
    return false;
  }
  target.sent = sendTroops(world, village, raid, ({ result, loot }) => {
    const averageLoot = target.lastRaid ? Math.round((target.lastRaid.averageLoot + loot) / 2) : loot;
    target.lastRaid = { result, loot, averageLoot, at: world.now };
  }).id;
  return true;
}
