/**
 * Words when something happens: after a break, or right now.
 */
export const farmRun = {
  'execution.ahead.afterBreak': 'after the break, {{time}}',
  'hero.schedule.now': 'now',
};
