/*
 * Turns failures of the shared account into Ukrainian sentences, covering the connection,
 * permissions, who holds control, shared settings, and leaving. None of them takes a placeholder,
 * so details such as a member name can't be added by the caller. Many also tell the user whether
 * anything took effect, and that half of the sentence matters as much as the cause: it decides
 * whether repeating the action makes sense. Quoted button names match labels kept in the
 * confirmations texts, for example the one for turning sharing off.
 */
import type { dualProblems as english } from '../en/dualProblems.ts';

/**
 * Pairs that are easily confused: network means the control server couldn't be reached, server
 * that it failed on the request, and unavailable that the desktop app itself is out of contact.
 * leaseInvalid means the permission couldn't be checked, so play doesn't start; leaseLapsed means
 * it wasn't renewed in time, so play stopped. The two leaving failures end in opposite states:
 * after releaseUnconfirmed the user is still in, after leaveCleanupFailed already out with local
 * files left behind.
 */
export const dualProblems: Record<keyof typeof english, string> = {
  'dual.problem.generic': 'Не вдалося виконати дію.',
  'dual.problem.network': 'Не вдалося зв’язатися із сервером керування TALOVEN.',
  'dual.problem.server': 'Сервер керування TALOVEN не зміг виконати запит.',
  'dual.problem.noCredential': 'Ця інсталяція не має облікових даних спільного акаунта, тому не під’єднана до нього.',
  'dual.problem.unauthorized': 'Сервер керування не прийняв цей пристрій.',
  'dual.problem.permissionDenied': 'Ваша роль у цьому спільному акаунті не дозволяє цієї дії.',
  'dual.problem.targetNotFound': 'Цей учасник або пристрій більше не належить до спільного акаунта.',
  'dual.problem.controlNotEligible': 'За поточних налаштувань керування цей пристрій не може грати.',
  'dual.problem.awaitingAssignment': 'Лише власник призначає активного виконавця. Очікуємо, доки він призначить вас.',
  'dual.problem.controlHeldElsewhere': 'Грає інший пристрій. Попросіть його власника звільнити керування.',
  'dual.problem.controlLost': 'Цей пристрій більше не має керування.',
  'dual.problem.controlUnavailable': 'Сервер керування ще не має запису про керування цим акаунтом.',
  'dual.problem.controlStateChanged':
    'Поки ви вирішували, керування змінилося. Нічого не надіслано: перевірте й спробуйте ще раз.',
  'dual.problem.controlTargetInvalid': 'За поточних налаштувань вибраний пристрій не може взяти керування.',
  'dual.problem.controlTargetAmbiguous': 'Цей учасник має кілька пристроїв. Виберіть один.',
  'dual.problem.settingsNotEditable': 'Власник акаунта не дозволив вам змінювати спільні налаштування.',
  'dual.problem.settingsConflict': 'Хтось інший зберіг спільні налаштування раніше. Нічого не перезаписано.',
  'dual.problem.requestRejected': 'Сервер керування відхилив запит.',
  'dual.problem.leaseInvalid': 'Не вдалося перевірити дозвіл на керування, тому цей пристрій не гратиме.',
  'dual.problem.localStorage': 'Не вдалося записати локальні файли робочого простору, тому нічого не змінено.',
  'dual.problem.leaseLapsed':
    'Не вдалося вчасно подовжити керування, тому гру зупинено. Натисніть «Запустити бота», щоб спробувати ще раз.',
  'dual.problem.ownerCannotLeave':
    'Власник не може вийти зі спільного акаунта. Скористайтеся кнопкою «Вимкнути спільний доступ».',
  'dual.problem.stopFailed': 'Не вдалося зупинити бота, тому нічого не змінено.',
  'dual.problem.releaseUnconfirmed':
    'Не вдалося підтвердити, що цей пристрій повернув керування, тому вас не вилучено. Спробуйте ще раз, коли сервер керування буде доступний.',
  'dual.problem.leaveCleanupFailed':
    'Ви вийшли зі спільного акаунта, але локальні файли не вдалося прибрати. Натисніть «Вийти зі спільного акаунта» ще раз.',
  'dual.problem.cancelled': 'Скасовано.',
  'dual.problem.nothingToRelease': 'Ніхто не грає.',
  'dual.problem.targetAlreadyHolds': 'Цей пристрій уже має керування.',
  'dual.problem.targetNotEligible': 'Цей учасник або пристрій зараз не може грати.',
  'dual.problem.settingsRevisionChanged': 'Спільні налаштування знову змінилися. Спершу перегляньте нову редакцію.',
  'dual.problem.localWriteRefused':
    'Зараз налаштування на цьому пристрої доступні лише для перегляду (режим інспекції або захист сховища).',
  'dual.problem.timeout': 'Запит тривав надто довго.',
  'dual.problem.unavailable': 'Немає зв’язку з настільним застосунком.',
};
