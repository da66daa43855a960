/**
 * Holds the English texts for the table of a proposed build plan, its totals, blockers and
 * capacity warnings, and for reloading the snapshot. Some texts are fragments meant to sit inside
 * others, which is why they start in lower case and have no full stop. With kind "storage" and
 * owner 3, originGenerated reads "Auto-added (storage, for step 3)". In the same way a capacity
 * requirement fits {{requirement}} in the "truncated" texts, which already put it in brackets.
 * These keys define what the other languages must supply, and a changed placeholder has to change
 * in every language.
 */
export const buildReview = {
  'buildProposal.columnOrigin': 'Origin',
  'buildProposal.columnBuilding': 'Building',
  'buildProposal.columnSlot': 'Slot',
  'buildProposal.columnLevel': 'Target Level',
  'buildProposal.columnCost': 'Cost',
  'buildProposal.columnReason': 'Reason',
  'buildProposal.originOriginal': 'Template step',
  'buildProposal.originRequest': 'Your request',
  'buildProposal.originGenerated': 'Auto-added ({{kind}}, for step {{owner}})',
  'buildProposal.kind.prerequisite': 'prerequisite',
  'buildProposal.kind.storage': 'storage',
  'buildProposal.rowsEmpty': 'No proposal steps yet - click Preview.',
  'buildProposal.totalsTitle': 'Totals',
  'buildProposal.totalsOriginal': 'Original steps only',
  'buildProposal.totalsGenerated': 'Auto-added dependencies only',
  'buildProposal.totalsCombined': 'Combined (what will actually be queued)',
  'buildProposal.blockersTitle': 'Blockers',
  'buildProposal.warningsHeading': 'Warnings',
  'buildProposal.unknownCode': 'unknown code',
  'buildProposal.blocker.nothingReachable':
    'No level in this plan fits the maximum warehouse or granary capacity, so there is nothing to queue. See the warnings for details.',
  'buildProposal.blocker.countExceedsFields':
    'A "top {{count}}" step needs {{count}} fields of its group, but this village has only {{fieldCount}}.',
  'buildProposal.capacity.requirementWarehouse':
    'level {{level}} needs warehouse capacity {{required}}, but the warehouse holds at most {{maximum}}',
  'buildProposal.capacity.requirementGranary':
    'level {{level}} needs granary capacity {{required}}, but the granary holds at most {{maximum}}',
  'buildProposal.capacity.requirementStorage':
    'level {{level}} needs storage capacity {{required}}, but the maximum is {{maximum}}',
  'buildProposal.capacity.groupNothingReachable': '{{group}} to {{requested}}: no level is reachable — {{requirement}}',
  'buildProposal.capacity.groupTruncated': '{{group}} to {{requested}} → truncated to {{to}} ({{requirement}})',
  'buildProposal.capacity.nothingReachable':
    '{{name}}: no level is reachable (requested {{requested}}) — {{requirement}}',
  'buildProposal.capacity.truncated': '{{name}} {{from}} → {{to}} (requested {{requested}}: {{requirement}})',
  'buildProposal.capacity.truncatedTarget': '{{name}} to {{requested}} → truncated to {{to}} ({{requirement}})',
  'buildProposal.refreshSnapshot': 'Reload snapshot',
  'buildProposal.refreshSnapshotInProgress': 'Refreshing…',
  'buildProposal.refreshSnapshotFailedNoReason': 'Snapshot refresh failed with no reason reported. Try again.',
  'buildProposal.refreshSnapshotBusy': 'Please wait: another action is running. Try again when it finishes.',
  'buildProposal.refreshSnapshotFailed': 'Snapshot refresh failed: {{reason}}',
  'buildProposal.refreshSnapshotIncompleteNavigation': 'Snapshot incomplete: could not open {{pages}}. Try again.',
  'buildProposal.refreshSnapshotIncomplete': 'Snapshot incomplete ({{codes}}). Try again.',
  'buildProposal.snapshotPartsNotReadYet':
    'Not read yet: {{parts}}. Press “Reload snapshot” to have the bot read everything.',
};
