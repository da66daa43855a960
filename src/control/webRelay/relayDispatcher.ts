import type { NotifyWebAction, WebActionOutcome } from '../../application/workspace/webAccess/headsUp.ts';
import {
  type RelayAnswer,
  type RelayDispatcher,
  refuseRequest as refuse,
  type WireResultCode,
  type WriteRequest,
} from '../../application/workspace/webAccess/relay/terms.ts';
import { createLogger } from '../../logging/logger.ts';
import { letGo } from '../../utils/letGo.ts';
import { fieldsOf } from '../../utils/readers.ts';
import { sha256 } from '../../utils/sha256.ts';
import { systemTimers } from '../../utils/timeSource.ts';
import type { RelayedBot } from './arming.ts';
import { type Channel, findRead, findWrite, readArgs, SHARED_STATE_CHANNEL, type WriteRule } from './channels.ts';
import { holds, type Rights, rightsOf } from './rights.ts';
import { createWriteLedger } from './writeLedger.ts';

export type RelayDispatcherDeps = {
  getBot(): RelayedBot;
  toWireValue(value: unknown): RelayAnswer;
  notifyWebAction: NotifyWebAction;
};

type Write = { rule: Channel & WriteRule; args: unknown[]; rights: Rights; key: string; request: WriteRequest };

const WRITE_KEY_PATTERN = /^[A-Za-z0-9_-]{8,128}$/;
/** A browser is answered before the control plane gives up on it. */
const ANSWER_LIMIT_MS = 20_000;

const log = createLogger('WEB RELAY', '🌐');

/**
 * Lets browsers at a closed part of the command object. A channel is an operation's name and `args` its arguments;
 * `write` is `{ key, confirmed }`: what makes a repeated write known, and the dangers that its sender has confirmed.
 */
export function createRelayDispatcher({ getBot, toWireValue, notifyWebAction }: RelayDispatcherDeps): RelayDispatcher {
  const ledger = createWriteLedger();
  let running = 0;

  return {
    async dispatch(request) {
      const channel = findRead(request.channel);
      const rights = rightsOf(request);
      if (!channel) return refuse('web-relay-channel-refused');
      if (!rights) return refuse('web-relay-permission-denied');
      const args = readArgs(channel, request.args);
      if (!args) return refuse('web-relay-args-refused');
      const isLocked = request.channel === SHARED_STATE_CHANNEL && !rights.mayEditSettings;
      const answer = isLocked ? readLockedSharedState() : call(channel, args);
      return answerInTime(answer.then(toWireValue), 'web-relay-timeout');
    },

    async dispatchWrite(request) {
      const rule = findWrite(request.channel, request.args);
      const rights = request.actor ? rightsOf(request) : null;
      if (!rule) return refuse('web-relay-channel-refused');
      if (!rights) return refuse('web-relay-permission-denied');
      if (!request.controlEnabled) return refuse('web-relay-control-disabled');
      if (rule.grant && !holds(rights, rule.grant)) return refuse('web-relay-permission-denied');
      const args = readArgs(rule, request.args);
      const { key } = fieldsOf(request.write);
      if (!args || typeof key !== 'string' || !WRITE_KEY_PATTERN.test(key)) return refuse('web-relay-args-refused');
      const outcome = runOnce({ rule, args, rights, request, key: `${rights.memberId}:${key}` });
      return answerInTime(outcome, 'web-relay-outcome-pending');
    },
  };

  /** One at a time, since a write is judged by the state that the one before has left. */
  async function runOnce(write: Write): Promise<RelayAnswer> {
    const { rule, args, key } = write;
    const fingerprint = sha256(JSON.stringify([rule.operation, args]));
    const known = ledger.find(key);
    if (known) return known.fingerprint === fingerprint ? known.outcome : refuse('web-relay-idempotency-mismatch');
    if (!rule.isUrgent && (running > 0 || ledger.isFull())) return refuse('web-relay-busy');

    running += 1;
    const outcome = judgeAndRun(write).finally(() => {
      running -= 1;
    });
    ledger.note(key, { fingerprint, outcome });
    return outcome;
  }

  async function judgeAndRun({ rule, args, rights, key, request }: Write): Promise<RelayAnswer> {
    const refuseForNow = (code: WireResultCode) => {
      ledger.forget(key);
      return refuse(code);
    };
    if (await rule.refusedWhen?.(args, getBot())) return refuseForNow('web-relay-args-refused');
    const danger = rule.danger && ((await rule.danger.when?.(args, getBot())) ?? true) ? rule.danger.kind : null;
    if (danger) {
      const { confirmed } = fieldsOf(request.write);
      if (!holds(rights, `danger.${danger}`)) return refuseForNow('web-relay-permission-denied');
      if (!Array.isArray(confirmed) || !confirmed.includes(danger))
        return refuseForNow('web-relay-confirmation-required');
    }

    const { notifyMemberAction } = request;
    let outcome: WebActionOutcome = 'failed';
    try {
      const value = await call(rule, args);
      outcome = outcomeOf(value);
      return toWireValue(value);
    } finally {
      const name = rule.operation === 'executeCommand' ? args[0] : rule.operation;
      log.info(`${name} from the browser of ${notifyMemberAction ? 'a member' : 'the owner'}: ${outcome}.`);
      if (danger) letGo((notifyMemberAction ?? notifyWebAction)(danger, outcome));
    }
  }

  async function call({ operation }: Channel, args: unknown[]): Promise<unknown> {
    return Reflect.apply(getBot().commands[operation], undefined, args);
  }

  async function readLockedSharedState(): Promise<unknown> {
    const { operational, settings } = await getBot().commands.getWorkspaceSharedState();
    return { operational: { ...operational, mayEdit: false }, settings: { ...settings, mayEdit: false } };
  }
}

/** What takes longer goes on by itself. */
function answerInTime(answer: Promise<RelayAnswer>, late: WireResultCode): Promise<RelayAnswer> {
  return new Promise((resolve, reject) => {
    const timer = systemTimers.setTimer(() => resolve(refuse(late)), ANSWER_LIMIT_MS).unref();
    letGo(answer.then(resolve, reject).finally(() => systemTimers.clearTimer(timer)));
  });
}

/** A start answers the status, also when it has failed. */
function outcomeOf(value: unknown): WebActionOutcome {
  const { ok, success, bot } = fieldsOf(value);
  if (ok === false || success === false) return 'refused';
  return ['error', 'auth-failed'].includes(String(fieldsOf(bot).state)) ? 'failed' : 'ok';
}
