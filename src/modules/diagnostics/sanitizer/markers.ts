export const REDACTED = '[REDACTED]';
export const CIRCULAR = '[CIRCULAR]';
export const MAX_DEPTH_REACHED = '[MAX_DEPTH]';
export const UNREADABLE = '[UNREADABLE]';
export const UNSERIALIZABLE = '[UNSERIALIZABLE]';
export const BINARY = '[BINARY]';
export const TRUNCATED_SUFFIX = '…[TRUNCATED]';
export const TRUNCATED_KEYS_FIELD = '__truncatedKeys';
