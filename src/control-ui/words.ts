import type { Status } from './api.ts';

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
  'confirmation-required':
    'This costs gold, and the daily limit does not cover it. Start once without --headless and set one that does, under "NPC Exchange".',
};

/** Said in place of the error's own message. */
const STOPPAGES: Readonly<Record<string, string>> = {
  'login-refused': 'The game refused the user name or the password. Correct them and start the program again.',
  'lobby-login-required': 'The game wants you to sign in by hand: start once without --headless.',
  'world-selection-required': 'No game world is chosen: start once without --headless.',
  'gameplay-blocked-executor-not-held': 'This device has no control of the account.',
};

export function describeRefusal(reason: string, message?: string | null): string {
  return message || REFUSALS[reason] || `Refused: ${inWords(reason)}.`;
}

/** Why the bot does not play; empty while nothing has gone wrong. */
export function describeStoppage({ state, reason, lastError }: Status['bot']): string {
  if (!reason) return (state === 'error' && lastError) || '';
  // Behind a colon stands a code of the control plane.
  return STOPPAGES[reason.replace(/:.*/, '')] ?? lastError ?? `The bot does not play: ${inWords(reason)}.`;
}

export function inWords(code: string): string {
  return code.replaceAll('-', ' ').toLowerCase();
}

/** The time left as minutes and seconds, with hours where there are any. */
export function countdown(until: number): string {
  const seconds = Math.max(0, Math.ceil((until - Date.now()) / 1_000));
  const parts = [Math.floor(seconds / 3_600), Math.floor(seconds / 60) % 60, seconds % 60];
  const shown = parts[0] ? parts : parts.slice(1);
  return shown.map((part, index) => String(part).padStart(index === 0 ? 1 : 2, '0')).join(':');
}

/** Touches only what has changed. */
export function setText(element: Element | null, text: string): void {
  if (element && element.textContent !== text) element.textContent = text;
}
