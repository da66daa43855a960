/*
 * Takes in the attacks of one list page at a time, alerts those not alerted before and stores each
 * one. An attack is noted for the alert before it is written, so a failed write costs the entry
 * but not the message. The keys already alerted outlive the scan, which prevents a second alert
 * when the same attack is met again before it could be stored.
 */
import type { IncomingAttack, IncomingAttackRecord } from '../../../game/attackRecord.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import { buildAttackKey } from '../attacks/attackKey.ts';
import type { Registry } from '../attacks/registryEntry.ts';
import { log } from '../log.ts';
import type { ScanDeps } from './scanTypes.ts';

/** Tells one scan's new attacks from the known ones, stores them all, and passes the new ones on. */
export type Registration = {
  /** Answers whether every attack could be stored. */
  registerPage(attacks: IncomingAttack[]): boolean;
  /** Those that this scan was the first to alert. */
  readonly newAttacks: readonly IncomingAttackRecord[];
};

/** `known` is the scan's copy of the registry, which is kept equal to the file. */
export function createRegistration(deps: ScanDeps, known: Registry): Registration {
  const { config, registry, alertedAttackKeys } = deps;
  const newAttacks: IncomingAttackRecord[] = [];

  return {
    newAttacks,
    registerPage(attacks) {
      const alertedBefore = newAttacks.length;
      // `map` registers the whole page before the results are judged; calling `every` directly
      // would stop at the first failed write and skip the rows after it.
      const stored = attacks.map(register);
      // Queues one alert for the page, holding only what this page added to `newAttacks`.
      if (newAttacks.length > alertedBefore) deps.queueAlert(newAttacks.slice(alertedBefore));
      return stored.every(Boolean);
    },
  };

  function register(read: IncomingAttack): boolean {
    const attackKey = buildAttackKey(read);
    // `isNew` has to be settled before the write below puts the key into `known`.
    const attack = { ...read, attackKey, attackCount: 1, isNew: !Object.hasOwn(known, attackKey) };
    if (config.debugCalculations) log.info(describeParsedAttack(attack));
    noteSighting(attack);
    callBack('onAttackRead', () => deps.onAttackRead(attack));
    try {
      // If the write throws, `known` stays without the key. The attack then counts as new at its
      // next sighting, is not alerted again, and reaches `onNewAttack` once it is stored.
      known[attackKey] = registry.recordAttackObservation(attack);
    } catch (error) {
      log.warn(
        `attackKey ${attackKey}: registry write failed (${safeErrorMessage(error)}); alert kept, attack not stored.`,
      );
      return false;
    }
    if (attack.isNew) callBack('onNewAttack', () => deps.onNewAttack(attack));
    return true;
  }

  function noteSighting(attack: IncomingAttackRecord): void {
    const { attackKey, movementId, isNew } = attack;
    const names = `Movement: ${movementId ?? attackKey} | attackKey: ${attackKey}`;
    if (!isNew) log.info(`Known attack | ${names} | status: duplicate`);
    else if (alertedAttackKeys.has(attackKey)) log.info(`Attack already alerted, not yet stored | ${names}`);
    else {
      // Marked at once, so a second row with the same key is not alerted, even if storing the
      // first one fails.
      alertedAttackKeys.add(attackKey);
      newAttacks.push(attack);
      log.info(`NEW INCOMING ATTACK | ${names} | status: new`, '🚨');
    }
  }
}

/** Whatever goes wrong with the dodge, the scan reads on. */
export function callBack(name: string, call: () => void): void {
  // Catches only what `call` throws while it runs, not a later rejection of a promise it started.
  try {
    call();
  } catch (error) {
    log.warn(`${name} callback threw: ${safeErrorMessage(error)}`);
  }
}

function describeParsedAttack(attack: IncomingAttackRecord): string {
  // Compared with null, so that a coordinate of 0 is still shown.
  const { x, y } = attack.sourceVillageCoords;
  const fields = {
    Movement: attack.movementId,
    attackKey: attack.attackKey,
    Source: `${attack.sourceVillageName ?? 'unknown'} (${x === null || y === null ? 'unknown' : `${x}|${y}`})`,
    Target: attack.targetVillageName,
    'Village DID': attack.targetVillageDid,
    'Map ID': attack.targetVillageId,
    Arrival: attack.exactArrivalTime,
    secondsUntilArrival: attack.secondsUntilArrival,
  };
  return ['Parsed attack', ...Object.entries(fields).map(([name, value]) => `${name}: ${value ?? 'unknown'}`)].join(
    ' | ',
  );
}
