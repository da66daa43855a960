/*
 * Turkish wording for the reasons a command is turned down, one sentence or two per refusal key.
 * The English table is brought in as a type only, so nothing of it is loaded from here at run
 * time; it just lends its keys. The alias is needed because both tables export the same name.
 */
import type { command as english } from '../en/command.ts';

/**
 * Each text tells the user what still works or what to do next, so keep that half when rewording:
 * with the shared account unreachable, for instance, stopping the bot still stops this device.
 * sharedUnreachable also states that nothing changed, so it fits only a refusal made before any
 * write.
 */
export const command: Record<keyof typeof english, string> = {
  'command.refusal.sharedPending': 'Ortak hesap henüz doğrulanmadı; modüller şimdilik yalnızca kapatılabilir.',
  'command.refusal.sharedConflict':
    'Ayarlar başka bir cihazda değişti. Güncel durum gösteriliyor; hâlâ istiyorsanız değişikliğinizi yeniden yapın.',
  'command.refusal.sharedNotPermitted': 'Hesap sahibi, ortak ayarları ve modülleri değiştirmenize izin vermedi.',
  'command.refusal.sharedUnreachable':
    'Ortak hesaba ulaşılamadı, hiçbir şey değişmedi. “Botu durdur” bu cihazı yine durdurur.',
  'command.refusal.sharedUnavailable':
    'Ortak modül kontrolü bu sunucuda henüz yok; anahtar yalnızca bu cihazı etkiler.',
  'command.refusal.sharedFailed': 'Ortak modül durumu değiştirilemedi.',
  'command.refusal.botNotReady': 'Önce botu bu cihazda başlatın.',
  'command.refusal.executorNotHeld':
    'Bu cihaz etkin yürütücü değil. Yalnızca etkin yürütücü oynar; kontrol DUAL sayfasında devredilir.',
  'command.refusal.notReady': 'Uygulama oyuna henüz hazır değil (veriler ya da başlangıç tamamlanmadı).',
  'command.refusal.moduleUnsupported': 'TALOVEN sunucusu bu modülü henüz desteklemiyor, bu yüzden kapalı kalıyor.',
};
