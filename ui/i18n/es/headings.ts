/*
 * Collects the Spanish titles and subtitles of the application's pages, plus a few short labels
 * for the dashboard and the village list. The prefixes overlap with those of other tables, for
 * example npc, market and attackProtection, so a prefix alone does not tell where a text is kept.
 */
import type { headings as english } from '../en/headings.ts';

/**
 * Module names such as FARM, BUILD and AutoDodge stay untranslated inside the Spanish sentences.
 * Some subtitles state rules rather than describe a page: breaks.pageSubtitle lists which modules
 * rest and which do not, and market.pageSubtitle names the two reasons for sending resources.
 * Update them when those rules change.
 */
export const headings: Record<keyof typeof english, string> = {
  'dashboard.subtitle': 'Estado de toda la cuenta y control de la automatización',
  'farm.pageHeader': 'Vacas',
  'farm.pageSubtitle': 'Controla las rondas FARM y la estrategia',
  'build.page.title': 'Edificios',
  'build.page.subtitle': 'Haz clic en un terreno para construir, ampliar o demoler.',
  'military.page.subtitle': 'Entrenamiento de tropas por aldea y edificio.',
  'hero.page.subtitle': 'El héroe limpia oasis libres cerca de su aldea y, si lo activas, va de aventuras.',
  'attackProtection.pageSubheader': 'Vigila los ataques entrantes y la defensa AutoDodge.',
  'npc.pageHeader': 'Intercambio NPC',
  'npc.pageSubtitle': 'Reparto automático de recursos con el mercader NPC',
  'market.pageHeader': 'Mercado',
  'market.pageSubtitle': 'Envíos de recursos entre tus propias aldeas, solo si faltan para BUILD o hay hambre',
  'breaks.pageHeader': 'Descansos',
  'breaks.pageSubtitle':
    'Descansos como los de una persona para FARM, BUILD, MILITARY, héroe y MARKET. Attack Detection, NPC y AutoDodge nunca descansan.',
  'villages.pageTitle': 'Aldeas',
  'villages.pageSubtitle': 'Resumen y estado de cada aldea de la cuenta',
  'dataHub.pageHeader': 'Datos',
  'dataHub.pageSubtitle':
    'Lo que el bot sabe de las páginas que ya abrió: valor, antigüedad y fuente. Solo lectura, guardado únicamente en este dispositivo.',
  'dual.title': 'DUAL: cuenta compartida',
  'dashboard.next.label': 'Siguiente',
  'villages.noneKnown': 'Aún no se conocen aldeas',
};
