/*
 * Draws the list of what happened in the shared account. The returned function describes the
 * events, groups them and hands the groups to keyed rows: a lone event becomes a plain entry,
 * several become a disclosure with a summary and the entries inside. What the owner has opened is
 * kept apart from the rows, in two sets of sequences that the disclosures share and update.
 */
import type { Member } from '../../../src/modules/controlPlane/answers/collaboration.ts';
import { translate, translateLine } from '../../i18n/translate.ts';
import { setHidden, setText, setTitle, showText } from '../../parts/draw.ts';
import { dualProblemKey } from '../../parts/dualProblems.ts';
import { byId, make } from '../../parts/elements.ts';
import { joinFacts } from '../../parts/format.ts';
import { createRows, type Row } from '../../parts/rows.ts';
import { type AuditEntry, buildDualAuditContext, describeDualAuditEvent } from './model/auditEntry.ts';
import { type AuditGroup, groupDualAuditEvents, type Saying } from './model/auditGroups.ts';
import type { DualUi } from './model/state.ts';
import { dualRelativeTime, dualTimestamp, localTimestamps } from './model/times.ts';
import { textOf } from './pieces.ts';

/** The sequences whose disclosures are open. A group that grows is made anew, and opens as it was. */
type Opened = { groups: Set<number>; details: Set<number> };

export function createActivityView(): (audit: DualUi['audit'], members: readonly Member[]) => void {
  const error = byId('dualActivityError');
  const empty = byId('dualActivityEmpty');
  const more = byId('dualAuditMore');
  const opened: Opened = { groups: new Set(), details: new Set() };
  const drawGroups = createRows<AuditGroup>(byId('dualActivityList'), {
    // The key names every event of the group. If 8 joins 7 and 6, it goes from '7,6' to '8,7,6'
    // and a new row is made. A single entry that becomes a group changes its key too, so
    // `createRow` may choose the kind once.
    keyOf: (group) => sequencesOf(group).join(','),
    createRow: (group) => (group.events.length > 1 ? createGroup(group, opened) : createSingle(group, opened)),
  });

  return ({ events, errorCode, loaded, nextCursor }, members) => {
    const context = buildDualAuditContext(members);
    // Otherwise an old sequence could open an entry of a later list that carries the same number.
    if (events.length === 0) for (const sequences of Object.values(opened)) sequences.clear();
    setText(error, textOf(dualProblemKey(errorCode)));
    // Shown only once something was loaded and brought no events, not before the first answer or
    // beside an error.
    setHidden(empty, errorCode !== null || !loaded || events.length > 0);
    drawGroups(groupDualAuditEvents(events.map((event) => describeDualAuditEvent(event, context))));
    setHidden(more, nextCursor === null);
  };
}

function createSingle({ newest }: AuditGroup, opened: Opened): Row<AuditGroup> {
  const entry = createEntry(newest, createMetaLine(), opened);
  return { element: entry.element, draw: (group) => entry.draw(group.newest) };
}

function createGroup(group: AuditGroup, opened: Opened): Row<AuditGroup> {
  const meta = createMetaLine();
  const sentence = createSentence();
  const count = make('span', 'tl-badge tl-badge--neutral');
  const body = make('div');
  // The entries inside carry only a time line; actor and device stand in the summary, taken from
  // the newest event.
  const drawEntries = createRows<AuditEntry>(body, {
    keyOf: ({ sequence }) => String(sequence),
    createRow: (entry) => createEntry(entry, createTimeLine(), opened),
  });
  const element = makeDisclosure('tl-dual-event', sequencesOf(group), opened.groups);
  element.dataset.dualAuditGroup = sequencesOf(group).join(',');
  sentence.element.append(count);
  element.append(make('summary', '', meta.element, sentence.element), body);

  return {
    element,
    draw(shown) {
      meta.draw(shown.newest);
      // A group has a sentence and target of its own, so the same piece draws a group and an
      // entry.
      sentence.draw(shown);
      setText(count, translate('dual.audit.groupCount', { count: shown.events.length }));
      drawEntries(shown.events);
    },
  };
}

function createEntry({ sequence, changes }: AuditEntry, head: Row<AuditEntry>, opened: Opened): Row<AuditEntry> {
  const sentence = createSentence();
  const caption = make('summary');
  const element = make('div', 'tl-dual-event', head.element, sentence.element);
  if (changes.length > 0) {
    const details = makeDisclosure('tl-note', [sequence], opened.details);
    // Made once and not touched by `draw`: the changes of a sequence are taken as fixed, while
    // head, sentence and caption are written anew each time.
    const lines = changes.map(({ field, from, to }) => make('li', '', `${field}: ${from} → ${to}`));
    details.dataset.dualAuditDetails = String(sequence);
    details.append(caption, make('ul', '', ...lines));
    element.append(details);
  }

  return {
    element,
    draw(entry) {
      head.draw(entry);
      sentence.draw(entry);
      setText(caption, translate('dual.audit.details'));
    },
  };
}

function createMetaLine(): Row<AuditEntry> {
  const time = make('time');
  const actor = make('span', 'is-default');
  const device = make('span');
  return {
    element: make('span', 'tl-dual-line tl-note', time, actor, device),
    draw({ createdAt, actorName, deviceName }) {
      // Measured at the draw, so it moves on only with the next one.
      const ago = dualRelativeTime(createdAt, Date.now());
      // Without a relative time the timestamp stands here; the title holds it in either case,
      // together with the local times.
      setText(time, ago ? translateLine(ago) : dualTimestamp(createdAt));
      setTitle(time, joinFacts(dualTimestamp(createdAt), localTimestamps(createdAt)));
      setText(actor, actorName ?? translate('dual.audit.administrator'));
      showText(device, deviceName);
    },
  };
}

function createTimeLine(): Row<AuditEntry> {
  const element = make('time', 'tl-note');
  return {
    element,
    draw({ createdAt }) {
      setText(element, dualTimestamp(createdAt));
      setTitle(element, localTimestamps(createdAt));
    },
  };
}

function createSentence(): Row<Saying> {
  const text = make('span', 'tl-dual-sentence');
  const target = make('span', 'is-secondary');
  return {
    element: make('span', 'tl-dual-line', text, target),
    draw({ sentence, targetName }) {
      setText(text, translateLine(sentence));
      showText(target, targetName);
    },
  };
}

function makeDisclosure(className: string, sequences: readonly number[], open: Set<number>): HTMLDetailsElement {
  const details = make('details', className);
  // One remembered sequence is enough, so a group that grew by 8 opens if 7 was open.
  details.open = sequences.some((sequence) => open.has(sequence));
  details.addEventListener('toggle', () => {
    // Closing takes out every sequence of the group; one left behind would open it again when it
    // is next made.
    for (const sequence of sequences) open[details.open ? 'add' : 'delete'](sequence);
  });
  return details;
}

/**
 * The order of the events counts, because the joined numbers serve as the row key.
 */
function sequencesOf({ events }: AuditGroup): number[] {
  return events.map(({ sequence }) => sequence);
}
