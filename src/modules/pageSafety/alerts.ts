/*
 * Defines the alerts for a game page that is covered, lost or signed out, as plain constants. Each
 * has a key of its own and pairs the kind for its start with a kind for its end. The session
 * alerts carry a text in Ukrainian and English with a bold headline, and the attack detection ones
 * carry none.
 */
import type { AlertDefinition } from './ownerAlert.ts';

const PAGE_COVER_ALERT_KEY = 'session:pageCovered';
const PAGE_COVER_FLAP_ALERT_KEY = 'session:pageCoverFlapping';

/** What stays to be seen when the bot is stopped under a cover. */
export const STOPPED_WHILE_COVERED_KIND = 'pageCoveredStopped';

/**
 * The parts are joined by line breaks, so the empty one sets the headline apart from the text.
 */
export const PAGE_COVERED: AlertDefinition = {
  key: PAGE_COVER_ALERT_KEY,
  module: 'session',
  level: 'error',
  kind: 'pageCovered',
  clearedKind: 'pageCoverCleared',
  message: [
    '🧱 <b>Гра показала вікно перевірки</b> (The game shows a verification window)',
    '',
    'Бот зупинив усі дії й не бачить атак. Натисніть кнопку в браузері.',
    'All actions are stopped and attacks go unseen. Press the button in the browser.',
  ].join('\n'),
};

export const PAGE_COVER_FLAPPING: AlertDefinition = {
  key: PAGE_COVER_FLAP_ALERT_KEY,
  module: 'session',
  level: 'error',
  kind: 'pageCoverFlapping',
  clearedKind: 'pageCoverFlappingCleared',
  message: [
    '🧱 <b>Сторінка гри знову й знову блокує натискання</b> (The game page keeps blocking clicks)',
    '',
    'Перевірте браузер. Check the browser.',
  ].join('\n'),
};

export const PAGE_LOST: AlertDefinition = {
  key: 'session:pageLost',
  module: 'session',
  level: 'error',
  kind: 'pageLost',
  clearedKind: 'pageRestored',
  message: [
    '🧭 <b>Сторінка гри недоступна</b> (The game page is unavailable)',
    '',
    'Модулі стоять, атак не видно. Перевірте браузер та інтернет.',
    'The modules stand still and attacks go unseen. Check the browser and the internet.',
  ].join('\n'),
};

/**
 * Kept apart from PAGE_LOST because the remedy differs: here the owner has to sign in, there to
 * check the browser and the connection.
 */
export const SESSION_LOST: AlertDefinition = {
  key: 'session:sessionLost',
  module: 'session',
  level: 'error',
  kind: 'sessionLost',
  clearedKind: 'sessionRestored',
  message: [
    '🔑 <b>Бот не може повернутися в гру</b> (The bot can’t get back into the game)',
    '',
    'Модулі стоять, атак не видно. Увійдіть у гру у вікні бота.',
    'The modules stand still and attacks go unseen. Sign in to the game in the bot’s window.',
  ].join('\n'),
};

/**
 * Without a message, so whoever reads the definition has to cope with its absence.
 */
export const BLIND_WHILE_COVERED: AlertDefinition = {
  key: 'attackDetection:blind',
  module: 'attackDetection',
  level: 'warning',
  kind: 'blind',
  clearedKind: 'blindCleared',
};

/**
 * The spread comes first so that the key and kind below replace the copied ones. The clearedKind
 * is inherited, so both blind alerts end as 'blindCleared'.
 */
export const BLIND_WHILE_LOST: AlertDefinition = {
  ...BLIND_WHILE_COVERED,
  key: 'attackDetection:blindPageLost',
  kind: 'blindPageLost',
};
