/** Writes a module's lines as an emoji, its label, a bar and the message. */
export type Logger = {
  info(message: string, emoji?: string): void;
  warn(message: string, emoji?: string): void;
  error(message: string, emoji?: string): void;
  debug(message: string, emoji?: string): void;
};

export function createLogger(label: string, ownEmoji: string): Logger {
  return {
    info: (message, emoji = ownEmoji) => console.log(`${emoji} ${label} | ${message}`),
    warn: (message, emoji = '⚠️') => console.warn(`${emoji} ${label} | ${message}`),
    error: (message, emoji = '❌') => console.error(`${emoji} ${label} | ${message}`),
    debug: (message, emoji = ownEmoji) => console.debug(`${emoji} ${label} | ${message}`),
  };
}
