/*
 * Turkish texts for moving settings between computers through a file. They follow the import from
 * the choice of a file, through a preview of its contents and effects, to the outcome, with export
 * beside it. The preview has three parts: section names what the file contains, worldBound
 * explains which settings stay as they are because they belong to a particular game world, and
 * liveImpact lists changes that take effect at once. The value and autoDodgeMode texts supply
 * readable forms for the settings shown there. File names, counts and amounts come in as
 * placeholders.
 */
import type { settingsTransfer as english } from '../en/settingsTransfer.ts';

/**
 * writeFailedRolledBack says the old settings are back, writeFailedPartial that some may not be
 * and that the backup should be imported; using the first for the second would hide lost settings.
 * Total 5, added 3 and replaced 2 give "BUILD şablonları: 5 (yeni: 3, aynı kimlikli şablonun
 * yerine geçen: 2)". A Turkish noun stays singular after a number, so count 3 gives "3 köy için",
 * just like the text for one. File names are followed by a word that carries the grammar, such as
 * "dosyasına" or "olarak". targetsByVillageId appears under two prefixes with one wording; keep
 * them equal.
 */
export const settingsTransfer: Record<keyof typeof english, string> = {
  'settingsTransfer.title': 'Ayar aktarımı',
  'settingsTransfer.intro':
    'TALOVEN ayarlarını bir dosyaya kaydedin veya başka bir bilgisayardan dışa aktarılan ayarları yükleyin. Travian girişi ve tarayıcı oturumu asla dosyaya eklenmez.',
  'settingsTransfer.export': 'Ayarları dışa aktar',
  'settingsTransfer.import': 'Ayarları içe aktar',
  'settingsTransfer.confirm.title': 'Bu ayarlar içe aktarılsın mı?',
  'settingsTransfer.confirm.file': 'Dosya',
  'settingsTransfer.confirm.exportedAt': 'Dışa aktarma tarihi',
  'settingsTransfer.confirm.appVersion': 'Dışa aktaran TALOVEN sürümü',
  'settingsTransfer.confirm.schemaVersion': 'Biçim sürümü',
  'settingsTransfer.confirm.includes': 'İçerik',
  'settingsTransfer.confirm.note':
    'Önce mevcut ayarlarınız yedeklenir. İçe aktarılan değerler hemen geçerli olur. Bu bilgisayardaki yağma, NPC ve AutoDodge açma/kapama anahtarları değişmez. Yalnızca bu bilgisayarda bulunan BUILD şablonları korunur.',
  'settingsTransfer.confirm.apply': 'Bu ayarları içe aktar',
  'settingsTransfer.confirm.cancel': 'Vazgeç',
  'settingsTransfer.exportSuccess': 'Ayarlar {{filePath}} dosyasına aktarıldı.',
  'settingsTransfer.importSuccess':
    'Ayarlar içe aktarıldı; yeniden başlatma gerekmez. Önceki ayarlar {{backupFileName}} olarak yedeklendi.',
  'settingsTransfer.unknown': 'bilinmiyor',
  'settingsTransfer.nothingChanged': 'Hiçbir şey değiştirilmedi.',
  'settingsTransfer.section.general': 'Genel (dil)',
  'settingsTransfer.section.farm': 'Yağma',
  'settingsTransfer.section.npcExchange': 'NPC takası',
  'settingsTransfer.section.attackProtection': 'Saldırı koruması, AutoDodge ve bildirimler',
  'settingsTransfer.section.buildTemplates': 'BUILD şablonları',
  'settingsTransfer.section.buildTemplatesCount':
    'BUILD şablonları: {{total}} (yeni: {{added}}, aynı kimlikli şablonun yerine geçen: {{replaced}})',
  'settingsTransfer.section.buildTemplatesEmpty': 'BUILD şablonları: bu dosyada yok',
  'settingsTransfer.error.fileTooLarge': 'Bu dosya bir TALOVEN ayar dosyası için çok büyük.',
  'settingsTransfer.error.fileUnreadable': 'Seçilen dosya okunamadı. Bir TALOVEN ayar dosyası seçip yeniden deneyin.',
  'settingsTransfer.error.invalidFile': 'Bu, geçerli bir TALOVEN ayar dosyası değil.',
  'settingsTransfer.error.unsupportedVersion':
    'Bu dosya daha yeni bir TALOVEN sürümüyle oluşturulmuş. TALOVEN’i güncelleyip yeniden deneyin.',
  'settingsTransfer.error.unsupportedField':
    'Bu dosya, cihaz veya giriş bilgileri gibi içe aktarılamayan veriler içeriyor.',
  'settingsTransfer.error.currentUnreadable': 'Mevcut ayarlar okunamadığı için içe aktarma durduruldu.',
  'settingsTransfer.error.notPending': 'Bu içe aktarma artık hazır değil. Ayar dosyasını yeniden seçin.',
  'settingsTransfer.error.backupFailed': 'Mevcut ayarların yedeği kaydedilemediği için içe aktarma durduruldu.',
  'settingsTransfer.error.writeFailedRolledBack':
    'İçe aktarma tamamlanamadığı için önceki ayarlar geri yüklendi. Ayrıca {{backupFileName}} adıyla bir yedek kaydedildi.',
  'settingsTransfer.error.writeFailedPartial':
    'İçe aktarma tamamlanamadı ve bazı ayarlar geri yüklenmemiş olabilir. Önceki ayarlar {{backupFileName}} olarak yedeklendi; geri yüklemek için bu dosyayı içe aktarın.',
  'settingsTransfer.error.previewFailed': 'Ayar dosyası denetlenemedi.',
  'settingsTransfer.error.importFailed': 'Ayarlar içe aktarılamadı. Yeniden denemek için dosyayı tekrar seçin.',
  'settingsTransfer.error.exportCurrentUnreadable':
    'Mevcut ayarlar okunamadığı için hiçbir şey dışa aktarılmadı. Yeniden deneyin.',
  'settingsTransfer.error.exportWriteFailed': 'Ayar dosyası kaydedilemedi. Başka bir klasör seçip yeniden deneyin.',
  'settingsTransfer.error.exportFailed': 'Ayarlar dışa aktarılamadı. Yeniden deneyin.',
  'settingsTransfer.error.worldChanged': 'Dosya seçildikten sonra oyun dünyası değişti. Ayar dosyasını yeniden seçin.',
  'settingsTransfer.error.sharedWorkspace':
    'Ortak hesapta ayar dosyası içe aktarılamaz. Ayarları kendi sayfalarında değiştirin; her kayıt tüm üyelerle paylaşılır.',
  'settingsTransfer.worldBound.kept': 'Bu bilgisayarda olduğu gibi kalır:',
  'settingsTransfer.worldBound.differentWorld':
    'Bu yedeğin dünyaya bağlı ayarları başka bir Travian dünyasına ait ve içe aktarılmayacak.',
  'settingsTransfer.worldBound.sourceWorldUnknown':
    'Bu yedek hangi Travian dünyasından geldiğini belirtmiyor; bu yüzden dünyaya bağlı ayarlar içe aktarılmayacak.',
  'settingsTransfer.worldBound.currentWorldUnknown':
    'Bu bilgisayarda henüz bir Travian dünyası seçilmedi; bu yüzden yedeğin dünyaya bağlı ayarları içe aktarılmayacak.',
  'settingsTransfer.worldBound.notApplied': 'Bu yedeğin dünyaya bağlı ayarları içe aktarılmayacak.',
  'settingsTransfer.worldBound.field.targetsByVillageId': 'AutoDodge kaçış koordinatları',
  'settingsTransfer.worldBound.field.yellowSwordFarmListNames': 'Sarı kılıca izin verilen yağma listeleri',
  'settingsTransfer.liveImpact.title': 'Bu değişiklikler içe aktarır aktarmaz geçerli olur',
  'settingsTransfer.liveImpact.field.targetsByVillageId': 'AutoDodge kaçış koordinatları',
  'settingsTransfer.liveImpact.field.sendAllEnabled': 'Yağma: Hepsini gönder',
  'settingsTransfer.liveImpact.field.sendAllStartMode': 'Yağma: Hepsini gönderme biçimi',
  'settingsTransfer.liveImpact.field.dailyMaxSpendGold': 'NPC takası: günlük altın sınırı',
  'settingsTransfer.liveImpact.field.attackDetectionEnabled': 'Attack Detection',
  'settingsTransfer.liveImpact.field.autoDodgeMode': 'AutoDodge modu',
  'settingsTransfer.liveImpact.field.telegramEnabled': 'Telegram bildirimleri',
  'settingsTransfer.liveImpact.field.telegramChatIds': 'Telegram bildirimi alıcıları',
  'settingsTransfer.value.noLimit': 'sınırsız',
  'settingsTransfer.value.gold': '{{amount}} altın',
  'settingsTransfer.value.none': 'yok',
  'settingsTransfer.value.villagesOne': '1 köy için',
  'settingsTransfer.value.villages': '{{count}} köy için',
  'settingsTransfer.autoDodgeMode.prepareOnly': 'prepare-only (yalnızca formu doldurur)',
  'settingsTransfer.autoDodgeMode.confirmDryRun': 'confirm-dry-run (göndermeden onaylar)',
  'settingsTransfer.autoDodgeMode.live': 'live (askerleri gerçekten gönderir)',
};
