/*
 * Explains in Ukrainian why the bot didn't start, stopped or skipped an action, and adds the texts
 * that tell a practice world from the real game. The reasons roughly follow a start: browser and
 * proxy, Lobby, choice of world, entry, login, then farming. None has a placeholder, so the
 * wording can't carry run details; commandFailed and runFailed send the reader to the technical
 * log instead. Most others name the user's next step, which has to match what the app really
 * needs.
 */
import type { reasons as english } from '../en/reasons.ts';

/**
 * Uppercase setting names, .env and the SingletonLock path are literal and must not be translated,
 * since users copy them. Login cases need different remedies: lobbyLoginRequired asks for a manual
 * login in the game window, loginRefused for corrected values in .env and a restart.
 * browserProfileInUse tells the user to close the other process, while browserProfileLocked allows
 * deleting the lock only when no browser on any computer uses the profile; dropping that condition
 * could lead someone to remove a lock still in use.
 */
export const reasons: Record<keyof typeof english, string> = {
  'game.practice': 'Тренувальний світ',
  'game.real': 'Справжня гра',
  'game.wayToRealAccount': 'Як грати власним акаунтом?',
  'game.wayToRealAccountSteps':
    'Запишіть TRAVIAN_USERNAME і TRAVIAN_PASSWORD у файл .env у теці застосунку й запустіть його знову. Натисніть «Запустити бота», увійдіть вручну у вікні гри, ще раз натисніть «Запустити бота» й виберіть свій світ.',
  'reason.farmWorkerInFlight': 'Фарм уже надсилає набіги.',
  'reason.worldSelected': 'Із цього світу ще нічого не прочитано.',
  'reason.botNotReady': 'Спершу запустіть бота на цьому пристрої.',
  'reason.botNotRunning': 'Бот не працює.',
  'reason.commandInProgress': 'Ще виконується інша команда.',
  'reason.lobbyUnreachable': 'Гра недоступна. Перевірте мережу й проксі та запустіть знову.',
  'reason.lobbyLoginRequired': 'Увійдіть вручну у вікні гри, а тоді запустіть бота знову.',
  'reason.pageNotRecognised': 'У вікні гри немає ні Lobby, ні вашого світу. Погляньте на нього й запустіть бота знову.',
  'reason.worldSelectionRequired': 'Виберіть світ для гри.',
  'reason.selectedWorldNotSaved': 'Не вдалося зберегти вибраний світ. Перевірте теку даних.',
  'reason.selectedWorldNotListed': 'У Lobby немає вибраного світу.',
  'reason.worldEntryFailed': 'Із Lobby не вдалося ввійти у світ.',
  'reason.enteredWorldHostMismatch': 'Відкрився не той світ; його одразу залишено.',
  'reason.loginCredentialsMissing': 'Світ вимагає входу, але ім’я та пароль не задано.',
  'reason.loginFormNotFound': 'Форма входу у світ неповна.',
  'reason.loginInputFailed': 'Не вдалося заповнити форму входу.',
  'reason.loginNotAnswered': 'Світ не відповів на вхід вчасно.',
  'reason.loginRefused': 'Гра не прийняла ім’я або пароль. Виправте їх у .env і запустіть застосунок знову.',
  'reason.loginFailed': 'Після входу світ не відкрився.',
  'reason.browserGone':
    'Вікно гри закрито або воно аварійно завершилося. Запустіть бота знову й не закривайте це вікно.',
  'game.statsLabel': 'Сесія й ресурси',
  'reason.noActivePage': 'Сторінку гри не відкрито.',
  'reason.villagesNotReady': 'Список сіл ще завантажується. Спробуйте за мить.',
  'reason.commandFailed': 'Команду не виконано. Подробиці — у технічному журналі.',
  'reason.gameplayGateUnavailable': 'Не вдалося перевірити, чи може цей пристрій грати, тому нічого не зроблено.',
  'reason.alreadyRunning': 'Це вже виконується.',
  'reason.cancelled': 'Черга на сторінці гри до цього не дійшла; нічого не зроблено.',
  'reason.farmSentRecently': 'Фарм-листи надіслано менш ніж хвилину тому.',
  'reason.observerMode': 'Бот налаштований лише спостерігати, тому не надсилає фарм-листів.',
  'reason.noEnabledVillage': 'Жодне село не ввімкнено.',
  'reason.farmNotAllowed': 'Нічого не надіслано: бот зупинився або цей пристрій більше не може грати.',
  'reason.sessionInvalid': 'Бот не ввійшов у гру. Погляньте на вікно гри.',
  'reason.confirmationRequired': 'Обміну не було: витрата цього золота потребує вашого підтвердження.',
  'reason.browserMissing':
    'Не знайдено браузера для гри. Встановіть Chromium, Chrome чи Edge або вкажіть браузер у TALOVEN_BROWSER.',
  'reason.browserProfileInUse':
    'Профіль браузера зайнятий іншим процесом. Спершу закрийте той браузер або бота, якому він належить.',
  'reason.browserProfileLocked':
    'Профіль браузера заблоковано. Якщо ним не користується жоден браузер на жодному комп’ютері, видаліть profiles/travian_session/SingletonLock у теці даних.',
  'reason.browserWithoutSandbox':
    'Браузер не має придатної пісочниці. Встановіть її пакет або Chrome чи Edge для своєї системи.',
  'reason.browserWithoutDisplay': 'Немає екрана, на якому можна відкрити браузер.',
  'reason.proxyUnusable': 'Браузер не запущено, бо його проксі не працює. Перевірте його на екрані «Система».',
  'reason.runFailed': 'Бота зупинила помилка. Подробиці — у технічному журналі.',
};
