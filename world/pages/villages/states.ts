/**
 * Lists the values that each switch of the village pages and of their queue can take. The first
 * value in each list stands for the plain page. The views compare these strings literally, so a
 * renamed value must change there too.
 */
export const villageStates = {
  content: ['ready', 'late', 'missing'],
  movements: ['shown', 'missing', 'otherLanguage'],
  production: ['shown', 'missing'],
  troops: ['shown', 'missing'],
  /** A new building under way; empty: its slot looks empty until level 1 stands. */
  newBuilding: ['shown', 'empty'],
  slots: ['whole', 'oneMissing', 'unknownSlot', 'wallLevelsDiffer'],
  shapes: ['apart', 'reaching', 'coveringHalf', 'coveringAll'],
  wall: ['provable', 'handlerOnWrapper', 'handlerWithoutType'],
} as const;

/**
 * as const keeps each value a literal, so a type can be drawn from the lists.
 */
export const queueStates = {
  list: ['readable', 'malformed'],
  countdown: ['shown', 'missing', 'disagreeing'],
  row: ['readable', 'otherHandler', 'noName', 'twoNumbers'],
  finishButton: ['shown', 'missing', 'disabled'],
  finishDialog: [
    'right',
    'price3',
    'otherOrders',
    'twoNumbers',
    'extraSection',
    'twice',
    'noUse',
    'useDisabled',
    'absent',
  ],
  use: ['works', 'ignored', 'slow'],
} as const;
