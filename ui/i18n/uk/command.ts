import type { command as english } from '../en/command.ts';

export const command: Record<keyof typeof english, string> = {
  'command.refusal.sharedPending': 'Спільний акаунт ще не підтверджено, тому модулі поки можна лише вимикати.',
  'command.refusal.sharedConflict':
    'Налаштування змінено на іншому пристрої. Показано поточний стан; якщо ваша зміна ще потрібна, внесіть її знову.',
  'command.refusal.sharedNotPermitted': 'OWNER не дозволив вам змінювати спільні налаштування та модулі.',
  'command.refusal.sharedUnreachable':
    'Немає зв’язку зі спільним акаунтом, тому нічого не змінилося. «Зупинити бота» і далі зупиняє цей пристрій.',
  'command.refusal.sharedUnavailable':
    'На цьому сервері ще немає спільного керування модулями; перемикач діє лише на цьому пристрої.',
  'command.refusal.sharedFailed': 'Не вдалося змінити спільний стан модулів.',
  'command.refusal.botNotReady': 'Спершу запустіть бота на цьому пристрої.',
  'command.refusal.executorNotHeld':
    'Зараз грає інший пристрій. Грає лише той, що має керування; перейняти його можна на сторінці DUAL.',
  'command.refusal.notReady': 'Застосунок ще не готовий до гри (сховище або запуск ще не завершено).',
  'command.refusal.moduleUnsupported': 'Сервер TALOVEN ще не підтримує цей модуль, тому він залишається вимкненим.',
};
