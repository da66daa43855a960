/*
 * Projects the known oases into table rows, and the scan's progress, budgets and last stop into
 * cards and notes. A row takes its estimates from the oasis's own model, or from the ranking of
 * the last decision if it has no model. Words and codes travel side by side: the text is
 * translated, and the raw codes go along for the title. Without an available registry there are no
 * rows, the cards say N.A. and the notes stay hidden.
 */
import type { HeroOverview } from '../../../../src/control/hero/heroAnswers.ts';
import type { OasisOverview } from '../../../../src/modules/hero/overviews/overviewTypes.ts';
import type { RankingRow } from '../../../../src/modules/hero/state/oasisDecision.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { findText, translate } from '../../../i18n/translate.ts';
import { findCodeText } from '../../../parts/codeText.ts';
import { joinFacts, NOT_AVAILABLE } from '../../../parts/format.ts';
import {
  contentOf,
  findCodesText,
  formatHeroAge,
  heroCodeText,
  heroEstimateText,
  isCode,
  type Panel,
  placeText,
  stopText,
  type Told,
  yesOrNo,
} from './texts.ts';

/**
 * Just the available variant, so the helpers below need not check for it again.
 */
type Registry = Extract<OasisOverview, { available: true }>;
type Oasis = Registry['oases'][number];

/**
 * Codes that share one note, because each means that a part of the hero's data could not be read.
 */
const HERO_GAPS = ['HERO_HEALTH_UNKNOWN', 'HERO_STRENGTH_UNKNOWN', 'HERO_OFF_BONUS_UNKNOWN'];

export function projectRegistry(overview: HeroOverview | null, nowMs: number): Panel & { rows: Told<string[]>[] } {
  const registry = overview?.oases.available ? overview.oases : null;
  // Any missing link on the way, such as no decision yet, gives an empty ranking, and rows without
  // a model then show N.A. for loss and reward.
  const ranked = contentOf(overview?.decision.decision)?.lastDecision?.ranking?.evaluated ?? [];
  const rows = (registry?.oases ?? []).map((oasis) => ({
    text: describeOasis(oasis, ranked, nowMs),
    codes: reasonsOf(oasis),
  }));
  // Tested below by type and not by truth, so a scan at 0 still shows its progress.
  const { done, planned } = registry?.scan ?? {};
  const noteIf = (isSo: unknown, key: TextKey) => (isSo ? translate(key) : null);
  return {
    rows,
    values: {
      CardOasesFound: heroEstimateText(registry?.unoccupiedCount),
      CardScanProgress:
        typeof done === 'number' && typeof planned === 'number'
          ? translate('hero.card.scanProgressValue', { done, planned })
          : NOT_AVAILABLE,
      CardMovesToday: registry ? translate('hero.card.budgetValue', registry.moves) : NOT_AVAILABLE,
      CardClicksToday: registry ? translate('hero.card.budgetValue', registry.clicks) : NOT_AVAILABLE,
      CardLastStop: stopText(registry?.lastStop, nowMs),
    },
    notes: {
      MapDataNote: noteIf(registry?.methodB.lastBodyAt === null, 'hero.discovery.mapDataNone'),
      DiscoveryNote: noteIf(registry?.discoveryCentre.source === 'scan-village', 'hero.discovery.scanVillageNote'),
      HaltedNotice: noteIf(registry?.halted, 'hero.card.halted'),
      EstimatesNote: registry && rows.length > 0 ? describeEstimates(registry.estimates, nowMs) : null,
    },
    codes: { CardLastStop: [registry?.lastStop?.code], EstimatesNote: [registry?.estimates.reason] },
  };
}

/**
 * Null hides the note when the reason is not a code. The two specific texts are tried before the
 * general one, which names the reason.
 */
function describeEstimates({ available, reason, heroObservedAt }: Registry['estimates'], nowMs: number): string | null {
  if (available) return translate('hero.estimates.basis', { age: formatHeroAge(heroObservedAt, nowMs) });
  if (!isCode(reason)) return null;
  if (reason === 'HERO_PAGE_UNPROVEN') return translate('hero.estimates.noHeroRead');
  if (HERO_GAPS.includes(reason)) return translate('hero.estimates.heroIncomplete');
  return translate('hero.estimates.unavailable', { code: heroCodeText(reason) });
}

/**
 * The cells are matched to the table's header cells by position, so their order and number must
 * follow the table's columns.
 */
function describeOasis(oasis: Oasis, ranked: readonly RankingRow[], nowMs: number): string[] {
  const { model, distanceFields: value } = oasis;
  // If an oasis was ranked more than once, the last entry counts.
  const ranking = ranked.findLast(({ mapId }) => mapId === oasis.mapId);
  return [
    placeText(oasis),
    heroAnimalsText(oasis),
    value === null ? NOT_AVAILABLE : translate('hero.table.distanceValue', { value }),
    yesOrNo(oasis.farmListed),
    formatHeroAge(oasis.animalsAt || oasis.lastCheckedAt, nowMs),
    heroRowReasonsText(oasis) || translate('hero.reason.none'),
    heroEstimateText(model ? model.loss : ranking?.expectedHealthLossPoints),
    heroEstimateText(model ? model.reward : ranking?.rewardTotal),
  ];
}

/**
 * Missing animals mean unknown and give N.A. with the reason. An empty record means that the place
 * was seen without animals, which is a different text.
 */
function heroAnimalsText({ animals, animalsTotal: total, animalsUnknownReason }: Oasis): string {
  if (!animals) return joinFacts(NOT_AVAILABLE, findCodeText('hero.table.animalsUnknown.', animalsUnknownReason));
  // Sorted by unit key, which keeps the order steady whatever order the data has. Units without a
  // name or with a count of 0 are left out.
  const herds = Object.entries(animals)
    .sort(([one], [other]) => one.localeCompare(other))
    .flatMap(([unit, count]) => {
      const name = findText(`hero.animal.${unit}`);
      return name && count > 0 ? `${name} ${count}` : [];
    });
  if (herds.length === 0) return translate('hero.table.noAnimals');
  return joinFacts(herds.join(', '), total !== null && translate('hero.table.animalsTotal', { total }));
}

/**
 * With a model, its hard reasons come first, then the preferences, and a code found in both is
 * listed once. Without one the oasis's own reasons are used.
 */
function reasonsOf({ model, reasons }: Oasis): readonly string[] {
  return model ? [...new Set([...model.reasons, ...model.preferenceReasons])] : reasons;
}

/**
 * The two branches treat unknown reasons differently: with a model the bare code is shown, without
 * one the reason is dropped from the text and remains in the row's codes. Both can come back
 * empty, which the caller turns into its text for no reason.
 */
function heroRowReasonsText(oasis: Oasis): string | null {
  if (oasis.model) return findCodesText(reasonsOf(oasis), oasis.model.reasonDetails);
  return reasonsOf(oasis)
    .flatMap((reason) => findCodeText('hero.reason.', reason) ?? [])
    .join(', ');
}
