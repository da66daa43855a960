/*
 * Turkish texts for the dialogs that ask before a step with consequences: handing over or
 * releasing control, removing a member, leaving or closing the shared account, ending web
 * sessions, resetting second factors, approving a browser and closing the window. Most dialogs are
 * built from a title, a body and a confirm label that share a key prefix, so the parts must be
 * read and changed together. The bodies spell out what is lost and what stays, which is what the
 * user bases the decision on. Names, counts and times arrive as placeholders and are filled at
 * lookup by findText in translate.ts.
 */
import type { confirmations as english } from '../en/confirmations.ts';

/**
 * The type checks keys but not placeholder names: a misspelt name inside the braces compiles and
 * then stays visible, because findText replaces only the names it is given. With active 2 and
 * pending 1, the viewOff body reads "2 giriş yapmış, 1 onay bekliyor". Names stand without a
 * Turkish case ending, which would have to change with each name's vowels. The bodies also state
 * behaviour, such as a wait of at most about 2 minutes on transfer, 10 new recovery codes, and
 * browsers that stay signed in after a member's reset; when that behaviour changes, these
 * sentences must follow.
 */
export const confirmations: Record<keyof typeof english, string> = {
  'dual.common.unknown': 'bilinmiyor',
  'dual.confirm.cancel': 'Vazgeç',
  'dual.confirm.memberOnDevice': '{{member}}, {{device}}',
  'dual.confirm.nobody': 'hiç kimse',
  'dual.confirm.transfer.title': 'Kontrol devredilsin mi?',
  'dual.confirm.transfer.current': 'Etkin yürütücü: {{current}}',
  'dual.confirm.transfer.target': 'Yeni yürütücü: {{target}}',
  'dual.confirm.transfer.prepareShared':
    'Devirden önce hesap ortak kontrole geçer; böylece sahibi ve seçilen DUAL cihazları sırayla oynayabilir.',
  'dual.confirm.transfer.prepareEligible': '{{member}} kontrolü devralabilecek.',
  'dual.confirm.transfer.consequence':
    'Şu an oynayan cihaz kontrolü kaybedecek. Bir sonraki yoklamasında, en geç süresi dolduğunda oynamayı bırakır. Yeni cihaz başlamadan önce o ana kadar bekler (en çok yaklaşık 2 dakika). Şu anki cihazın onayı gerekmez.',
  'dual.confirm.transfer.confirm': 'Kontrolü devret',
  'dual.confirm.release.title': 'Kontrol zorla bırakılsın mı?',
  'dual.confirm.release.consequence':
    'Şu an oynayan cihaz kontrolü hemen kaybeder ve bir sonraki yoklamasında oynamayı bırakır. Biri kontrolü devralana kadar kimse oynamaz.',
  'dual.confirm.release.confirm': 'Zorla bırak',
  'dual.confirm.revoke.title': 'Bu üye çıkarılsın mı?',
  'dual.confirm.revoke.body':
    '{{member}} bu ortak hesaba erişimini tüm cihazlarında kaybeder. Şu an oynuyorsa bırakır.',
  'dual.confirm.revoke.confirm': 'Üyeyi çıkar',
  'dual.confirm.leave.title': 'Ortak hesaptan ayrılmak istiyor musunuz?',
  'dual.confirm.leave.current': 'Ortak hesap: {{workspace}}',
  'dual.confirm.leave.body':
    'Şunlara erişiminizi kaybedeceksiniz: ortak ayarlar, bu çalışma alanı, oyunun kontrolü. Şu an oynuyorsanız TALOVEN önce oynamayı bırakır.',
  'dual.confirm.leave.noPrevious': 'Bundan sonra bu kurulum hiçbir ortak hesaba bağlı olmaz.',
  'dual.confirm.leave.confirm': 'Ortak hesaptan ayrıl',
  'dual.confirm.disable.title': 'Ortak erişim kapatılsın mı?',
  'dual.confirm.disable.body':
    'Bu işlem tüm DUAL üyelerinin erişimini kaldırır, oynayan her DUAL cihazını durdurur ve bu çalışma alanının kontrolünü yalnızca hesap sahibine bırakır.',
  'dual.confirm.disable.switchesOff':
    'Bu cihazdaki tüm modüller de kapanır; Attack Detection ve AutoDodge dahil. Gerekenleri sonra yeniden açın.',
  'dual.confirm.disable.keeps': 'Ortak ayarlar ve hesap verileriniz kalır.',
  'dual.confirm.disable.confirm': 'Ortak erişimi kapat',
  'web.confirm.disable.title': 'Web girişi kapatılsın mı?',
  'web.confirm.disable.body':
    'Web kullanıcı adı ve parolası artık çalışmaz, giriş yapmış her tarayıcının oturumu hemen kapanır. Daha sonra yeni bir parola belirleyebilirsiniz.',
  'web.confirm.disable.confirm': 'Web girişini kapat',
  'web.confirm.viewOff.title': 'Webden görüntüleme kapatılsın mı?',
  'web.confirm.viewOff.body':
    'Tüm tarayıcıların oturumu şimdi kapanır ({{active}} giriş yapmış, {{pending}} onay bekliyor). Görüntülemeyi yeniden açmak hiçbirinin oturumunu geri getirmez.',
  'web.confirm.viewOff.confirm': 'Kapat ve oturumları sonlandır',
  'web.confirm.signOutAll.title': 'Tüm tarayıcılardan çıkılsın mı?',
  'web.confirm.signOutAll.body':
    'Giriş yapmış tüm tarayıcıların oturumu ve onay bekleyen tüm girişler şimdi sona erer. Bundan sonra bir tarayıcı için parola ve bu bilgisayarda yeni bir onay gerekir.',
  'web.confirm.signOutAll.confirm': 'Tüm tarayıcılardan çık',
  'web.confirm.totpOff.title': 'İki adımlı doğrulama kapatılsın mı?',
  'web.confirm.totpOff.body':
    'Web girişi için bundan sonra yalnızca parola ve yeni tarayıcının bu bilgisayarda onaylanması gerekir. Kurtarma kodlarınız artık çalışmaz.',
  'web.confirm.totpOff.confirm': 'Kapat',
  'web.confirm.recoveryCodes.title': 'Yeni kurtarma kodları oluşturulsun mu?',
  'web.confirm.recoveryCodes.body':
    'Önceki tüm kurtarma kodları hemen geçersiz olur. 10 yeni kod yalnızca bir kez gösterilir.',
  'web.confirm.recoveryCodes.confirm': 'Yeni kodlar oluştur',
  'web.confirm.memberTotp.title': 'Üyenin iki adımlı doğrulaması sıfırlansın mı?',
  'web.confirm.memberTotp.body':
    'Üye onu yeniden kurana kadar web girişi için yalnızca parola ve kendi bilgisayarındaki onay gerekir. Giriş yapmış tarayıcılarda oturum açık kalır; onları da kapatmak için üyenin tarayıcı oturumlarını sonlandırın.',
  'web.confirm.memberTotp.confirm': '2FA’yı sıfırla',
  'web.review.title': 'Bir tarayıcı TALOVEN’de oturum açmak istiyor',
  'web.review.browser': 'Tarayıcı: {{browser}}',
  'web.review.requested': 'İstek saati: {{time}}',
  'web.review.expires': 'İsteğin süresi yaklaşık {{minutes}} dk içinde doluyor (saat {{time}}).',
  'web.review.warning': 'Yalnızca şu anda kendiniz oturum açıyorsanız onaylayın. Bu isteği tanımıyorsanız reddedin.',
  'web.review.later': 'Sonra karar ver',
  'web.review.deny': 'Reddet',
  'web.review.approve': 'Onayla',
  'web.review.undecided': 'Oturum açma isteği karara bağlanamadı',
  'web.review.ok': 'Tamam',
  'window.closing.title': 'Pencere kapatılıp bot durdurulsun mu?',
  'window.closing.body':
    'Bot yalnızca bu pencere açıkken oynar. Bot olmadan kimse yağma yapmaz, inşa etmez ve birlikleri saldırıdan kaçırmaz.',
  'window.closing.stay': 'Oynamaya devam et',
  'window.closing.confirm': 'Durdur ve kapat',
};
