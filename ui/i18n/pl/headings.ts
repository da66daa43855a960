/*
 * Collects Polish page titles and subtitles for many screens in one table, together with a few
 * short labels such as the one for an empty village list. The entries are complete texts without
 * placeholders. Module names like FARM, BUILD and MARKET stay untranslated, matching how other
 * Polish tables write them.
 */
import type { headings as english } from '../en/headings.ts';

/**
 * Some subtitles describe behaviour and not just a topic, so they go stale if that behaviour
 * changes: the breaks text lists which modules pause and which do not, and the market text names
 * the two conditions for a transport. Key endings vary between `pageHeader`, `pageTitle`,
 * `page.title` and `title`; copy them exactly, because they must match the English keys.
 */
export const headings: Record<keyof typeof english, string> = {
  'dashboard.subtitle': 'Stan całego konta i sterowanie automatyzacją',
  'farm.pageHeader': 'Farmienie',
  'farm.pageSubtitle': 'Sterowanie cyklami FARM i strategią',
  'build.page.title': 'Budynki',
  'build.page.subtitle': 'Kliknij pole, aby budować, rozbudować lub zburzyć.',
  'military.page.subtitle': 'Szkolenie wojsk według osad i budynków.',
  'hero.page.subtitle': 'Bohater czyści wolne oazy w pobliżu swojej osady, a gdy to włączysz, rusza na przygody.',
  'attackProtection.pageSubheader': 'Śledzenie nadchodzących ataków i ochrona AutoDodge.',
  'npc.pageHeader': 'Wymiana NPC',
  'npc.pageSubtitle': 'Automatyczny podział surowców u handlarza NPC',
  'market.pageHeader': 'Rynek',
  'market.pageSubtitle':
    'Transport surowców między twoimi osadami, tylko gdy brakuje ich dla BUILD albo głoduje wojsko',
  'breaks.pageHeader': 'Przerwy',
  'breaks.pageSubtitle':
    'Przerwy jak u człowieka: FARM, BUILD, MILITARY, bohater i MARKET. Attack Detection, NPC i AutoDodge nigdy nie robią przerw.',
  'villages.pageTitle': 'Osady',
  'villages.pageSubtitle': 'Przegląd i stan każdej osady na koncie',
  'dataHub.pageHeader': 'Dane',
  'dataHub.pageSubtitle':
    'Co bot wie ze stron, które już otworzył: wartość, aktualność i źródło. Tylko do odczytu, przechowywane wyłącznie na tym urządzeniu.',
  'dual.title': 'DUAL — wspólne konto',
  'dashboard.next.label': 'Następne',
  'villages.noneKnown': 'Brak znanych osad',
};
