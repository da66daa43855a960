/*
 * Keeps two revisioned documents, the settings and the module switches, and serves reading and
 * writing them. A write passes the check of rights and revision, has its new content validated,
 * replaces the old content and is then noted in the audit. Both documents live as long as the
 * service and are changed in place, so those who were handed them see later writes.
 */
import { isDeepStrictEqual } from 'node:util';
import type { Core } from '../core.ts';
import { type Device, mayEditSettings } from '../model.ts';
import { type Body, forMembers, isBody, type Methods, refuse, refuseField } from '../routes.ts';

export type Documents = ReturnType<typeof serveDocuments>;

/** Written only by who has seen its last revision. At revision 0 nobody has written it yet. */
type Revised<Content> = { content: Content; revision: number; updatedAt: number | null; updatedBy: Device | null };

type Switches = { modules: Record<string, boolean>; autoDodgeMode: string };

const MODULES = ['farm', 'build', 'military', 'npc', 'attackDetection', 'autoDodge', 'hero'];
const DODGE_MODES = ['prepare-only', 'confirm-dry-run', 'live'];
/**
 * Copied wherever it is used, so that no document shares this object.
 */
const ALL_OFF = Object.fromEntries(MODULES.map((module) => [module, false]));

/** The two things that a workspace shares: its settings, and its module switches. */
export function serveDocuments({ workspace, clock, audit }: Core) {
  const settings = unwritten<Body>({});
  const switches = unwritten<Switches>({ modules: { ...ALL_OFF }, autoDodgeMode: 'prepare-only' });

  const methods: Methods = {
    getWorkspaceSettings: forMembers('GET /workspace/settings', ({ device }) => answerSettings(device)),
    updateWorkspaceSettings: forMembers('PUT /workspace/settings', ({ device, body }) => {
      assertMayWrite(settings, device, body);
      const payload = isBody(body.payload) ? body.payload : refuseField('payload');
      // Compared before the write, since afterwards the content is the payload itself. With { a:
      // 1, b: 2 } stored, a payload of { a: 1, b: 3 } gives ['b'].
      const changedKeys = Object.keys(payload).filter((key) => !isDeepStrictEqual(payload[key], settings.content[key]));
      // The payload replaces the content whole; it is not merged, so a key left out is gone.
      write(settings, device, payload);
      audit.note('SETTINGS_CHANGED', device, { type: 'SETTINGS', after: { revision: settings.revision, changedKeys } });
      return answerSettings(device);
    }),

    getOperationalState: forMembers('GET /workspace/operational-state', ({ device }) => answerSwitches(device)),
    updateOperationalState: forMembers('PATCH /workspace/operational-state', ({ device, body }) => {
      assertMayWrite(switches, device, body);
      // Still the old state after the write, because `write` puts a new object in its place and
      // does not alter this one.
      const before = switches.content;
      // Stopping all keeps the dodge mode and ignores any `changes` sent along.
      const after = body.action === 'stop-all' ? { ...before, modules: { ...ALL_OFF } } : change(before, body.changes);
      // The first write counts even if it alters nothing: it moves the revision from 0 to 1, which
      // is what makes the state `initialized`. Later, an equal state leaves the revision alone.
      const changed = switches.revision === 0 || !isDeepStrictEqual(before, after);
      if (changed) write(switches, device, after);
      noteSwitches(device, before, after, body.action === 'stop-all');
      return { ...answerSwitches(device), changed };
    }),
  };
  return { methods, settings, switches, describe };

  function describe({ revision, updatedAt, updatedBy }: Revised<unknown>) {
    return {
      revision,
      updatedAt: clock.say(updatedAt),
      updatedByMemberId: updatedBy?.member.id ?? null,
      updatedByDeviceId: updatedBy?.id ?? null,
    };
  }

  function answerSettings({ member }: Device): Body {
    return {
      settings: { ...describe(settings), payload: settings.content, mayEdit: mayEditSettings(workspace, member) },
    };
  }

  function answerSwitches({ member }: Device): Body {
    const mayEdit = mayEditSettings(workspace, member);
    return { ...describe(switches), state: switches.content, mayEdit, initialized: switches.revision > 0 };
  }

  // Rights come first, then the form of the revision, then its value. If the document is at 3 and
  // the caller expects 2, he gets a conflict that names revision 3 and who wrote it, so that he
  // can read again and retry.
  function assertMayWrite(document: Revised<unknown>, { member }: Device, { expectedRevision }: Body): void {
    if (!mayEditSettings(workspace, member)) refuse(403, 'settings-not-editable');
    if (!Number.isInteger(expectedRevision)) refuseField('expectedRevision');
    const { revision: currentRevision, ...last } = describe(document);
    if (expectedRevision !== currentRevision) refuse(409, 'settings-revision-conflict', { currentRevision, ...last });
  }

  // The one place where a revision rises, by exactly one a write. The time is kept unskewed;
  // `describe` applies the skew.
  function write<Content>(document: Revised<Content>, updatedBy: Device, content: Content): void {
    Object.assign(document, { content, revision: document.revision + 1, updatedAt: clock.now(), updatedBy });
  }

  function noteSwitches(by: Device, before: Switches, after: Switches, isStopAll: boolean): void {
    const note = (action: string, facts: Body) => audit.note(action, by, { type: 'OPERATIONAL_STATE', after: facts });
    const switched = MODULES.filter((module) => before.modules[module] !== after.modules[module]);
    // Stopping all is noted once, even with an empty list when everything was off already;
    // otherwise each switched module gets an event of its own.
    if (isStopAll) note('STOP_ALL_REQUESTED', { stoppedModules: switched });
    else for (const module of switched) note('MODULE_STATE_CHANGED', { module, enabled: after.modules[module] });
    const from = before.autoDodgeMode;
    const to = after.autoDodgeMode;
    if (from !== to) note('AUTODODGE_MODE_CHANGED', { from, to });
  }
}

function unwritten<Content>(content: Content): Revised<Content> {
  return { content, revision: 0, updatedAt: null, updatedBy: null };
}

/**
 * A partial change: { modules: { farm: true } } turns the farm on and leaves the other modules and
 * the dodge mode as they were. An unknown module, a value that is not a boolean or an unknown mode
 * refuses the whole change.
 */
function change(before: Switches, changes: unknown): Switches {
  const { modules: wanted = {}, autoDodgeMode = before.autoDodgeMode } = isBody(changes)
    ? changes
    : refuseField('changes');
  // Worked on as a copy, so a refusal halfway through the loop leaves the stored switches
  // untouched.
  const modules = { ...before.modules };
  for (const [module, isOn] of Object.entries(isBody(wanted) ? wanted : refuseField('changes.modules'))) {
    modules[module] = MODULES.includes(module) && typeof isOn === 'boolean' ? isOn : refuseField('changes.modules');
  }
  return {
    modules,
    autoDodgeMode: DODGE_MODES.find((mode) => mode === autoDodgeMode) ?? refuseField('changes.autoDodgeMode'),
  };
}
