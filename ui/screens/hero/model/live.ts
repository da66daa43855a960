/*
 * Projects the live-mode section of the overview into what the screen shows about arming, its
 * obstacles and the simulator's runs, and words the answer to a change of mode. Both paths share
 * the same blocker texts, so a refusal reads like the standing notice. Sections that are not
 * available arrive as null and end in N.A., hidden notes or an empty list.
 */
import type { HeroModeAnswer } from '../../../../src/control/hero/heroAnswers.ts';
import type { LiveOverview } from '../../../../src/modules/hero/overviews/overviewTypes.ts';
import type { AnimalCounts } from '../../../../src/modules/hero/state/oasesState.ts';
import type { SimulatorRunRecord } from '../../../../src/modules/hero/state/simulatorCycle.ts';
import { translate } from '../../../i18n/translate.ts';
import { joinFacts, NOT_AVAILABLE } from '../../../parts/format.ts';
import { isInspectionModeRefusal } from '../../../shell/refusals.ts';
import {
  contentOf,
  findCodesText,
  formatHeroAge,
  heroCodeText,
  heroEstimateText,
  isCode,
  type Panel,
  placeText,
  type Told,
} from './texts.ts';

export type LivePanel = Panel & {
  canArm: boolean;
  offersArming: boolean;
  isLive: boolean;
  simulatorRuns: Told<string>[];
};

const RUNS_SHOWN = 10;
/**
 * Free text from the back end is shown only if it is 1 to 600 of these characters. A line break, a
 * colon or an angle bracket drops the whole detail, not just that character.
 */
const PLAIN_DETAIL = /^[\w =|,.()-]{1,600}$/;

export function projectLive(live: LiveOverview | null, nowMs: number): LivePanel {
  const isLive = live?.mode === 'live';
  // Live mode that belongs to another game world does not count as armed here: arming is offered
  // again, together with the notice about the other world.
  const isForOtherWorld = isLive && live.otherServer;
  const isArmed = isLive && !isForOtherWorld;
  // A blank name counts as none. The name itself is kept untrimmed for the confirm label.
  const homeName = live?.homeName?.trim() ? live.homeName : null;
  const blockers = findBlockersText(live?.armBlockers);
  const isHomeUnknown = live?.armBlockers?.includes('HERO_HOME_UNRESOLVED') === true;
  const obstacles = [isForOtherWorld && translate('hero.live.otherServer'), blockers && blockedText(blockers)];
  const { cycle, runs = [] } = contentOf(live?.simulator) ?? {};
  // Offering and allowing differ: with a blocker or without a home name the controls are still
  // offered, but canArm is false. Without a live section neither holds, since homeName is null
  // too.
  return {
    isLive,
    offersArming: live !== null && !isArmed,
    canArm: !isArmed && !blockers && homeName !== null,
    simulatorRuns: runs.slice(0, RUNS_SHOWN).map((run) => ({
      text: heroSimulatorRunText(run, nowMs),
      codes: [run.reasons, run.preferenceReasons].flat(),
    })),
    values: { LiveConfirmLabel: homeName ? translate('hero.live.confirmLabel', { name: homeName }) : NOT_AVAILABLE },
    notes: {
      LiveBlocked: isArmed ? null : obstacles.filter(Boolean).join(' '),
      LiveHomeHint: !isArmed && isHomeUnknown ? translate('hero.live.homeHint') : null,
      LiveState: isArmed ? translate('hero.live.armedSimulator') : null,
      SimulatorCycle: !cycle
        ? null
        : cycle.stage === 'approved'
          ? translate('hero.simulator.cycle.approved', { x: cycle.x, y: cycle.y })
          : translate('hero.simulator.cycle.simulating', { runs: cycle.runsUsed, left: cycle.candidatesLeft }),
    },
    codes: { LiveBlocked: live?.armBlockers },
  };
}

/**
 * The order of the checks matters: success is settled first, then the refusals with a text of
 * their own, and any other error ends in the general failure text.
 */
export function describeModeAnswer(answer: HeroModeAnswer | null): string {
  if (answer?.success) return translate(answer.mode === 'live' ? 'hero.live.armed' : 'hero.live.disarmed');
  if (isInspectionModeRefusal(answer)) return translate('inspection.readOnlyNotice');
  if (answer?.error === 'hero-live-confirmation-mismatch') return translate('hero.live.confirmMismatch');
  if (answer?.error === 'hero-live-arming-blocked' && answer.blockers)
    return blockedText(findBlockersText(answer.blockers) ?? translate('hero.decision.none'));
  return translate('hero.live.failed');
}

/**
 * Entries that do not look like codes are left out, and null, not an empty string, says that no
 * text remained.
 */
function findBlockersText(codes: readonly string[] = []): string | null {
  const texts = codes.filter(isCode).map((code) =>
    // Of all that can keep live mode from being switched on, it stands for no world at all.
    code === 'HERO_LIVE_OTHER_SERVER' ? translate('military.editor.dataError.worldNotSelected') : heroCodeText(code),
  );
  return texts.join('; ') || null;
}

function blockedText(blockers: string): string {
  return `${translate('hero.live.blocked')} ${blockers}`;
}

function heroSimulatorRunText(run: SimulatorRunRecord, nowMs: number): string {
  const { model, game, verdict } = run;
  const isRefused = verdict === 'refused';
  // Trimmed before the test, so a detail of blanks becomes empty and fails the pattern's minimum
  // of one character.
  const detail = run.detail?.trim() ?? '';
  return joinFacts(
    formatHeroAge(run.at, nowMs),
    placeText(run),
    translate(`hero.simulator.verdict.${verdict}`),
    !isRefused &&
      translate('hero.simulator.run', {
        modelAttack: heroEstimateText(model?.attack),
        gameAttack: heroEstimateText(game?.attack),
        modelDefence: heroEstimateText(model?.defence),
        gameDefence: heroEstimateText(game?.defence),
        modelLoss: heroEstimateText(model?.lossPoints),
        gameLoss: heroEstimateText(game?.lossPoints),
        modelKills: killsText(model?.kills),
        gameKills: killsText(game?.kills),
      }),
    findCodesText([run.reasons, run.preferenceReasons].flat(), run.details),
    isRefused && PLAIN_DETAIL.test(detail) && translate('hero.simulator.detail', { detail }),
  );
}

/**
 * Adds up the counts of all kinds, so 4 and 11 give 15. An empty record gives 0, while missing
 * kills stay null or undefined and become N.A.
 */
function killsText(kills: AnimalCounts | null | undefined): string {
  return heroEstimateText(kills && Object.values(kills).reduce((sum, count) => sum + count, 0));
}
