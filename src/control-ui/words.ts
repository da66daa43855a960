const REFUSALS: Readonly<Record<string, string>> = {
  unreachable: 'The bot does not answer.',
  'bot-not-ready': 'Only while the bot is running.',
  'no-active-page': 'The game page is not open.',
  'villages-not-ready': 'The village list is not read yet.',
  'command-in-progress': 'Another command is still at work.',
  'already-running': 'This is running already.',
  'farm-worker-in-flight': 'The farm is sending right now.',
  'farm-sent-recently': 'The farm was sent a moment ago.',
  'dodge-reserved': 'The game page is kept free for a dodge.',
  'inspection-mode-active': 'Inspection mode only looks: nothing can be changed.',
  'confirmation-required': 'This costs gold: confirm it on the control page of the app.',
};

export function describeRefusal(reason: string, message?: string | null): string {
  return message || REFUSALS[reason] || `Refused: ${reason.replaceAll('-', ' ')}.`;
}

/** The time left as minutes and seconds, with hours where there are any. */
export function countdown(until: number, now = Date.now()): string {
  const seconds = Math.max(0, Math.ceil((until - now) / 1_000));
  const parts = [Math.floor(seconds / 3_600), Math.floor(seconds / 60) % 60, seconds % 60];
  const shown = parts[0] ? parts : parts.slice(1);
  return shown.map((part, index) => String(part).padStart(index === 0 ? 1 : 2, '0')).join(':');
}

/** Touches only what has changed. */
export function setText(element: Element | null, text: string): void {
  if (element && element.textContent !== text) element.textContent = text;
}
