/*
 * Gives the Polish time phrases for a run due after a break and for one due now.
 */
import type { farmRun as english } from '../en/farmRun.ts';

/**
 * The keys begin with `execution` and `hero`, so a key's prefix does not tell which module holds
 * it.
 */
export const farmRun: Record<keyof typeof english, string> = {
  'execution.ahead.afterBreak': 'po przerwie, {{time}}',
  'hero.schedule.now': 'teraz',
};
