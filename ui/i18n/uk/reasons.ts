import type { reasons as english } from '../en/reasons.ts';

export const reasons: Record<keyof typeof english, string> = {
  'game.practice': 'Тренувальний світ',
  'game.real': 'Справжня гра',
  'game.wayToRealAccount': 'Як грати власним акаунтом?',
  'game.wayToRealAccountSteps':
    'Запишіть TRAVIAN_USERNAME і TRAVIAN_PASSWORD у файл .env у теці програми й запустіть її знову. Запустіть бота, увійдіть вручну у вікні гри, запустіть бота ще раз і виберіть свій світ.',
  'reason.farmWorkerInFlight': 'Фарм уже надсилає набіги.',
  'reason.worldSelected': 'Вибрано інший світ; із нього ще нічого не прочитано.',
  'reason.botNotReady': 'Спершу запустіть бота на цьому пристрої.',
  'reason.botNotRunning': 'Бот не працює.',
  'reason.commandInProgress': 'Ще виконується інша команда.',
  'reason.lobbyUnreachable': 'Гра недоступна. Перевірте мережу й проксі та запустіть знову.',
  'reason.lobbyLoginRequired': 'Увійдіть вручну у вікні гри, а тоді запустіть бота знову.',
  'reason.pageNotRecognised': 'У вікні гри немає ні лобі, ні вашого світу. Погляньте на нього й запустіть знову.',
  'reason.worldSelectionRequired': 'Виберіть світ для гри.',
  'reason.selectedWorldNotSaved': 'Не вдалося зберегти вибраний світ. Перевірте теку даних.',
  'reason.selectedWorldNotListed': 'У лобі немає вибраного світу.',
  'reason.worldEntryFailed': 'Із лобі не вдалося ввійти у світ.',
  'reason.enteredWorldHostMismatch': 'Відкрився не той світ; його одразу залишено.',
  'reason.loginCredentialsMissing': "Світ вимагає входу, але ім'я та пароль не задано.",
  'reason.loginFormNotFound': 'Форма входу у світ неповна.',
  'reason.loginInputFailed': 'Не вдалося заповнити форму входу.',
  'reason.loginNotAnswered': 'Світ не відповів на вхід вчасно.',
  'reason.loginRefused': "Гра не прийняла ім'я або пароль. Виправте їх у .env і запустіть програму знову.",
  'reason.loginFailed': 'Після входу світ не відкрився.',
  'reason.browserGone':
    'Вікно гри закрито або воно аварійно завершилося. Запустіть бота знову й не закривайте це вікно.',
  'game.statsLabel': 'Сеанс і ресурси',
};
