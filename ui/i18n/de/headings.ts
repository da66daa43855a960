/*
 * Collects German page titles and subtitles for the app's sections, along with a dashboard label
 * and a notice for an empty village list. Module names such as FARM, BUILD and AutoDodge stay
 * untranslated within the German sentences.
 */
import type { headings as english } from '../en/headings.ts';

/**
 * Key endings vary between pageHeader, page.title, pageTitle and title, so a key can't be built
 * from a section name by one rule. The prefix doesn't settle the table either:
 * military.page.subtitle is here, but military.page.globalTitle is in the military table. The
 * breaks subtitle lists which modules pause and which never do, so it must change together with
 * that behaviour.
 */
export const headings: Record<keyof typeof english, string> = {
  'dashboard.subtitle': 'Status des ganzen Accounts und Steuerung der Automatik',
  'farm.pageHeader': 'Farmen',
  'farm.pageSubtitle': 'FARM-Runden und Strategie steuern',
  'build.page.title': 'Gebäude',
  'build.page.subtitle': 'Klicke auf einen Bauplatz, um zu bauen, auszubauen oder abzureißen.',
  'military.page.subtitle': 'Truppenausbildung je Dorf und Gebäude.',
  'hero.page.subtitle':
    'Der Held räumt unbesetzte Oasen rund um sein Heimatdorf und geht, wenn eingeschaltet, auf Abenteuer.',
  'attackProtection.pageSubheader': 'Ankommende Angriffe beobachten und mit AutoDodge ausweichen.',
  'npc.pageHeader': 'NPC-Tausch',
  'npc.pageSubtitle': 'Rohstoffe automatisch über den NPC-Händler verteilen',
  'market.pageHeader': 'Markt',
  'market.pageSubtitle':
    'Rohstoffe zwischen deinen eigenen Dörfern, nur wenn sie für BUILD fehlen oder Truppen hungern',
  'breaks.pageHeader': 'Pausen',
  'breaks.pageSubtitle':
    'Pausen wie bei einem Menschen für FARM, BUILD, MILITARY, Held und MARKET. Attack Detection, NPC und AutoDodge machen nie Pause.',
  'villages.pageTitle': 'Dörfer',
  'villages.pageSubtitle': 'Übersicht und Status jedes Dorfes im Account',
  'dataHub.pageHeader': 'Daten',
  'dataHub.pageSubtitle':
    'Was der Bot von Seiten weiß, die er schon offen hatte: Wert, Alter und Quelle. Nur zum Lesen, nur auf diesem Gerät gespeichert.',
  'dual.title': 'DUAL – gemeinsamer Account',
  'dashboard.next.label': 'Als Nächstes',
  'villages.noneKnown': 'Noch keine Dörfer bekannt',
};
