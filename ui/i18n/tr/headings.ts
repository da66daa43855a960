/*
 * Turkish page titles and subtitles for the main sections, together with a few short labels such
 * as the one for an empty village list. The texts are fixed and take no values. Module names such
 * as FARM, BUILD and Attack Detection stay untranslated inside Turkish sentences, so the same name
 * can be recognised from page to page.
 */
import type { headings as english } from '../en/headings.ts';

/**
 * Some subtitles state rules rather than just a topic. The one for breaks lists which modules
 * pause and which do not, the market one limits transfers to a BUILD shortage or starving troops,
 * and the hero one makes adventures depend on a setting. Update them along with the behaviour they
 * describe.
 */
export const headings: Record<keyof typeof english, string> = {
  'dashboard.subtitle': 'Tüm hesabın durumu ve otomasyonun kontrolü',
  'farm.pageHeader': 'Yağma',
  'farm.pageSubtitle': 'FARM turlarını ve stratejiyi yönetin',
  'build.page.title': 'Binalar',
  'build.page.subtitle': 'İnşa etmek, geliştirmek ya da yıkmak için bir alana tıklayın.',
  'military.page.subtitle': 'Köylere ve binalara göre asker eğitimi.',
  'hero.page.subtitle': 'Kahraman, köyünün yakınındaki boş vahaları temizler; açarsanız maceralara da çıkar.',
  'attackProtection.pageSubheader': 'Gelen saldırıları ve AutoDodge korumasını izleyin.',
  'npc.pageHeader': 'NPC takası',
  'npc.pageSubtitle': 'Hammaddeleri NPC tüccarıyla otomatik dağıtma',
  'market.pageHeader': 'Pazar',
  'market.pageSubtitle':
    'Kendi köyleriniz arasında hammadde taşıma; yalnızca BUILD için eksikse ya da asker aç kalıyorsa',
  'breaks.pageHeader': 'Molalar',
  'breaks.pageSubtitle':
    'FARM, BUILD, MILITARY, kahraman ve MARKET için insan gibi molalar. Attack Detection, NPC ve AutoDodge hiç mola vermez.',
  'villages.pageTitle': 'Köyler',
  'villages.pageSubtitle': 'Hesaptaki her köyün özeti ve durumu',
  'dataHub.pageHeader': 'Veriler',
  'dataHub.pageSubtitle':
    'Botun açtığı sayfalardan bildikleri: değer, ne kadar eski olduğu ve kaynak. Salt okunur, yalnızca bu cihazda tutulur.',
  'dual.title': 'DUAL — ortak hesap',
  'dashboard.next.label': 'Sırada',
  'villages.noneKnown': 'Henüz bilinen köy yok',
};
