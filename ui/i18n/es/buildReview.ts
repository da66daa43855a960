/*
 * Words the Spanish review of a building plan before it is queued: the table of steps, the totals,
 * the blockers and warnings, and the result of rereading the village. Several entries are
 * fragments meant to be placed inside others. A storage requirement is worded first and then goes
 * into a sentence through {{requirement}}, while a kind word goes into the origin column through
 * {{kind}}. The keys start with buildProposal although the export is called buildReview, so search
 * by key prefix when looking for a text.
 */
import type { buildReview as english } from '../en/buildReview.ts';

/**
 * The capacity.requirement texts start in lower case and have no final stop because they land in
 * the middle of a longer line. With name Cuartel, from 3, to 8, requested 10, and a requirement
 * filled with level 9, required 12000 and maximum 9600, truncated reads "Cuartel 3 → 8 (pedido 10:
 * el nivel 9 necesita un almacén de 12000, pero caben como mucho 9600)". In countExceedsFields,
 * {{count}} appears twice and both places take the same number. The label of refreshSnapshot is
 * quoted word for word in snapshotPartsNotReadYet, so change both together.
 */
export const buildReview: Record<keyof typeof english, string> = {
  'buildProposal.columnOrigin': 'Origen',
  'buildProposal.columnBuilding': 'Edificio',
  'buildProposal.columnSlot': 'Terreno',
  'buildProposal.columnLevel': 'Nivel objetivo',
  'buildProposal.columnCost': 'Coste',
  'buildProposal.columnReason': 'Motivo',
  'buildProposal.originOriginal': 'Paso de plantilla',
  'buildProposal.originRequest': 'Tu petición',
  'buildProposal.originGenerated': 'Añadido ({{kind}}, para el paso {{owner}})',
  'buildProposal.kind.prerequisite': 'requisito',
  'buildProposal.kind.storage': 'almacenaje',
  'buildProposal.rowsEmpty': 'Aún no hay pasos: pulsa «Vista previa».',
  'buildProposal.totalsTitle': 'Totales',
  'buildProposal.totalsOriginal': 'Solo los pasos originales',
  'buildProposal.totalsGenerated': 'Solo lo añadido',
  'buildProposal.totalsCombined': 'En total (lo que entrará en cola)',
  'buildProposal.blockersTitle': 'Bloqueos',
  'buildProposal.warningsHeading': 'Avisos',
  'buildProposal.unknownCode': 'código desconocido',
  'buildProposal.blocker.nothingReachable':
    'Ningún nivel de este plan cabe en la capacidad máxima del almacén o del granero, así que no hay nada que poner en cola. Mira los avisos.',
  'buildProposal.blocker.countExceedsFields':
    'Un paso «Más altos: {{count}}» necesita {{count}} campos de su grupo, pero esta aldea solo tiene {{fieldCount}}.',
  'buildProposal.capacity.requirementWarehouse':
    'el nivel {{level}} necesita un almacén de {{required}}, pero caben como mucho {{maximum}}',
  'buildProposal.capacity.requirementGranary':
    'el nivel {{level}} necesita un granero de {{required}}, pero caben como mucho {{maximum}}',
  'buildProposal.capacity.requirementStorage':
    'el nivel {{level}} necesita una capacidad de {{required}}, pero el máximo es {{maximum}}',
  'buildProposal.capacity.groupNothingReachable':
    '{{group}} a {{requested}}: ningún nivel es alcanzable — {{requirement}}',
  'buildProposal.capacity.groupTruncated': '{{group}} a {{requested}} → recortado a {{to}} ({{requirement}})',
  'buildProposal.capacity.nothingReachable':
    '{{name}}: ningún nivel es alcanzable (pedido {{requested}}) — {{requirement}}',
  'buildProposal.capacity.truncated': '{{name}} {{from}} → {{to}} (pedido {{requested}}: {{requirement}})',
  'buildProposal.capacity.truncatedTarget': '{{name}} a {{requested}} → recortado a {{to}} ({{requirement}})',
  'buildProposal.refreshSnapshot': 'Releer la aldea',
  'buildProposal.refreshSnapshotInProgress': 'Releyendo…',
  'buildProposal.refreshSnapshotFailedNoReason': 'La relectura falló sin indicar el motivo. Inténtalo de nuevo.',
  'buildProposal.refreshSnapshotBusy': 'Espera: hay otra acción en marcha. Inténtalo cuando termine.',
  'buildProposal.refreshSnapshotFailed': 'La relectura falló: {{reason}}',
  'buildProposal.refreshSnapshotIncompleteNavigation':
    'Lectura incompleta: no se pudo abrir {{pages}}. Inténtalo de nuevo.',
  'buildProposal.refreshSnapshotIncomplete': 'Lectura incompleta ({{codes}}). Inténtalo de nuevo.',
  'buildProposal.snapshotPartsNotReadYet':
    'Aún sin leer: {{parts}}. Pulsa «Releer la aldea» para que el bot lo lea todo.',
};
