/*
 * Describes the bot's building queue in Spanish, with its overall state, task states and actions.
 */
import type { queue as english } from '../en/queue.ts';

/**
 * notInitialized means the queue does not exist yet, confirmedEmpty that it has no active tasks.
 * Status words are feminine to agree with "tarea". Building Cuartel and level 5 give "Cuartel →
 * nivel 5".
 */
export const queue: Record<keyof typeof english, string> = {
  'queue.bot.state.notInitialized': 'Sin iniciar: todavía no existe la cola de tareas de BUILD.',
  'queue.bot.state.confirmedEmpty': 'No hay tareas activas de BUILD',
  'queue.bot.status.planned': 'Prevista',
  'queue.bot.status.waiting': 'En espera',
  'queue.bot.status.ready': 'Lista',
  'queue.bot.status.running': 'En marcha',
  'queue.bot.status.blocked': 'Bloqueada',
  'queue.bot.status.failed': 'Fallida',
  'queue.bot.action.buildingToLevel': '{{building}} → nivel {{level}}',
  'queue.bot.action.allFieldsToLevel': 'Todos los campos de recursos → {{level}}',
  'queue.bot.action.groupToLevel': 'Campos de «{{group}}» → nivel {{level}}',
  'queue.bot.reasonCodeLine': 'Código: {{code}}',
};
