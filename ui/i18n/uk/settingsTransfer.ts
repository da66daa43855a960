/*
 * Ukrainian wording for moving settings between computers through a file: the export, the
 * confirmation with its summary of the file, the import and the errors of both. The texts also
 * tell which values stay as they are because they are bound to a game world, and which ones take
 * effect at once. Several of them promise behaviour, such as the backup made before an import, the
 * switches left alone and the templates that are kept, so a change to the import itself may need
 * new wording here. The English table is imported for its keys alone.
 */
import type { settingsTransfer as english } from '../en/settingsTransfer.ts';

/**
 * The type compares keys, not the {{…}} names inside the values, so those must match what the
 * caller fills in. Counts stand after a colon because Ukrainian nouns change with the number: "для
 * сіл: 2" and "для сіл: 5" both read correctly, while a count before the noun would need "2 села"
 * but "5 сіл". The single village has its own key with the 1 written out. The two writeFailed
 * errors must stay distinct: one says that the earlier settings are back, the other that some may
 * not be and that the named backup has to be imported.
 */
export const settingsTransfer: Record<keyof typeof english, string> = {
  'settingsTransfer.title': 'Перенесення налаштувань',
  'settingsTransfer.intro':
    'Збережіть налаштування TALOVEN у файл або завантажте експортовані з іншого комп’ютера. Дані входу в Travian і сесія браузера ніколи не потрапляють у файл.',
  'settingsTransfer.export': 'Експортувати налаштування',
  'settingsTransfer.import': 'Імпортувати налаштування',
  'settingsTransfer.confirm.title': 'Імпортувати ці налаштування?',
  'settingsTransfer.confirm.file': 'Файл',
  'settingsTransfer.confirm.exportedAt': 'Експортовано',
  'settingsTransfer.confirm.appVersion': 'Експортовано з версії TALOVEN',
  'settingsTransfer.confirm.schemaVersion': 'Версія формату',
  'settingsTransfer.confirm.includes': 'Містить',
  'settingsTransfer.confirm.note':
    'Спершу буде створено резервну копію поточних налаштувань. Імпортовані значення діють одразу. Перемикачі фарму, NPC і AutoDodge на цьому комп’ютері не змінюються. Шаблони BUILD, які є лише на цьому комп’ютері, зберігаються.',
  'settingsTransfer.confirm.apply': 'Імпортувати ці налаштування',
  'settingsTransfer.confirm.cancel': 'Скасувати',
  'settingsTransfer.exportSuccess': 'Налаштування експортовано у {{filePath}}.',
  'settingsTransfer.importSuccess':
    'Налаштування імпортовано; перезапуск не потрібен. Попередні налаштування збережено як {{backupFileName}}.',
  'settingsTransfer.unknown': 'невідомо',
  'settingsTransfer.nothingChanged': 'Нічого не змінено.',
  'settingsTransfer.section.general': 'Загальні (мова)',
  'settingsTransfer.section.farm': 'Фарм',
  'settingsTransfer.section.npcExchange': 'Обмін NPC',
  'settingsTransfer.section.attackProtection': 'Захист від атак, AutoDodge і сповіщення',
  'settingsTransfer.section.buildTemplates': 'Шаблони BUILD',
  'settingsTransfer.section.buildTemplatesCount':
    'Шаблони BUILD: {{total}} (нових: {{added}}, замінять шаблон із тим самим ID: {{replaced}})',
  'settingsTransfer.section.buildTemplatesEmpty': 'Шаблони BUILD: у цьому файлі немає',
  'settingsTransfer.error.fileTooLarge': 'Цей файл завеликий для файлу налаштувань TALOVEN.',
  'settingsTransfer.error.fileUnreadable':
    'Не вдалося прочитати вибраний файл. Виберіть файл налаштувань TALOVEN і спробуйте ще раз.',
  'settingsTransfer.error.invalidFile': 'Це не дійсний файл налаштувань TALOVEN.',
  'settingsTransfer.error.unsupportedVersion':
    'Цей файл створено новішою версією TALOVEN. Оновіть TALOVEN і спробуйте ще раз.',
  'settingsTransfer.error.unsupportedField':
    'Цей файл містить дані, які не можна імпортувати, наприклад дані пристрою чи входу.',
  'settingsTransfer.error.currentUnreadable': 'Не вдалося прочитати поточні налаштування, тому імпорт зупинено.',
  'settingsTransfer.error.notPending': 'Цей імпорт уже неактуальний. Виберіть файл налаштувань ще раз.',
  'settingsTransfer.error.backupFailed':
    'Не вдалося зберегти резервну копію поточних налаштувань, тому імпорт зупинено.',
  'settingsTransfer.error.writeFailedRolledBack':
    'Не вдалося завершити імпорт, тому попередні налаштування відновлено. Резервну копію також збережено як {{backupFileName}}.',
  'settingsTransfer.error.writeFailedPartial':
    'Не вдалося завершити імпорт, і частину налаштувань могло бути не відновлено. Попередні налаштування збережено як {{backupFileName}}; імпортуйте цей файл, щоб їх відновити.',
  'settingsTransfer.error.previewFailed': 'Не вдалося перевірити файл налаштувань.',
  'settingsTransfer.error.importFailed': 'Не вдалося імпортувати налаштування. Щоб повторити, виберіть файл ще раз.',
  'settingsTransfer.error.exportCurrentUnreadable':
    'Не вдалося прочитати поточні налаштування, тому нічого не експортовано. Спробуйте ще раз.',
  'settingsTransfer.error.exportWriteFailed':
    'Не вдалося зберегти файл налаштувань. Виберіть іншу теку й спробуйте ще раз.',
  'settingsTransfer.error.exportFailed': 'Не вдалося експортувати налаштування. Спробуйте ще раз.',
  'settingsTransfer.error.worldChanged': 'Після вибору файлу змінився ігровий світ. Виберіть файл налаштувань ще раз.',
  'settingsTransfer.error.sharedWorkspace':
    'У спільному акаунті імпорт файлу налаштувань недоступний. Змінюйте налаштування на їхніх сторінках; кожне збереження отримують усі учасники.',
  'settingsTransfer.worldBound.kept': 'На цьому комп’ютері залишаться без змін:',
  'settingsTransfer.worldBound.differentWorld':
    'Прив’язані до світу налаштування цієї копії належать іншому світу Travian і не будуть імпортовані.',
  'settingsTransfer.worldBound.sourceWorldUnknown':
    'У цій копії не вказано, з якого світу Travian вона походить, тому прив’язані до світу налаштування не будуть імпортовані.',
  'settingsTransfer.worldBound.currentWorldUnknown':
    'На цьому комп’ютері ще не вибрано світ Travian, тому прив’язані до світу налаштування цієї копії не будуть імпортовані.',
  'settingsTransfer.worldBound.notApplied': 'Прив’язані до світу налаштування цієї копії не будуть імпортовані.',
  'settingsTransfer.worldBound.field.targetsByVillageId': 'Координати відведення AutoDodge',
  'settingsTransfer.worldBound.field.yellowSwordFarmListNames': 'Фарм-листи, де дозволено жовті мечі',
  'settingsTransfer.liveImpact.title': 'Ці зміни почнуть діяти одразу після імпорту',
  'settingsTransfer.liveImpact.field.targetsByVillageId': 'Координати відведення AutoDodge',
  'settingsTransfer.liveImpact.field.sendAllEnabled': 'Фарм: надсилати все',
  'settingsTransfer.liveImpact.field.sendAllStartMode': 'Фарм: як надсилати все',
  'settingsTransfer.liveImpact.field.dailyMaxSpendGold': 'Обмін NPC: денний ліміт золота',
  'settingsTransfer.liveImpact.field.attackDetectionEnabled': 'Attack Detection',
  'settingsTransfer.liveImpact.field.autoDodgeMode': 'Режим AutoDodge',
  'settingsTransfer.liveImpact.field.telegramEnabled': 'Сповіщення в Telegram',
  'settingsTransfer.liveImpact.field.telegramChatIds': 'Отримувачі сповіщень Telegram',
  'settingsTransfer.value.noLimit': 'без ліміту',
  'settingsTransfer.value.gold': '{{amount}} золота',
  'settingsTransfer.value.none': 'немає',
  'settingsTransfer.value.villagesOne': 'для 1 села',
  'settingsTransfer.value.villages': 'для сіл: {{count}}',
  'settingsTransfer.autoDodgeMode.prepareOnly': 'prepare-only (лише заповнює форму)',
  'settingsTransfer.autoDodgeMode.confirmDryRun': 'confirm-dry-run (підтверджує без відправки)',
  'settingsTransfer.autoDodgeMode.live': 'live (справді відправляє війська)',
};
