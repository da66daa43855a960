/*
 * Holds the rules of scouting that need no page: building a request from a village and its form,
 * and putting the queue, its items and any refusal into words. Codes from the back end are mapped
 * to text keys, with a general text for those that have no entry. Functions that answer a key
 * leave translating to the caller, so that a message can follow a change of language; the others
 * answer finished text.
 */
import type { ScoutCode } from '../../../../src/modules/farm/scout/scoutCodes.ts';
import type { ScoutItem, ScoutQueueSnapshot } from '../../../../src/modules/farm/scout/scoutQueue.ts';
import type { FarmScoutRequest } from '../../../../src/modules/farm/scout/scoutRequest.ts';
import type {
  ScoutSettings,
  ScoutSettingsErrors,
  ScoutSettingsLimits,
} from '../../../../src/modules/farm/scout/scoutSettings.ts';
import type { TextKey } from '../../../i18n/dictionaries.ts';
import { translate } from '../../../i18n/translate.ts';
import type { VillageRow } from './rowModel.ts';

/** What is chosen and typed under an open player, for all his villages. */
export type ScoutRowForm = { mission: string; count: string };

/**
 * What a village row shows of one queue item; the id is what a cancel command needs.
 */
export type ScoutChip = { id: string; tone: 'success' | 'error' | 'neutral'; text: string; cancellable: boolean };

/**
 * Takes the last part of each matching key, so 'farm.scout.reason.queueFull' yields 'queueFull'. A
 * name without a text therefore fails to compile.
 */
type ReasonName<Key = TextKey> = Key extends `farm.scout.reason.${infer Name}` ? Name : never;

export const FARM_SCOUT_MISSION_OPTIONS = ['resources', 'defense', 'both'] as const;

const MISSIONS = ['resources', 'defense'] as const;
/**
 * Looked up by plain string, since a code may come from outside the known set. The satisfies
 * clause checks both sides, codes and names, but being partial it does not demand an entry for
 * every code.
 */
const REASON_NAMES = new Map<string, ReasonName>(
  Object.entries({
    'scout-queue-full': 'queueFull',
    'scout-duplicate': 'duplicate',
    'scout-bot-not-running': 'botNotRunning',
    'scout-gameplay-not-allowed': 'gameplayNotAllowed',
    'inspection-mode-active': 'inspection',
    'scout-target-unknown': 'targetUnknown',
    'scout-target-own-village': 'targetOwnVillage',
    'scout-target-own-alliance': 'targetOwnAlliance',
    'scout-source-village-unknown': 'sourceUnknown',
    'scout-request-invalid': 'requestInvalid',
    'scout-session-unavailable': 'sessionUnavailable',
    'scout-tribe-unknown': 'tribeUnknown',
    'scout-village-switch-failed': 'villageSwitchFailed',
    'scout-rally-point-failed': 'rallyPointFailed',
    'scout-send-form-missing': 'sendFormMissing',
    'scout-unit-not-in-form': 'unitMissing',
    'scout-not-enough-scouts': 'notEnoughScouts',
    'scout-raid-unavailable': 'raidUnavailable',
    'scout-form-fill-failed': 'formFillFailed',
    'scout-form-mismatch': 'formMismatch',
    'scout-confirm-page-missing': 'confirmPageMissing',
    'scout-confirm-mismatch': 'confirmMismatch',
    'scout-mission-unconfirmed': 'missionUnconfirmed',
    'scout-confirm-result-unknown': 'confirmResultUnknown',
    'scout-unexpected-error': 'unexpected',
    'scout-bot-stopped': 'botStopped',
    'scout-cancelled-by-operator': 'cancelled',
    'scout-no-active-page': 'noActivePage',
    'scout-item-not-cancellable': 'notCancellable',
    'scout-item-not-found': 'notCancellable',
  } satisfies Partial<Record<ScoutCode, ReasonName>>),
);
const SETTINGS_STATUS_KEYS = new Map<string, TextKey>([
  ['inspection-mode-active', 'farm.scout.reason.inspection'],
  ['storage-persistence-blocked', 'farm.scout.settings.persistenceBlocked'],
  ['invalid-scout-settings', 'farm.scout.settings.invalid'],
]);

/**
 * A new object on each call, because the form is changed in place and belongs to a single player.
 */
export const createFarmScoutRowForm = (): ScoutRowForm => ({ mission: 'resources', count: '1' });

/** The request, or the key of why none is sent. */
export function buildFarmScoutRequest(
  { vid, scoutSourceVillageId }: Pick<VillageRow, 'vid' | 'scoutSourceVillageId'>,
  form: ScoutRowForm,
): FarmScoutRequest | TextKey {
  // Checked before the number, so a village without a source reports that first, whatever has been
  // typed.
  if (!scoutSourceVillageId) return 'farm.scout.error.noSource';
  // Accepts one to six digits with blanks around them: " 12 " gives 12. An empty text, "1.5", "-3"
  // and seven digits all become 0, which is refused below just like a typed "0"; the largest
  // number that passes is 999999.
  const count = /^\d{1,6}$/.test(form.count.trim()) ? Number(form.count) : 0;
  if (count === 0) return 'farm.scout.error.countInvalid';
  // "both" is a choice of the form only; the request names the missions one by one, so it becomes
  // resources and defense.
  const missions = MISSIONS.filter((mission) => form.mission === mission || form.mission === 'both');
  return { targetVid: vid, missions, count, sourceVillageId: scoutSourceVillageId };
}

export function farmScoutReasonKey(code: string | undefined): TextKey {
  return `farm.scout.reason.${REASON_NAMES.get(code ?? '') ?? 'generic'}`;
}

/** The latest item of each mission. */
export function describeFarmScoutItems(queue: ScoutQueueSnapshot | null, vid: number): ScoutChip[] {
  // The order is fixed by the list of missions, not by the queue. A mission without an item yields
  // an empty list, which flatMap drops, so a village has two chips at most.
  return MISSIONS.flatMap((mission) => {
    // Searches from the end, so it counts on newer items standing after older ones in the
    // snapshot.
    const latest = queue?.items.findLast((item) => item.targetVid === vid && item.mission === mission);
    return latest ? chipOf(latest) : [];
  });
}

export function describeFarmScoutQueueSummary(queue: ScoutQueueSnapshot | null): string {
  return queue ? translate('farm.scout.queueSummary', { active: queue.activeCount, max: queue.maxQueued }) : '';
}

export function describeFarmScoutSettingsError(
  field: keyof ScoutSettings,
  errors: ScoutSettingsErrors,
  limits: ScoutSettingsLimits | null,
): string {
  if (!errors[field]) return '';
  // This error concerns the two pause fields against each other, so it gets its own text without a
  // range.
  if (errors[field] === 'min-above-max') return translate('farm.scout.settings.error.pauseOrder');
  // Both pause fields share one range and one text. As long as no limits are loaded, the range is
  // filled with empty texts, and the error still shows.
  const { min = '', max = '' } = (field === 'maxQueued' ? limits?.maxQueued : limits?.pauseSeconds) ?? {};
  return translate(`farm.scout.settings.error.${field === 'maxQueued' ? 'maxQueued' : 'pause'}`, { min, max });
}

export function farmScoutSettingsStatusKey(code: string | undefined): TextKey {
  return SETTINGS_STATUS_KEYS.get(code ?? '') ?? 'farm.scout.settings.saveFailed';
}

function chipOf(item: ScoutItem): ScoutChip {
  const { id, mission, status, reason } = item;
  // Who has cancelled it himself needs no reason.
  const why = reason && reason !== 'scout-cancelled-by-operator' ? ` — ${describeReason(reason, item)}` : '';
  // Only sent and failed have a tone of their own; every other status is neutral. Cancelling is
  // offered only while the item is still queued.
  return {
    id,
    tone: status === 'sent' ? 'success' : status === 'failed' ? 'error' : 'neutral',
    text: `${translate(`farm.scout.mission.${mission}`)}: ${translate(`farm.scout.status.${status}`)}${why}`,
    cancellable: status === 'queued',
  };
}

function describeReason(reason: ScoutCode, { sourceVillageName, sourceVillageId }: ScoutItem): string {
  // A lack of scouts is the one reason that names the village they should have come from, by its
  // id if the name is empty.
  if (reason !== 'scout-not-enough-scouts') return translate(farmScoutReasonKey(reason));
  return translate('farm.scout.reason.notEnoughScoutsIn', { village: sourceVillageName || sourceVillageId });
}
