import type { confirmations as english } from '../en/confirmations.ts';

export const confirmations: Record<keyof typeof english, string> = {
  'dual.common.unknown': 'невідомо',
  'dual.confirm.cancel': 'Скасувати',
  'dual.confirm.memberOnDevice': '{{member}} на {{device}}',
  'dual.confirm.nobody': 'ніхто',
  'dual.confirm.transfer.title': 'Передати керування?',
  'dual.confirm.transfer.current': 'Зараз грає: {{current}}',
  'dual.confirm.transfer.target': 'Далі грає: {{target}}',
  'dual.confirm.transfer.prepareShared':
    'Перед передачею акаунт перейде на спільне керування, щоб власник і вибрані пристрої DUAL могли чергуватися.',
  'dual.confirm.transfer.prepareEligible': '{{member}} отримає право перебирати керування.',
  'dual.confirm.transfer.consequence':
    'Пристрій, який зараз грає, втратить керування. Він припинить гру під час наступної перевірки, найпізніше коли сплине його строк, а новий чекатиме до того часу (приблизно до 2 хвилин), перш ніж почати. Згода теперішнього пристрою не потрібна.',
  'dual.confirm.transfer.confirm': 'Передати керування',
  'dual.confirm.release.title': 'Примусово звільнити керування?',
  'dual.confirm.release.consequence':
    'Пристрій, який зараз грає, одразу втратить керування й припинить гру під час наступної перевірки. Ніхто не гратиме, доки хтось не перебере керування.',
  'dual.confirm.release.confirm': 'Примусово звільнити',
  'dual.confirm.revoke.title': 'Вилучити цього учасника?',
  'dual.confirm.revoke.body':
    '{{member}} втратить доступ до цього спільного акаунта на всіх пристроях. Якщо учасник зараз грає, гру буде припинено.',
  'dual.confirm.revoke.confirm': 'Вилучити учасника',
  'dual.confirm.leave.title': 'Вийти зі спільного акаунта?',
  'dual.confirm.leave.current': 'Спільний акаунт: {{workspace}}',
  'dual.confirm.leave.body':
    'Ви втратите доступ до: спільних налаштувань, цього робочого простору, керування грою. Якщо ви зараз граєте, TALOVEN спершу припинить гру.',
  'dual.confirm.leave.noPrevious': 'Після цього цю інсталяцію не буде пов’язано з жодним спільним акаунтом.',
  'dual.confirm.leave.confirm': 'Вийти зі спільного акаунта',
  'dual.confirm.disable.title': 'Вимкнути спільний доступ?',
  'dual.confirm.disable.body':
    'Це забере доступ у всіх учасників DUAL, зупинить кожен пристрій DUAL, що грає, і залишить керування цим робочим простором лише OWNER.',
  'dual.confirm.disable.keeps': 'Спільні налаштування та дані вашого акаунта збережуться.',
  'dual.confirm.disable.confirm': 'Вимкнути спільний доступ',
  'web.confirm.disable.title': 'Вимкнути вхід через веб?',
  'web.confirm.disable.body':
    'Ім’я користувача й пароль для вебу перестануть діяти, а кожен браузер, у якому виконано вхід, одразу вийде. Новий пароль можна задати пізніше.',
  'web.confirm.disable.confirm': 'Вимкнути вхід через веб',
  'web.confirm.viewOff.title': 'Вимкнути перегляд через веб?',
  'web.confirm.viewOff.body':
    'Кожен браузер зараз вийде (увійшли: {{active}}, чекають на дозвіл: {{pending}}). Повторне ввімкнення перегляду нікого з них не поверне.',
  'web.confirm.viewOff.confirm': 'Вимкнути й вийти',
  'web.confirm.signOutAll.title': 'Вийти в усіх браузерах?',
  'web.confirm.signOutAll.body':
    'Кожен браузер, у якому виконано вхід, і кожен вхід, що чекає на дозвіл, завершиться зараз. Після цього браузеру потрібні пароль і новий дозвіл на цьому комп’ютері.',
  'web.confirm.signOutAll.confirm': 'Вийти в усіх браузерах',
  'web.confirm.totpOff.title': 'Вимкнути двоетапну перевірку?',
  'web.confirm.totpOff.body':
    'Тоді веб вимагатиме лише пароль і дозвіл для нового браузера на цьому комп’ютері. Ваші коди відновлення перестануть діяти.',
  'web.confirm.totpOff.confirm': 'Вимкнути',
  'web.confirm.recoveryCodes.title': 'Створити нові коди відновлення?',
  'web.confirm.recoveryCodes.body':
    'Усі попередні коди відновлення одразу перестануть діяти. 10 нових кодів буде показано лише один раз.',
  'web.confirm.recoveryCodes.confirm': 'Створити нові коди',
  'web.confirm.memberTotp.title': 'Скинути двоетапну перевірку учасника?',
  'web.confirm.memberTotp.body':
    'Доки учасник не налаштує її знову, веб вимагатиме від нього лише пароль і дозвіл на його власному комп’ютері. Браузери, у яких виконано вхід, залишаться: щоб це змінити, виведіть браузери учасника.',
  'web.confirm.memberTotp.confirm': 'Скинути 2FA',
};
