/**
 * Words the banner that appears when the game page is covered, from first suspicion to resuming or
 * stopping. The duration is a text of its own that fits into the "since" line: 75 minutes split
 * into 1 and 15 give "1 h 15 min", and with a start of 14:05 the banner reads "Since 14:05 (1 h 15
 * min)".
 */
export const pageCover = {
  'pageCover.banner.badge': 'Attention',
  'pageCover.banner.covered': 'The game shows a verification window — press the button in the browser.',
  'pageCover.banner.suspected': 'The game page seems to be covered — the bot stopped its actions and is checking…',
  'pageCover.banner.resuming': 'The window is gone — attack check first, then work resumes.',
  'pageCover.banner.flapping': 'The game page keeps blocking clicks — check the browser.',
  'pageCover.banner.stopped': 'The bot stopped while the page was covered.',
  'pageCover.banner.blind': 'Attack Detection cannot see attacks',
  'pageCover.banner.telegramNotDelivered': 'Telegram not delivered',
  'pageCover.banner.since': 'Since {{time}} ({{duration}})',
  'pageCover.banner.durationMinutes': '{{minutes}} min',
  'pageCover.banner.durationHours': '{{hours}} h {{minutes}} min',
};
