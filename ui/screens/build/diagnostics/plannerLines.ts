/*
 * Turns a build planner preview into the translated lines of the diagnostics block. A missing
 * preview, one without a selected field and one with a field each give their own list. Codes from
 * the planner pass through a single table to become text, and most lines end up as "label: value".
 */
import type { BuildPlannerPreview } from '../../../../src/modules/economy/planning/plannerPreview.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import { getLocalizedBuildingLabel, getResourceLabel } from '../../../parts/build/labels.ts';
import { LIVE_RESOURCE_KEYS } from '../../../parts/liveVillage.ts';

/**
 * The keys are plain strings, so a code that isn't listed can still be looked up; listCodes then
 * falls back to the text for an unknown reason instead of dropping the code.
 */
const BUILD_PLANNER_CODE_I18N_KEYS: ReadonlyMap<string, TextKey> = new Map<string, TextKey>([
  ['max-field-level-reached', 'build.planner.reasonMaxFieldLevelReached'],
  ['catalog-max-level-reached', 'build.planner.reasonCatalogMaxLevelReached'],
  ['catalog-entry-missing', 'build.planner.reasonCatalogEntryMissing'],
  ['catalog-level-data-missing', 'build.planner.reasonCatalogLevelDataMissing'],
  ['preview-based-on-partial-snapshot', 'build.planner.reasonPartialSnapshot'],
  ['no-resource-fields-observed', 'build.planner.reasonNoResourceFieldsObserved'],
  ['no-eligible-candidates', 'build.planner.reasonNoEligibleCandidates'],
  ['lowest-level-selected', 'build.planner.reasonLowestLevelSelected'],
  ['planner-evaluation-failed', 'build.planner.reasonEvaluationFailed'],
]);

/** Which field the planner would upgrade next, or why none. */
export function formatBuildPlannerPreviewLines(
  preview: Pick<BuildPlannerPreview, 'selectedCandidate' | 'blockers' | 'warnings'> | null,
): string[] {
  // Without a preview there are no codes to list, so a fixed one supplies the reason.
  if (!preview)
    return [
      translate('build.planner.previewUnavailable'),
      ...listCodes('build.planner.reason', ['no-resource-fields-observed']),
    ];
  const { selectedCandidate: field, blockers } = preview;
  const warnings = listCodes('build.planner.warnings', preview.warnings);
  // Blockers are listed only when no field was selected; warnings end the list with or without a
  // field.
  if (!field)
    return [translate('build.planner.noCandidate'), ...listCodes('build.planner.blocked', blockers), ...warnings];
  const { cost, buildTimeSeconds1x: seconds } = field;
  // A missing cost passes through `&&` unchanged, so `??` below can pick the "unavailable" text.
  const costText = cost && LIVE_RESOURCE_KEYS.map((key) => `${getResourceLabel(key)} ${cost[key]}`).join(', ');
  return [
    labelled('build.planner.nextCandidate', getLocalizedBuildingLabel(field)),
    labelled('build.planner.slotLabel', field.aid),
    translate('build.planner.levelRange', { current: field.currentLevel, target: field.targetLevel }),
    ...listCodes('build.planner.reason', [field.reasonCode]),
    labelled('build.planner.estimatedCost', costText ?? translate('build.planner.costUnavailable')),
    labelled(
      'build.planner.baseBuildTime',
      seconds === null ? translate('build.planner.buildTimeUnavailable') : formatBuildTimeSeconds1x(seconds),
    ),
    ...warnings,
  ];
}

function formatBuildTimeSeconds1x(seconds: number): string {
  // Rounded before it is split: 59.6 becomes 60 and reads as 1 minute 0 seconds, not as 60
  // seconds.
  const whole = Math.round(seconds);
  const rest = `${whole % 60} ${translate('common.secondsUnit')}`;
  // Minutes are the largest unit, so 3725 seconds give 62 minutes 5 seconds.
  return whole < 60 ? rest : `${Math.floor(whole / 60)} ${translate('common.minutesUnit')} ${rest}`;
}

/**
 * Gives one line or none: an empty list of codes adds nothing where the result is spread, so no
 * label is left without a value.
 */
function listCodes(label: TextKey, codes: readonly string[]): string[] {
  const texts = codes.map((code) => translate(BUILD_PLANNER_CODE_I18N_KEYS.get(code) ?? 'build.planner.reasonUnknown'));
  return texts.length > 0 ? [labelled(label, texts.join(', '))] : [];
}

function labelled(label: TextKey, value: string): string {
  return `${translate(label)}: ${value}`;
}
