/*
 * Supplies the Spanish text for reviewing a build plan made from a template, from preview through
 * approval to placing its tasks in the queue. The state entries trace that path: idle, previewing,
 * ready, approving, approved, queuing and queued, with blocked, changed and error as the ways it
 * can stall. A changed plan sends the user back to review and approve again. Queuing only stores
 * tasks, and the notices repeat that nothing is built unless BUILD is switched on.
 */
import type { templateReview as english } from '../en/templateReview.ts';

/**
 * The ids start with buildProposal, not with the name of this table, and the Polish buildReview
 * table uses the same prefix, so a new id must be unique across both. queueResultAlready begins
 * with a space because {{already}} directly follows {{count}}: count 4 gives "Tareas en cola: 4
 * (ya estaban añadidas, sin duplicados).", while an empty value gives "Tareas en cola: 4."
 * Trimming that space would join the number to the bracket. The text of queueTemplate is quoted in
 * gateNotice and state.approved, so rename all three together.
 */
export const templateReview: Record<keyof typeof english, string> = {
  'buildProposal.title': 'Revisión del plan de la plantilla',
  'buildProposal.templateLabel': 'Plantilla',
  'buildProposal.preview': 'Vista previa',
  'buildProposal.approve': 'Aprobar',
  'buildProposal.queueTemplate': 'Poner plantilla en cola',
  'buildProposal.gateNotice':
    '«Poner plantilla en cola» solo guarda las tareas. El bot las construye únicamente con BUILD activado.',
  'buildProposal.state.idle': 'Aún no se ha revisado ningún plan.',
  'buildProposal.state.previewing': 'Calculando el plan completo…',
  'buildProposal.state.ready': 'Plan listo para revisar. Apruébalo para continuar.',
  'buildProposal.state.blocked': 'El plan está bloqueado: resuelve los bloqueos antes de aprobarlo.',
  'buildProposal.state.changed': 'El plan cambió desde tu última revisión. Revísalo de nuevo y vuelve a aprobarlo.',
  'buildProposal.state.approving': 'Registrando la aprobación…',
  'buildProposal.state.approved': 'Aprobado. Pulsa «Poner plantilla en cola» para guardar las tareas.',
  'buildProposal.state.queuing': 'Guardando las tareas aprobadas…',
  'buildProposal.state.queued':
    'En cola. Las tareas se guardaron: mira la página Cola. La ejecución sigue desactivada por defecto.',
  'buildProposal.state.error': 'Error: {{code}}',
  'buildProposal.noVillageSelected': 'Elige primero una aldea en la página Aldeas.',
  'buildProposal.noTemplateSelected': 'Elige una plantilla para la vista previa.',
  'buildProposal.snapshotMissing':
    'Aún no se han leído los edificios de esta aldea. Pulsa «Releer la aldea» (solo lectura; BUILD sigue desactivado).',
  'buildProposal.queueResultSuccess': 'Tareas en cola: {{count}}{{already}}.',
  'buildProposal.queueResultAlready': ' (ya estaban añadidas, sin duplicados)',
  'buildProposal.queueResultFailed': 'No se pudo poner la plantilla en cola: {{code}}',
};
