/*
 * Shows how live mode stands and answers whether it can be armed. liveOverview gathers mode, gate,
 * blockers and the simulator's recent work, while checkLiveArming tests a confirmation against the
 * home village's name. Both get the name and the blockers through the same helpers, so a missing
 * server key is reported alike in each.
 */
import { asFilledText } from '../../../utils/readers.ts';
import { SIMULATOR_RUNS_SHOWN } from '../decision/decisionCodes.ts';
import { evaluateLiveArming, LIVE_ARMING_ERROR, type LiveArming, liveArmBlockers } from '../gate/liveArming.ts';
import { LIVE_GATE_CODE } from '../gate/liveGate.ts';
import type { HeroContext } from '../runtime/heroContext.ts';
import { resolveHome } from '../runtime/homeRecord.ts';
import { HERO_MODE } from '../settings/heroSettingsTypes.ts';
import type { DecisionState } from '../state/decisionState.ts';
import type { LiveOverview, SimulatorCycleView } from './overviewTypes.ts';
import { sectionOf } from './storedOverviews.ts';

/** With the world that live mode would be armed for. */
export type ArmingAnswer = (LiveArming & { ok: false }) | (LiveArming & { ok: true; serverKey: string });

export function liveOverview(context: HeroContext): LiveOverview {
  const { mode, serverKey, armedServerKey } = context.liveGateInput();
  const homeName = homeNameOf(context);
  // Only live mode can be on another server: when the current key is missing or is not the armed
  // one. The last stored simulator runs are listed in reverse, on the copy that slice makes, so
  // the stored order is untouched.
  return {
    mode,
    otherServer: mode === HERO_MODE.LIVE && (!serverKey || serverKey !== armedServerKey),
    staticGate: context.staticLiveGate(),
    armBlockers: armBlockers(homeName, serverKey),
    homeName,
    simulator: sectionOf(context.store.readDecision(), (state) => ({
      runs: (state.simulatorRuns ?? []).slice(-SIMULATOR_RUNS_SHOWN).reverse(),
      cycle: cycleOf(state),
    })),
  };
}

export function checkLiveArming(context: HeroContext, confirmation: unknown): ArmingAnswer {
  const { serverKey } = context.liveGateInput();
  const homeName = homeNameOf(context);
  // Tested before the confirmation, because a positive answer must carry the key.
  if (!serverKey) return { ok: false, error: LIVE_ARMING_ERROR.BLOCKED, blockers: armBlockers(homeName, serverKey) };
  const arming = evaluateLiveArming({ homeName, confirmation });
  return arming.ok ? { ...arming, serverKey } : arming;
}

function homeNameOf(context: HeroContext): string | null {
  return asFilledText(resolveHome(context).village?.name);
}

function armBlockers(homeName: string | null, serverKey: string | null): string[] {
  return [...liveArmBlockers({ homeName }), ...(serverKey ? [] : [LIVE_GATE_CODE.OTHER_SERVER])];
}

function cycleOf({ preSend, pendingSend }: DecisionState): SimulatorCycleView | null {
  // A preSend hides a pendingSend when both are stored. A pending send without a simulation shows
  // no cycle.
  if (preSend)
    return { stage: 'simulating', runsUsed: preSend.runsUsed, candidatesLeft: preSend.candidates?.length ?? 0 };
  return pendingSend?.simulation ? { stage: 'approved', x: pendingSend.x, y: pendingSend.y } : null;
}
