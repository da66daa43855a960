import type { BotApplication } from '../application/botApplication.ts';
import { INSPECTION_MODE_REASON, type InspectionMode } from '../application/inspectionMode.ts';
import type { LifecycleState } from '../application/runtimeState.ts';
import { isRecord, type JsonRecord } from '../utils/readers.ts';
import type { LifecycleStatus } from './lifecycleStatus.ts';

/** The few things that another program may do with the bot, one that changes something at a time. */
export type LifecycleControlService = {
  /** Refuses with an answer; never fails. */
  execute(action: unknown, params?: unknown): Promise<LifecycleControlResult>;
};

type LifecycleControlResult =
  | { ok: true; action: LifecycleControlAction; changed: boolean; status: LifecycleStatus }
  | { ok: false; action: string | null; error: LifecycleControlRefusal };

export type LifecycleControlAction = (typeof LIFECYCLE_CONTROL_ACTION)[keyof typeof LIFECYCLE_CONTROL_ACTION];
export type LifecycleControlErrorCode = (typeof LIFECYCLE_CONTROL_ERROR)[keyof typeof LIFECYCLE_CONTROL_ERROR];
type LifecycleControlRefusal = { code: LifecycleControlErrorCode; message: string };

export type LifecycleControlServiceDeps = {
  botApplication: Pick<BotApplication<unknown>, 'start' | 'stop'>;
  getLifecycleState: () => LifecycleState;
  inspectionMode: Pick<InspectionMode, 'isActive' | 'activate' | 'deactivate'>;
  buildSanitizedStatus: () => LifecycleStatus;
};

/** Whether something changed, or why nothing did. */
type Outcome = { changed: boolean } | LifecycleControlRefusal;

export const LIFECYCLE_CONTROL_ACTION = {
  STATUS_READ: 'status.read',
  LIFECYCLE_START: 'lifecycle.start',
  LIFECYCLE_STOP: 'lifecycle.stop',
  INSPECTION_ENABLE: 'inspection.enable',
  INSPECTION_DISABLE: 'inspection.disable',
} as const;

const LIFECYCLE_CONTROL_ERROR = {
  UNKNOWN_ACTION: 'unknown-action',
  INVALID_PARAMS: 'invalid-params',
  LIFECYCLE_BUSY: 'lifecycle-busy',
  ALREADY_RUNNING: 'already-running',
  TRANSITION_IN_PROGRESS: 'transition-in-progress',
  INVALID_LIFECYCLE_STATE: 'invalid-lifecycle-state',
  INSPECTION_MODE_ACTIVE: 'inspection-mode-active',
  START_FAILED: 'start-failed',
  STOP_FAILED: 'stop-failed',
  STATUS_UNAVAILABLE: 'status-unavailable',
} as const;

const START_MODE = { NORMAL: 'normal', INSPECTION: 'inspection' } as const;

export function createLifecycleControlService({
  botApplication,
  getLifecycleState,
  inspectionMode,
  buildSanitizedStatus,
}: LifecycleControlServiceDeps): LifecycleControlService {
  let isBusy = false;

  const actions: Record<LifecycleControlAction, (params: JsonRecord) => Outcome | Promise<Outcome>> = {
    'status.read': () => ({ changed: false }),
    'lifecycle.start': (params) => alone(() => start(params.mode)),
    'lifecycle.stop': () => alone(stop),
    'inspection.enable': () => alone(() => switchInspection(enableInspection)),
    'inspection.disable': () => alone(() => switchInspection(inspectionMode.deactivate)),
  };

  return {
    async execute(action, params) {
      if (!isAction(action)) {
        const asked = typeof action === 'string' ? action : null;
        return { ok: false, action: asked, error: refuse('UNKNOWN_ACTION', 'Unknown action.') };
      }
      const given = params ?? {};
      const outcome = isRecord(given)
        ? (refuseParams(action, given) ?? (await actions[action](given)))
        : refuse('INVALID_PARAMS', 'Parameters must be a JSON object.');
      if ('code' in outcome) return { ok: false, action, error: outcome };
      try {
        return { ok: true, action, changed: outcome.changed, status: buildSanitizedStatus() };
      } catch {
        const error = refuse('STATUS_UNAVAILABLE', 'Status snapshot could not be produced.');
        return { ok: false, action, error };
      }
    },
  };

  async function alone(operation: () => Outcome | Promise<Outcome>): Promise<Outcome> {
    if (isBusy) return refuse('LIFECYCLE_BUSY', 'Another lifecycle operation is in progress.');
    isBusy = true;
    try {
      return await operation();
    } finally {
      isBusy = false;
    }
  }

  async function start(mode: unknown = START_MODE.NORMAL): Promise<Outcome> {
    if (mode !== START_MODE.NORMAL && mode !== START_MODE.INSPECTION) {
      return refuse('INVALID_PARAMS', `mode must be "${START_MODE.NORMAL}" or "${START_MODE.INSPECTION}".`);
    }
    const state = getLifecycleState();
    if (state === 'running') return refuse('ALREADY_RUNNING', 'The bot is already running.');
    if (state === 'starting' || state === 'stopping') {
      return refuse('TRANSITION_IN_PROGRESS', `A lifecycle transition is already in progress (${state}).`);
    }
    if (mode === START_MODE.INSPECTION) {
      inspectionMode.activate({ reason: INSPECTION_MODE_REASON.LIFECYCLE_START_OPTION });
    } else if (inspectionMode.isActive()) {
      return refuse(
        'INSPECTION_MODE_ACTIVE',
        'Inspection mode is active; disable it explicitly before starting a normal run.',
      );
    }
    return attempt(botApplication.start, refuse('START_FAILED', 'Start failed.'));
  }

  async function stop(): Promise<Outcome> {
    const wasStopped = getLifecycleState() === 'stopped';
    // A stopped bot may be about to start again by itself.
    const outcome = await attempt(botApplication.stop, refuse('STOP_FAILED', 'Stop failed.'));
    return wasStopped ? { changed: false } : outcome;
  }

  function enableInspection() {
    return inspectionMode.activate({ reason: INSPECTION_MODE_REASON.OPERATOR_REQUEST });
  }

  function switchInspection(change: () => { changed: boolean }): Outcome {
    const state = getLifecycleState();
    if (state === 'stopped') return { changed: change().changed };
    return refuse(
      'INVALID_LIFECYCLE_STATE',
      `Inspection mode can only be changed while the bot is stopped (current state: "${state}").`,
    );
  }
}

/** What went wrong inside is nothing for the outside. */
async function attempt(operation: () => Promise<unknown>, failure: LifecycleControlRefusal): Promise<Outcome> {
  try {
    await operation();
    return { changed: true };
  } catch {
    return failure;
  }
}

function refuseParams(action: LifecycleControlAction, params: JsonRecord): LifecycleControlRefusal | null {
  const allowed = action === LIFECYCLE_CONTROL_ACTION.LIFECYCLE_START ? ['mode'] : [];
  const unexpected = Object.keys(params).filter((name) => !allowed.includes(name));
  if (unexpected.length === 0) return null;
  return refuse('INVALID_PARAMS', `Unsupported parameter(s): ${unexpected.sort().join(', ')}.`);
}

function isAction(action: unknown): action is LifecycleControlAction {
  return Object.values<unknown>(LIFECYCLE_CONTROL_ACTION).includes(action);
}

function refuse(name: keyof typeof LIFECYCLE_CONTROL_ERROR, message: string): LifecycleControlRefusal {
  return { code: LIFECYCLE_CONTROL_ERROR[name], message };
}
