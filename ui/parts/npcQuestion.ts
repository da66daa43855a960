/*
 * Builds the question's body from the reason for the objection and adds a price if a number is
 * found.
 */
import type { NpcExchangeStatus } from '../../src/control/npcExchangeReadOut.ts';
import type { TextKey } from '../i18n/dictionaries.ts';
import { translate } from '../i18n/translate.ts';
import { fieldsOf } from './fields.ts';
import { isNumber } from './format.ts';

/**
 * Any reason that isn't listed, a missing one included, gets the text about no limit.
 */
const BODY_KEYS = new Map<unknown, TextKey>([
  ['ledger-unreadable', 'npc.confirmNow.ledgerUnreadableBody'],
  ['daily-limit-reached', 'npc.confirmNow.limitReachedBody'],
]);

/** What the owner is asked where the gold budget objects, with the price once the game has shown one. */
export function describeNpcQuestion(decision: unknown, exchange: NpcExchangeStatus | undefined): string {
  const { reason, projectedSpend } = fieldsOf(decision);
  const body = translate(BODY_KEYS.get(reason) ?? 'npc.confirmNow.noLimitBody');
  const earlier = [exchange?.manual.lastResult, exchange?.automatic.lastResult].map((run) => fieldsOf(run).goldCost);
  // The order decides: a projected spend of 3 wins over an earlier cost of 5, and a manual run's
  // cost over an automatic one's.
  const gold = [projectedSpend, ...earlier].find(isNumber);
  return gold === undefined ? body : `${body} ${translate('npc.confirmNow.price', { gold })}`;
}
