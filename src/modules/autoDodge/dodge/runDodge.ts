/*
 * Takes one attack from the owner's settings to a DodgeResult. After the checks on switch, village
 * and target, the run is prepared, held until its dispatch time and sent. A stage answers either
 * what the next one needs or an Ending, which goes straight back to be built into the result. The
 * stages share one DodgeRun, so the time already spent still counts when the preparation begins
 * anew.
 */
import type { GamePage } from '../../../utils/gamePage.ts';
import type { OwnVillageTroops } from '../../rallyPoint/ownTroops.ts';
import { type DodgeConfig, getDodgeTarget } from '../dodgeTarget.ts';
import type { DodgedAttack } from '../jobs/dodgeJob.ts';
import type { DodgeJobTiming } from '../jobs/timing.ts';
import { dodgeLog } from '../log.ts';
import { missingTarget, SWITCHED_OFF } from '../obstacle.ts';
import { buildResult, type DodgeResult, type Ending, tooLate } from './dodgeResult.ts';
import {
  activeDurationOf,
  type DodgeHooks,
  type DodgeOrders,
  type DodgeRun,
  type DodgeWays,
  latenessOf,
} from './dodgeRun.ts';
import { isLedAway, isReady, prepare } from './prepare.ts';
import { send } from './send.ts';
import { waitForDispatch } from './waitForDispatch.ts';

/** Sends the soldiers of an attacked village on a raid to its dodge target. Whoever calls it holds the page. */
export type RunDodge = (
  page: GamePage,
  attack: DodgedAttack,
  timing: DodgeJobTiming,
  hooks: DodgeHooks,
) => Promise<DodgeResult>;

export function createRunDodge({ config, ...ways }: DodgeWays & { config: DodgeConfig }): RunDodge {
  return async function runAutoDodgeForAttack(page, attack, timing, hooks) {
    const { enabled, mode } = config.autoDodge;
    const { targetVillageDid: villageId, targetVillageId: mapId, targetVillageName: name } = attack;
    // An ending that names its own mode wins, since the owner may change the mode while the run is
    // under way.
    const end = (ending: Ending) => buildResult(ending.mode ?? mode, attack, ending);
    // Reads the config afresh at each call, so a target or mode changed during the wait is
    // noticed.
    const readOrders = (): DodgeOrders | null => {
      const target = getDodgeTarget(config, villageId);
      return target ? { mode: config.autoDodge.mode, target } : null;
    };

    if (!enabled) return end(SWITCHED_OFF);
    if (!villageId) {
      const reason = 'Attack summary is missing targetVillageDid; cannot resolve the attacked village';
      return end({ step: 'missing-village-did', reason });
    }
    dodgeLog.info(
      `Mode: ${mode} | Village DID: ${villageId} | Map ID: ${mapId ?? 'unknown'} | Village: ${name ?? 'unknown'}`,
    );
    const orders = readOrders();
    if (!orders) return end(missingTarget(villageId));

    const run: DodgeRun = {
      ...ways,
      ...hooks,
      page,
      attack,
      timing,
      readOrders,
      // The switch is read from the config again here; the value taken at the start would miss a
      // switch-off during the run.
      checkInterruption: (options) => (config.autoDodge.enabled ? hooks.checkInterruption(options) : 'disabled'),
      startedAt: Date.now(),
      spent: { loginAttempts: 0, loginMs: 0, waitMs: 0 },
    };
    const ending = await dodge(run);
    // Later spreads win: the orders from the start only fill in for endings that bring none, such
    // as a failed preparation.
    return end({ ...orders, ...ending, activeDurationMs: activeDurationOf(run) });
  };
}

async function dodge(run: DodgeRun): Promise<Ending> {
  // Nobody is ever pushed off the page, so it may have come long after the job was due.
  if (latenessOf(run) === 'too-late') return tooLate('late-after-lock-wait');
  const ending = await prepareAndSend(run);
  // Once Confirm is pressed the troops may be gone, so only failures before it allow a second and
  // last try.
  const canBeginAnew = hasFailedBeforeConfirm(ending) && latenessOf(run) !== 'too-late';
  if (!canBeginAnew || !(await isLedAway(run))) return ending;
  dodgeLog.info('The game shows another village or a login; preparing the Rally Point again.');
  return prepareAndSend(run);
}

async function prepareAndSend(run: DodgeRun): Promise<Ending> {
  const prepared = await prepare(run);
  if (!isReady(prepared)) return prepared;
  const ready = await waitForDispatch(run, prepared);
  return isReady(ready) ? sendAsOrdered(run, ready.troops) : ready;
}

/** Begins a new form when the owner has named another target while one was being filled. */
async function sendAsOrdered(run: DodgeRun, troops: OwnVillageTroops): Promise<Ending> {
  const orders = run.readOrders();
  if (!orders) return missingTarget(run.attack.targetVillageDid);
  const ending = await send(run, troops, orders);
  // The answer 'target-changed' comes only while another form still fits before the attack, which
  // keeps this from repeating without end.
  return ending.reason === 'target-changed' ? sendAsOrdered(run, troops) : { ...orders, ...ending };
}

const hasFailedBeforeConfirm = ({ step, confirmation }: Ending): boolean =>
  step === 'rally-point-navigation' || step === 'prepare' || (step === 'confirmation' && !confirmation?.clickedConfirm);
