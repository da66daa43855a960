/*
 * Two schedule phrases, stored under execution and hero keys.
 */
import type { farmRun as english } from '../en/farmRun.ts';

export const farmRun: Record<keyof typeof english, string> = {
  'execution.ahead.afterBreak': 'після перерви, {{time}}',
  'hero.schedule.now': 'зараз',
};
