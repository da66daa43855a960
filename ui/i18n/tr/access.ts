/*
 * Explains in Turkish why a device is refused access or cannot keep its key, and tells the user
 * whom to contact or what to unlock.
 */
import type { access as english } from '../en/access.ts';

/**
 * The upper-case endings are problem codes and must stay exactly as in the English table.
 */
export const access: Record<keyof typeof english, string> = {
  'access.problem.DEVICE_REVOKED': 'Bu cihazın ya da üyesinin erişimi kaldırıldı. Çalışma alanının sahibine başvurun.',
  'access.problem.ACCESS_SUSPENDED': 'Çalışma alanı ya da hesabı askıya alındı. Çalışma alanının sahibine başvurun.',
  'access.problem.CONFIGURATION_ERROR':
    'Bu sürümde kontrol sunucusu bağlantısı doğru yapılandırılmamış. Yöneticiye başvurun.',
  'access.problem.SECURE_STORAGE_UNAVAILABLE':
    'Sistemin korumalı deposu kullanılamıyor; cihaz anahtarı kaydedilemiyor ve okunamıyor. Sistem anahtarlığının kilidini açıp yeniden deneyin.',
};
