/*
 * Gives market code one logger and one way of naming a village.
 */
import { createLogger } from '../../logging/logger.ts';

export const MARKET_LOG = '🏪 MARKET';

const logger = createLogger('MARKET', '🏪');

export const log = (message: string): void => logger.info(message);

export const warn = (message: string): void => logger.warn(message, '🏪');

/**
 * An empty name falls back to the id too.
 */
export function villageLabel({ id, name }: { id: string; name: string | null }): string {
  return name || id;
}
