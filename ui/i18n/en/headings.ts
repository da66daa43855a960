/**
 * Holds the English titles and subtitles shown at the top of the pages, plus a few short labels
 * for the dashboard and the village list. The key endings follow no single pattern: farming uses
 * pageHeader and pageSubtitle, buildings use page.title and page.subtitle, and villages use
 * pageTitle. A key therefore has to be written out in full and cannot be built from the name of a
 * page. Some subtitles also state behaviour, such as which modules never pause, and must change
 * together with it.
 */
export const headings = {
  'dashboard.subtitle': 'Account-wide status and automation control',
  'farm.pageHeader': 'Farming',
  'farm.pageSubtitle': 'Control FARM cycles and strategy',
  'build.page.title': 'Buildings',
  'build.page.subtitle': 'Click a slot to build, upgrade or demolish.',
  'military.page.subtitle': 'Troop training per village and building.',
  'hero.page.subtitle':
    'The hero clears unoccupied oases near its home village and, when switched on, goes on adventures.',
  'attackProtection.pageSubheader': 'Monitor incoming attacks and AutoDodge protection.',
  'npc.pageHeader': 'NPC Exchange',
  'npc.pageSubtitle': 'Automatic resource distribution through the NPC merchant',
  'market.pageHeader': 'Market',
  'market.pageSubtitle': 'Resource transfers between your own villages, only for BUILD shortages and starvation',
  'breaks.pageHeader': 'Breaks',
  'breaks.pageSubtitle':
    'Human-like pauses for FARM, BUILD, MILITARY, Hero and MARKET. Attack Detection, NPC and AutoDodge never pause.',
  'villages.pageTitle': 'Villages',
  'villages.pageSubtitle': 'Overview and state of every village on the account',
  'dataHub.pageHeader': 'Data',
  'dataHub.pageSubtitle':
    'What the bot knows from pages it already opened: value, age and source. Read-only, kept on this device only.',
  'dual.title': 'DUAL — shared account',
  'dashboard.next.label': 'Next',
  'villages.noneKnown': 'No villages known yet',
};
