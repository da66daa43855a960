/**
 * Holds the names of the units and the loads they carry, looked up by tribe class and then by unit
 * class. Both tables are written as plain lists that byUnit turns into keyed objects, so the
 * position in a list decides which unit a value belongs to. Loads exist for tribe1 to tribe3 only;
 * a lookup for tribe6 or tribe7 gives undefined, which a reader must handle.
 */
type UnitTable<T> = { readonly [tribeClass: string]: { readonly [unitClass: string]: T } };

/** By the game's own classes: "tribe1", then "t1" to "t10". */
export const UNIT_NAMES_BY_TRIBE: UnitTable<string> = {
  tribe1: byUnit([
    'Legionnaire',
    'Praetorian',
    'Imperian',
    'Equites Legati',
    'Equites Imperatoris',
    'Equites Caesaris',
    'Battering Ram',
    'Fire Catapult',
    'Senator',
    'Settler',
  ]),
  tribe2: byUnit([
    'Clubswinger',
    'Spearman',
    'Axeman',
    'Scout',
    'Paladin',
    'Teutonic Knight',
    'Ram',
    'Catapult',
    'Chief',
    'Settler',
  ]),
  tribe3: byUnit([
    'Phalanx',
    'Swordsman',
    'Pathfinder',
    'Theutates Thunder',
    'Druidrider',
    'Haeduan',
    'Ram',
    'Trebuchet',
    'Chieftain',
    'Settler',
  ]),
  tribe6: byUnit([
    'Slave Militia',
    'Ash Warden',
    'Khopesh Warrior',
    'Sopdu Explorer',
    'Anhur Guard',
    'Resheph Chariot',
    'Ram',
    'Stone Catapult',
    'Nomarch',
    'Settler',
  ]),
  tribe7: byUnit([
    'Mercenary',
    'Bowman',
    'Spotter',
    'Steppe Rider',
    'Marksman',
    'Marauder',
    'Ram',
    'Catapult',
    'Logades',
    'Settler',
  ]),
};

/** Resources that one unit brings home. Plain data: it is handed to functions inside the game page. */
export const CARRY_CAPACITY_BY_TRIBE_AND_UNIT: UnitTable<number> = {
  tribe1: byUnit([50, 20, 50, 0, 100, 70, 0, 0, 0, 3_000]),
  tribe2: byUnit([60, 40, 50, 0, 110, 80, 0, 0, 0, 3_000]),
  tribe3: byUnit([35, 45, 0, 75, 35, 65, 0, 0, 0, 3_000]),
};

/**
 * A function declaration, so the tables above can call it while the module loads. An entry
 * inserted in the middle of a list would move all later values to the next unit.
 */
function byUnit<T>(values: readonly T[]): { [unitClass: string]: T } {
  // Keys count from 1 while the index counts from 0: ["a", "b"] becomes { t1: "a", t2: "b" }.
  return Object.fromEntries(values.map((value, index) => [`t${index + 1}`, value]));
}
