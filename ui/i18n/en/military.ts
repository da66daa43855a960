/**
 * Names why a troop queue gets its next look: short queue, missing resources or routine.
 */
export const military = {
  'military.editor.reason.queue': 'queue below target',
  'military.editor.reason.resources': 'waiting for resources',
  'military.editor.reason.recheck': 'routine recheck',
};
