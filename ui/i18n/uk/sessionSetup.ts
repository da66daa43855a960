/*
 * Texts for choosing a game world when the Lobby account offers several or the saved one can't be
 * used. Beside the buttons and errors there are two explanatory groups: diagnosis tells how the
 * search for worlds ended, and worldContext why the saved world wasn't taken. Each group has an
 * unknown entry that shows the raw reason, for results without a sentence of their own.
 */
import type { sessionSetup as english } from '../en/sessionSetup.ts';

/**
 * The diagnosis texts separate a list that was present but empty, a page without a list, and a
 * list that didn't load in time. With matched 2 and cards 3, ok reads "придатних карток 2 із 3".
 * pageUnavailable has no url slot, unlike most of its neighbours. In worldContext, hostMismatch
 * concerns the world saved on the computer, enteredHostMismatch the one that actually opened.
 * openWorldByHand quotes the retryButton label, so change them together.
 */
export const sessionSetup: Record<keyof typeof english, string> = {
  'sessionSetup.title': 'Виберіть ігровий світ',
  'sessionSetup.subtitle': 'У вашому акаунті Travian Lobby кілька ігрових світів. Виберіть, у якому грати боту.',
  'sessionSetup.avatarLabel': 'Аватар',
  'sessionSetup.selectButton': 'Вибрати',
  'sessionSetup.continueButton': 'Продовжити',
  'sessionSetup.noWorlds': 'У цьому акаунті Lobby не знайдено ігрових світів.',
  'sessionSetup.errorGeneric': 'Не вдалося вибрати цей світ. Спробуйте ще раз.',
  'sessionSetup.retryButton': 'Шукати знову',
  'sessionSetup.cancelButton': 'Скасувати й зупинити',
  'sessionSetup.retryingLabel': 'Пошук…',
  'sessionSetup.cancellingLabel': 'Скасування…',
  'sessionSetup.roleLabel': 'Роль',
  'sessionSetup.discoveryFoundNoWorlds': 'Цього разу в Lobby не знайшлося світу, який можна вибрати.',
  'sessionSetup.openWorldByHand':
    'Відкрийте свій ігровий світ вручну у вікні гри, у вкладці з Lobby. Потім натисніть «Шукати знову».',
  'sessionSetup.errorRetryFailed': 'Повторний пошук світів не вдався. Спробуйте ще раз.',
  'sessionSetup.errorCancelFailed': 'Не вдалося коректно зупинити сесію. Спробуйте ще раз.',
  'sessionSetup.errorRefreshFailed': 'Не вдалося оновити стан. Він невдовзі оновиться сам.',
  'sessionSetup.diagnosis.ok': 'Пошук: список світів прочитано, придатних карток {{matched}} із {{cards}}, {{url}}.',
  'sessionSetup.diagnosis.worldListEmpty':
    'Пошук: список світів у Lobby був, але без жодного світу (карток: {{cards}}), {{url}}.',
  'sessionSetup.diagnosis.containerMissing': 'Пошук: на відкритій сторінці не було списку світів Lobby, {{url}}.',
  'sessionSetup.diagnosis.notSettled':
    'Пошук: список світів Lobby не встиг завантажитися (карток: {{cards}}), {{url}}.',
  'sessionSetup.diagnosis.pageUnavailable':
    'Пошук: сторінка браузера була недоступна, щоб прочитати список світів Lobby.',
  'sessionSetup.diagnosis.contextDestroyed': 'Пошук: сторінка Lobby змінилася, поки читався список світів, {{url}}.',
  'sessionSetup.diagnosis.evaluationFailed': 'Пошук: не вдалося прочитати список світів Lobby, {{url}}.',
  'sessionSetup.diagnosis.unavailable': 'Пошук: для цієї спроби немає пояснення.',
  'sessionSetup.diagnosis.unknown': 'Пошук: невідомий результат ({{reason}}).',
  'sessionSetup.worldContext.unbound':
    'Робочий простір: його ще не прив’язано до ігрового світу, тому світ треба вибрати тут.',
  'sessionSetup.worldContext.foreignWorkspace':
    'Робочий простір: світ, збережений на цьому комп’ютері, належить іншому робочому простору, тому його не використано.',
  'sessionSetup.worldContext.unscoped':
    'Робочий простір: не можна підтвердити, що збережений на цьому комп’ютері світ належить йому, тому його не використано.',
  'sessionSetup.worldContext.hostMismatch':
    'Робочий простір: він прив’язаний до {{boundHost}}, а на цьому комп’ютері збережено інший світ.',
  'sessionSetup.worldContext.enteredHostMismatch':
    'Робочий простір: відкрився не той світ, до якого він прив’язаний ({{boundHost}}). Виберіть той.',
  'sessionSetup.worldContext.unknown': 'Робочий простір: збережений світ не використано ({{reason}}).',
};
