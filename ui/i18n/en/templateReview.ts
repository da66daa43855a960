/**
 * Guides the user in English through previewing a template, approving it and queueing its tasks.
 * The state texts follow that order, and a proposal that changed after its review asks for a new
 * approval. Queueing only stores tasks, which several texts repeat because building also depends
 * on BUILD being switched on. The result is put together from two texts: the "already imported"
 * part starts with a space because its placeholder directly follows "task(s)". With a count of 3
 * it reads "Queued 3 task(s) (already imported - no duplicate created)."
 */
export const templateReview = {
  'buildProposal.title': 'Template Proposal Review',
  'buildProposal.templateLabel': 'Template',
  'buildProposal.preview': 'Preview',
  'buildProposal.approve': 'Approve',
  'buildProposal.queueTemplate': 'Queue Template',
  'buildProposal.gateNotice':
    'Queue Template only stores the tasks. The bot builds them only while BUILD is switched on.',
  'buildProposal.state.idle': 'No proposal reviewed yet.',
  'buildProposal.state.previewing': 'Generating expanded proposal…',
  'buildProposal.state.ready': 'Proposal ready for review. Approve to continue.',
  'buildProposal.state.blocked': 'Proposal is blocked - resolve blockers before approving.',
  'buildProposal.state.changed': 'The proposal changed since your last review. Re-check it below, then Approve again.',
  'buildProposal.state.approving': 'Recording approval…',
  'buildProposal.state.approved': 'Approved. Click Queue Template to persist the durable tasks.',
  'buildProposal.state.queuing': 'Importing approved tasks into the durable store…',
  'buildProposal.state.queued':
    'Queued. Durable tasks were persisted - see the Queue page. Execution is still off by default.',
  'buildProposal.state.error': 'Error: {{code}}',
  'buildProposal.noVillageSelected': 'Select a village on the Villages page first.',
  'buildProposal.noTemplateSelected': 'Select a template to preview.',
  'buildProposal.snapshotMissing':
    'No building snapshot for this village yet. Click Reload snapshot to scan it (read-only; autonomous BUILD stays off).',
  'buildProposal.queueResultSuccess': 'Queued {{count}} task(s){{already}}.',
  'buildProposal.queueResultAlready': ' (already imported - no duplicate created)',
  'buildProposal.queueResultFailed': 'Queue Template failed: {{code}}',
};
