/*
 * Turkish explanations for failed or refused operations on the shared account, from connection
 * trouble to lost control, settings conflicts and incomplete departures. No text has a
 * placeholder, so a key alone is enough to get the finished sentence. Where the user can act, the
 * sentence names the next step; otherwise it states the outcome.
 */
import type { dualProblems as english } from '../en/dualProblems.ts';

/**
 * Several neighbours differ in a way that matters. network means the control server was not
 * reached, server that it could not finish the request, and unavailable that the link to the
 * desktop application is gone. controlNotEligible speaks of this device, controlTargetInvalid of
 * the one chosen. releaseUnconfirmed says the user is still a member, while leaveCleanupFailed
 * says the departure is done and only local files remain, so swapping them would misreport
 * membership. Button names in curly quotes must match the labels on screen: “Ortak erişimi kapat”
 * and “Ortak hesaptan ayrıl” are also confirm labels in confirmations.ts.
 */
export const dualProblems: Record<keyof typeof english, string> = {
  'dual.problem.generic': 'İşlem tamamlanamadı.',
  'dual.problem.network': 'TALOVEN kontrol sunucusuna ulaşılamadı.',
  'dual.problem.server': 'TALOVEN kontrol sunucusu isteği tamamlayamadı.',
  'dual.problem.noCredential': 'Bu kurulumda ortak hesap kimlik bilgisi yok, bu yüzden bir ortak hesaba bağlı değil.',
  'dual.problem.unauthorized': 'Kontrol sunucusu bu cihazı kabul etmedi.',
  'dual.problem.permissionDenied': 'Bu ortak hesaptaki rolünüz bu işleme izin vermiyor.',
  'dual.problem.targetNotFound': 'Bu üye veya cihaz artık ortak hesaba ait değil.',
  'dual.problem.controlNotEligible': 'Geçerli kontrol ayarlarıyla bu cihaz oynayamaz.',
  'dual.problem.awaitingAssignment': 'Etkin yürütücüyü yalnızca hesap sahibi atar. Sizi ataması bekleniyor.',
  'dual.problem.controlHeldElsewhere': 'Başka bir cihaz oynuyor. Sahibinden kontrolü bırakmasını isteyin.',
  'dual.problem.controlLost': 'Kontrol artık bu cihazda değil.',
  'dual.problem.controlUnavailable': 'Kontrol sunucusunda bu hesap için henüz kontrol kaydı yok.',
  'dual.problem.controlStateChanged':
    'Siz karar verirken kontrol değişti. Hiçbir şey gönderilmedi; gözden geçirip yeniden deneyin.',
  'dual.problem.controlTargetInvalid': 'Seçilen cihaz geçerli ayarlarla kontrolü alamaz.',
  'dual.problem.controlTargetAmbiguous': 'Bu üyenin birkaç cihazı var. Birini seçin.',
  'dual.problem.settingsNotEditable': 'Hesap sahibi ortak ayarları değiştirmenize izin vermedi.',
  'dual.problem.settingsConflict': 'Ortak ayarları sizden önce başkası kaydetti. Hiçbir şeyin üzerine yazılmadı.',
  'dual.problem.requestRejected': 'Kontrol sunucusu isteği reddetti.',
  'dual.problem.leaseInvalid': 'Kontrol yetkisi doğrulanamadı, bu yüzden bu cihaz oynamayacak.',
  'dual.problem.localStorage': 'Yerel çalışma alanı dosyaları yazılamadı, bu yüzden hiçbir şey değişmedi.',
  'dual.problem.leaseLapsed':
    'Kontrol süresi zamanında yenilenemedi, bu yüzden oyun durduruldu. Yeniden denemek için “Botu başlat”a basın.',
  'dual.problem.ownerCannotLeave':
    'Hesap sahibi ortak hesaptan ayrılamaz. Bunun yerine “Ortak erişimi kapat”ı kullanın.',
  'dual.problem.stopFailed': 'Bot durdurulamadı, bu yüzden hiçbir şey değişmedi.',
  'dual.problem.releaseUnconfirmed':
    'Bu cihazın kontrolü geri verdiği doğrulanamadı, bu yüzden çıkarılmadınız. Kontrol sunucusuna ulaşılabildiğinde yeniden deneyin.',
  'dual.problem.leaveCleanupFailed':
    'Ortak hesaptan ayrıldınız ancak yerel dosyalar temizlenemedi. “Ortak hesaptan ayrıl”a yeniden basın.',
  'dual.problem.cancelled': 'İptal edildi.',
  'dual.problem.nothingToRelease': 'Kimse oynamıyor.',
  'dual.problem.targetAlreadyHolds': 'Kontrol zaten o cihazda.',
  'dual.problem.targetNotEligible': 'Bu üye veya cihaz şu anda oynayamaz.',
  'dual.problem.settingsRevisionChanged': 'Ortak ayarlar yine değişti. Önce yeni sürümü gözden geçirin.',
  'dual.problem.localWriteRefused': 'Ayarlar şu anda bu cihazda salt okunur (inceleme modu veya depolama koruması).',
  'dual.problem.timeout': 'İstek çok uzun sürdü.',
  'dual.problem.unavailable': 'Masaüstü uygulamasıyla bağlantı yok.',
};
