/*
 * Explains in Ukrainian why a command, mostly a module switch, was refused. No text has a
 * placeholder, so each must be complete as it stands.
 */
import type { command as english } from '../en/command.ts';

/**
 * Keep the near neighbours apart: sharedUnreachable says the link is down and nothing changed,
 * while sharedUnavailable says the server lacks shared control and the switch acts on this device
 * alone. Under sharedPending, modules can still be turned off, but not on.
 */
export const command: Record<keyof typeof english, string> = {
  'command.refusal.sharedPending': 'Спільний акаунт ще не підтверджено, тому модулі поки можна лише вимикати.',
  'command.refusal.sharedConflict':
    'Налаштування змінено на іншому пристрої. Показано поточний стан; якщо ваша зміна ще потрібна, внесіть її знову.',
  'command.refusal.sharedNotPermitted': 'Власник не дозволив вам змінювати спільні налаштування та модулі.',
  'command.refusal.sharedUnreachable':
    'Немає зв’язку зі спільним акаунтом, тому нічого не змінилося. «Зупинити бота» і далі зупиняє цей пристрій.',
  'command.refusal.sharedUnavailable':
    'На цьому сервері ще немає спільного керування модулями; перемикач діє лише на цьому пристрої.',
  'command.refusal.sharedFailed': 'Не вдалося змінити спільний стан модулів.',
  'command.refusal.botNotReady': 'Спершу запустіть бота на цьому пристрої.',
  'command.refusal.executorNotHeld':
    'Цей пристрій не є активним виконавцем. Грає лише активний виконавець; передати керування можна на сторінці DUAL.',
  'command.refusal.notReady': 'Застосунок ще не готовий до гри (сховище або запуск ще не завершено).',
  'command.refusal.moduleUnsupported': 'Сервер TALOVEN ще не підтримує цей модуль, тому він залишається вимкненим.',
};
