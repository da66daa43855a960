/*
 * Words the automatic and manual NPC exchange in Spanish, including its schedule, its daily gold
 * budget and the warnings shown before gold is spent. The schedule reasons explain how the next
 * check was chosen: from a forecast, from a threshold already reached, after a failed visit, or
 * from the maximum interval.
 */
import type { npc as english } from '../en/npc.ts';

/**
 * Four reasons begin with "sin previsión" and differ in the cause: no data, old data, crop not
 * rising, or a threshold that cannot be reached. Keep them distinct, since each points to another
 * remedy. The manual dialog has one body for no daily limit and one for a limit already used up,
 * which warns that one more exchange can exceed it.
 */
export const npc: Record<keyof typeof english, string> = {
  'npc.autoTitle': 'NPC automático',
  'npc.runNow': 'NPC ahora',
  'npc.nextCheckLabel': 'Próxima revisión',
  'npc.budget.usedTodayLabel': 'Gastado hoy',
  'npc.budget.limitReached': 'Límite diario de oro NPC alcanzado',
  'npc.schedule.mode.smart': 'Inteligente',
  'npc.schedule.mode.timer': 'Temporizador',
  'npc.schedule.reason.forecast': 'según la previsión',
  'npc.schedule.reason.thresholdReached': 'umbral alcanzado',
  'npc.schedule.reason.thresholdReachedBackoff': 'umbral alcanzado, nuevo intento tras un intervalo',
  'npc.schedule.reason.retryBackoff': 'la última visita falló, nuevo intento tras un intervalo',
  'npc.schedule.reason.maxInterval': 'intervalo máximo',
  'npc.schedule.reason.noData': 'sin previsión: no hay datos',
  'npc.schedule.reason.stale': 'sin previsión: datos antiguos',
  'npc.schedule.reason.cropNotRising': 'sin previsión: el cereal no sube',
  'npc.schedule.reason.thresholdUnreachable': 'sin previsión: umbral inalcanzable',
  'npc.enableWarning.title': '¿Activar el NPC automático?',
  'npc.enableWarning.body':
    'El intercambio NPC cuesta oro de Travian. Con el NPC automático activo, el bot puede gastar oro por sí solo cuando se cumplan las condiciones.',
  'npc.enableWarning.cancel': 'Cancelar',
  'npc.enableWarning.confirm': 'Activar',
  'npc.confirmNow.title': '¿Hacer el intercambio NPC?',
  'npc.confirmNow.noLimitBody': 'No hay límite diario de oro. El intercambio puede gastar oro de Travian.',
  'npc.confirmNow.limitReachedBody':
    'El límite de oro de hoy para NPC está agotado. Un intercambio más puede superarlo.',
  'npc.confirmNow.cancel': 'Cancelar',
  'npc.confirmNow.confirm': 'Hacer una vez',
};
