export const buildingStates = {
  page: ['ready', 'late', 'missing', 'slow'],
  /** Other: the address changes to the next slot's. */
  slot: ['right', 'other'],
  identity: ['right', 'otherBuilding', 'otherLevel'],
  village: ['active', 'other'],
  upgradeBlock: ['one', 'missing', 'twice'],
  price: ['right', 'offByOne'],
  button: ['pressable', 'disabled', 'disabledByClass', 'missing', 'onlyGold', 'twice', 'otherLevel', 'besideForms'],
  /** Where a green button leads. With a used-up address nothing is built; a dead button stays on the page. */
  order: ['right', 'usedUp', 'dead', 'otherSlot', 'otherBuilding', 'otherPath', 'otherAction'],
  choice: ['shown', 'twice', 'hidden'],
} as const;

export const trainingStates = {
  units: ['plain', 'favourites', 'inBothLists'],
  queue: ['readable', 'onlyNextUnit', 'noCountdown'],
  order: ['taken', 'ignored', 'slow'],
} as const;
