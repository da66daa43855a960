/*
 * Turkish texts for choosing a game world when the Lobby account offers several. Besides the
 * labels and errors of the dialog, two groups explain how things got here: the diagnosis texts
 * report how the last search of the Lobby list went, and the worldContext texts say why a world
 * saved on this computer was not used. Both groups have an unknown text that shows the raw
 * {{reason}}, so an unrecognised result can still be reported.
 */
import type { sessionSetup as english } from '../en/sessionSetup.ts';

/**
 * Similar texts make different claims. noWorlds speaks of the account, discoveryFoundNoWorlds of
 * this one attempt. worldListEmpty means the list was there but empty, containerMissing that the
 * page had no list, notSettled that it was still loading when time ran out. foreignWorkspace
 * asserts that the saved world belongs elsewhere, unscoped merely that ownership cannot be proved.
 * In Turkish the total comes first: cards 5 and matched 2 give "5 karttan 2 tanesi uygun", so do
 * not swap the two names. openWorldByHand quotes the retryButton label and must change with it.
 */
export const sessionSetup: Record<keyof typeof english, string> = {
  'sessionSetup.title': 'Oyun dünyasını seçin',
  'sessionSetup.subtitle':
    'Travian Lobby hesabınızda birden fazla oyun dünyası var. Botun hangisinde oynayacağını seçin.',
  'sessionSetup.avatarLabel': 'Avatar',
  'sessionSetup.selectButton': 'Seç',
  'sessionSetup.continueButton': 'Devam',
  'sessionSetup.noWorlds': 'Bu Lobby hesabında oyun dünyası bulunamadı.',
  'sessionSetup.errorGeneric': 'Bu dünya seçilemedi. Yeniden deneyin.',
  'sessionSetup.retryButton': 'Yeniden ara',
  'sessionSetup.cancelButton': 'Vazgeç ve durdur',
  'sessionSetup.retryingLabel': 'Aranıyor…',
  'sessionSetup.cancellingLabel': 'Vazgeçiliyor…',
  'sessionSetup.roleLabel': 'Rol',
  'sessionSetup.discoveryFoundNoWorlds': 'Bu sefer Lobby’de seçilebilecek bir dünya çıkmadı.',
  'sessionSetup.openWorldByHand':
    'Oyun dünyanızı oyun penceresinde, Lobby’nin açık olduğu sekmede elle açın. Sonra “Yeniden ara” düğmesine basın.',
  'sessionSetup.errorRetryFailed': 'Dünyalar yeniden aranamadı. Bir daha deneyin.',
  'sessionSetup.errorCancelFailed': 'Oturum düzgün durdurulamadı. Yeniden deneyin.',
  'sessionSetup.errorRefreshFailed': 'Durum yenilenemedi. Birazdan kendiliğinden güncellenecek.',
  'sessionSetup.diagnosis.ok': 'Arama: dünya listesi okundu, {{cards}} karttan {{matched}} tanesi uygun, {{url}}.',
  'sessionSetup.diagnosis.worldListEmpty':
    'Arama: Lobby dünya listesi vardı ama içinde dünya yoktu ({{cards}} kart), {{url}}.',
  'sessionSetup.diagnosis.containerMissing': 'Arama: açılan sayfada Lobby dünya listesi yoktu, {{url}}.',
  'sessionSetup.diagnosis.notSettled':
    'Arama: süre dolduğunda Lobby dünya listesi hâlâ yükleniyordu ({{cards}} kart), {{url}}.',
  'sessionSetup.diagnosis.pageUnavailable': 'Arama: tarayıcı sayfası Lobby dünya listesini okumak için hazır değildi.',
  'sessionSetup.diagnosis.contextDestroyed': 'Arama: dünya listesi okunurken Lobby sayfası değişti, {{url}}.',
  'sessionSetup.diagnosis.evaluationFailed': 'Arama: Lobby dünya listesi okunamadı, {{url}}.',
  'sessionSetup.diagnosis.unavailable': 'Arama: bu deneme için bir açıklama yok.',
  'sessionSetup.diagnosis.unknown': 'Arama: tanınmayan bir sonuç ({{reason}}).',
  'sessionSetup.worldContext.unbound':
    'Çalışma alanı: henüz bir oyun dünyasına bağlı değil, bu yüzden dünya burada seçilmeli.',
  'sessionSetup.worldContext.foreignWorkspace':
    'Çalışma alanı: bu bilgisayarda kayıtlı dünya başka bir çalışma alanına ait, bu yüzden kullanılmadı.',
  'sessionSetup.worldContext.unscoped':
    'Çalışma alanı: bu bilgisayarda kayıtlı dünyanın buraya ait olduğu kanıtlanamıyor, bu yüzden kullanılmadı.',
  'sessionSetup.worldContext.hostMismatch':
    'Çalışma alanı: {{boundHost}} dünyasına bağlı; bu bilgisayarda kayıtlı olan başka bir dünya.',
  'sessionSetup.worldContext.enteredHostMismatch':
    'Çalışma alanı: açılan dünya, bağlı olduğu dünya değil ({{boundHost}}). Bağlı olanı seçin.',
  'sessionSetup.worldContext.unknown': 'Çalışma alanı: kayıtlı dünya kullanılmadı ({{reason}}).',
};
