/*
 * Creates one logger, tagged HERO, for its importers to share.
 */
import { createLogger } from '../../logging/logger.ts';

export const heroLog = createLogger('HERO', '🦸');
