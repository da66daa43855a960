/*
 * Ukrainian wording for the settings forms: saving, resetting and dropping changes, plus the
 * notices for settings shared by several devices. The import is type-only, so the English table
 * lends its keys to the compiler and no text at run time.
 */
import type { settings as english } from '../en/settings.ts';

/**
 * A key of the English table that is left out here does not compile. Only the keys are checked, so
 * {{losses}} has to be kept letter for letter by hand.
 */
export const settings: Record<keyof typeof english, string> = {
  'settings.save': 'Зберегти зміни',
  'settings.reset': 'Повернути типові',
  'settings.unsaved': 'є незбережені зміни',
  'settings.drop': 'Відкинути зміни',
  'settings.resetAsk.title': 'Повернути ці налаштування до типових?',
  'settings.resetAsk.body': 'Кожне налаштування цієї форми отримає типове значення.',
  'settings.resetAsk.losses': 'Буде втрачено: {{losses}}.',
  'sharedSettings.changedElsewhere': 'Налаштування змінено на іншому пристрої.',
  'sharedSettings.reload': 'Завантажити знову',
  'sharedSettings.reapply': 'Застосувати мою зміну',
  'sharedSettings.unreachable': 'Немає зв’язку зі спільним акаунтом. Нічого не збережено.',
  'sharedSettings.publishFailed': 'Не вдалося зберегти спільні налаштування. Нічого не збережено.',
  'sharedSettings.worldUnavailable':
    'Ці налаштування належать до ігрового світу спільного акаунта, а цей пристрій ще не може його підтвердити. Нічого не збережено.',
};
