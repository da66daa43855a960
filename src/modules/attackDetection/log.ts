/*
 * Names the worker and its two loggers, one for sidebar snapshots.
 */
import { createLogger } from '../../logging/logger.ts';

export const WORKER_NAME = '🛡️ ATTACK DETECTION';

export const log = createLogger('ATTACK DETECTION', '🛡️');
export const snapshotLog = createLogger('ATTACK SNAPSHOT (sidebar DOM)', '🔎');
