import { createLogger } from '../../logging/logger.ts';

export const log = createLogger('ANDROID', '📱');
