/*
 * Holds the wording of dialogs that ask before a step with lasting effects: handing over or
 * releasing control, removing a member, leaving or ending sharing, web sign-in changes, browser
 * approval and closing the window. Most dialogs follow one pattern of title, body and confirm,
 * with the confirm label repeating the action instead of a bare yes. The bodies make promises
 * about what happens next, so a change in behaviour elsewhere also needs a change here. Figures
 * such as the 2 minute wait and the 10 recovery codes are typed into the text and follow no
 * setting.
 */
import type { confirmations as english } from '../en/confirmations.ts';

/**
 * Lowercase pieces fill slots in longer lines: nobody fits the current slot, giving "Зараз грає:
 * ніхто", and memberOnDevice joins a member and a device for the same kind of place. Transfer and
 * release differ in a way the texts must keep: after a transfer the new device waits until the old
 * one has stopped, whereas after a release nobody plays until someone takes over. Resetting a
 * member's two-step check leaves signed-in browsers signed in, unlike viewOff and signOutAll.
 * Counts follow a colon, as in "увійшли: 3", so no noun has to agree with them.
 */
export const confirmations: Record<keyof typeof english, string> = {
  'dual.common.unknown': 'невідомо',
  'dual.confirm.cancel': 'Скасувати',
  'dual.confirm.memberOnDevice': '{{member}} на {{device}}',
  'dual.confirm.nobody': 'ніхто',
  'dual.confirm.transfer.title': 'Передати керування?',
  'dual.confirm.transfer.current': 'Зараз грає: {{current}}',
  'dual.confirm.transfer.target': 'Далі гратиме: {{target}}',
  'dual.confirm.transfer.prepareShared':
    'Перед передачею акаунт перейде на спільне керування, щоб власник і вибрані пристрої DUAL могли чергуватися.',
  'dual.confirm.transfer.prepareEligible': '{{member}} зможе переймати керування.',
  'dual.confirm.transfer.consequence':
    'Пристрій, який зараз грає, втратить керування. Він припинить гру під час наступної перевірки, щонайпізніше коли закінчиться його строк. Новий пристрій чекатиме до цього моменту (приблизно до 2 хвилин) і лише тоді почне. Згода теперішнього пристрою не потрібна.',
  'dual.confirm.transfer.confirm': 'Передати керування',
  'dual.confirm.release.title': 'Примусово звільнити керування?',
  'dual.confirm.release.consequence':
    'Пристрій, який зараз грає, одразу втратить керування й припинить гру під час наступної перевірки. Ніхто не гратиме, доки хтось не перейме керування.',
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
    'Усі учасники DUAL втратять доступ, кожен пристрій DUAL, що грає, зупиниться, а керувати цим робочим простором зможе лише власник.',
  'dual.confirm.disable.switchesOff':
    'На цьому пристрої також вимкнуться всі модулі, зокрема Attack Detection і AutoDodge. Потрібні потім увімкніть знову.',
  'dual.confirm.disable.keeps': 'Спільні налаштування та дані вашого акаунта збережуться.',
  'dual.confirm.disable.confirm': 'Вимкнути спільний доступ',
  'web.confirm.disable.title': 'Вимкнути вхід із вебу?',
  'web.confirm.disable.body':
    'Ім’я користувача й пароль для входу з вебу перестануть діяти, і в усіх браузерах одразу буде виконано вихід. Новий пароль можна задати пізніше.',
  'web.confirm.disable.confirm': 'Вимкнути вхід із вебу',
  'web.confirm.viewOff.title': 'Вимкнути перегляд із вебу?',
  'web.confirm.viewOff.body':
    'Зараз в усіх браузерах буде виконано вихід (увійшли: {{active}}, чекають на схвалення: {{pending}}). Якщо знову ввімкнути перегляд, входити доведеться заново.',
  'web.confirm.viewOff.confirm': 'Вимкнути й вийти',
  'web.confirm.signOutAll.title': 'Вийти з усіх браузерів?',
  'web.confirm.signOutAll.body':
    'Зараз завершаться сесії в усіх браузерах і всі входи, що чекають на схвалення. Після цього браузеру потрібні пароль і нове схвалення на цьому комп’ютері.',
  'web.confirm.signOutAll.confirm': 'Вийти з усіх браузерів',
  'web.confirm.totpOff.title': 'Вимкнути двоетапну перевірку?',
  'web.confirm.totpOff.body':
    'Для входу із вебу тоді потрібні лише пароль і схвалення нового браузера на цьому комп’ютері. Ваші коди відновлення перестануть діяти.',
  'web.confirm.totpOff.confirm': 'Вимкнути',
  'web.confirm.recoveryCodes.title': 'Створити нові коди відновлення?',
  'web.confirm.recoveryCodes.body':
    'Усі попередні коди відновлення одразу перестануть діяти. 10 нових кодів буде показано лише один раз.',
  'web.confirm.recoveryCodes.confirm': 'Створити нові коди',
  'web.confirm.memberTotp.title': 'Скинути двоетапну перевірку учасника?',
  'web.confirm.memberTotp.body':
    'Доки учасник не налаштує її знову, для входу із вебу йому потрібні лише пароль і схвалення на його власному комп’ютері. Браузери, у яких вхід уже виконано, залишаться в системі: щоб вийти й там, завершіть сесії учасника.',
  'web.confirm.memberTotp.confirm': 'Скинути 2FA',
  'web.review.title': 'Браузер просить увійти в TALOVEN',
  'web.review.browser': 'Браузер: {{browser}}',
  'web.review.requested': 'Запит надіслано о {{time}}',
  'web.review.expires': 'Запит спливе приблизно за {{minutes}} хв (о {{time}}).',
  'web.review.warning': 'Схвалюйте, лише якщо саме зараз входите самі. Якщо ви не впізнаєте цей запит, відхиліть його.',
  'web.review.later': 'Вирішити пізніше',
  'web.review.deny': 'Відхилити',
  'web.review.approve': 'Схвалити',
  'web.review.undecided': 'Не вдалося ухвалити рішення щодо входу',
  'web.review.ok': 'Гаразд',
  'window.closing.title': 'Закрити вікно й зупинити бота?',
  'window.closing.body':
    'Бот грає, лише поки це вікно відкрите. Без нього ніхто не фармить, не будує й не виводить війська з-під атаки.',
  'window.closing.stay': 'Грати далі',
  'window.closing.confirm': 'Зупинити й закрити',
};
