/*
 * Checks an order to send troops and carries it out. `sendTroops` does not ask `obstacleToSending`
 * itself, so the check has to come first. The troops then leave the village, travel as a movement,
 * and are handed to the battle code on arrival.
 */
import { ownTroopsArrive, type RaidReport, raidTargetAt } from './battles.ts';
import { isAt, villageAt } from './map.ts';
import { leaveHome, setOut, travelMs } from './movements.ts';
import type { Movement, Point, Troops, Village, World } from './types.ts';
import { presentUnits } from './units.ts';

export type Sending = { kind: 'attack' | 'raid' | 'support'; to: Point; troops: Troops };

/** Why troops can't be sent, in the words of the send form. */
export function obstacleToSending(world: World, village: Village, { kind, to, troops }: Sending): string | null {
  const units = presentUnits(troops);
  if (units.length === 0) return 'No troops have been selected.';
  if (units.some(([key, count]) => count > (village.troops[key] ?? 0))) return 'You do not have so many troops.';
  if (isAt(to, village)) return 'The troops are already there.';
  // Own villages are settled here, before foreign targets are looked up: they can be supported but
  // not attacked.
  if (villageAt(world, to)) return kind === 'support' ? null : 'You cannot attack your own village.';
  if (kind === 'support') return 'Only your own villages can be reinforced.';
  return raidTargetAt(world, to) ? null : 'There is nothing to attack at these coordinates.';
}

/** Sends troops out of a village. `onReport` hears of the fight when it is over. */
export function sendTroops(
  world: World,
  village: Village,
  { kind, to, troops }: Sending,
  onReport: (report: RaidReport) => void = () => {},
): Movement {
  const { tribe } = world.player;
  const from = { x: village.x, y: village.y };
  const arrivesAt = world.now + travelMs(world, tribe, troops, from, to);
  // From here on the movement holds these troops. `troopsEat` adds those at home to those on the
  // way, so they must not stand in both.
  leaveHome(village, troops);
  return setOut(world, { kind, homeId: village.id, tribe, from, to, troops, arrivesAt }, (movement) => {
    // Support and raids by scouts alone bring no report.
    const report = ownTroopsArrive(world, movement);
    if (report) onReport(report);
  });
}
