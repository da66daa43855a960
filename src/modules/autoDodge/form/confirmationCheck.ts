/*
 * Compares what the confirmation page is about to send with the raid that was prepared, and names
 * the first difference. verifyConfirmationPage turns the page's fields into a readable summary,
 * and findMismatch judges that summary together with the raw fields. The summary is returned in
 * either case, so a caller can report what the page showed even when it is refused.
 */
import type { ConfirmPageContent } from '../../rallyPoint/confirmPage.page.ts';
import {
  CONFIRM_FIELDS,
  HERO_UNIT_KEY,
  RAID_EVENT_TYPE,
  SEND_CONTROLS,
  SOLDIER_KEYS,
  type TroopCounts,
  waveField,
} from '../../rallyPoint/selectors.ts';
import type { Coordinates } from '../jobs/dodgeJob.ts';
import { numberIn } from './formControls.ts';

export type ExpectedRaid = { troops: TroopCounts; target: Coordinates; sourceVillageId: string };

/** What the confirmation page says it will send. */
type ShownRaid = {
  movementType: string | null;
  verifiedTroops: TroopCounts;
  total: number;
  targetCoords: { x: number | null; y: number | null };
  sourceVillageId: string | null;
  travelDuration: string | null;
  arrivalTime: string | null;
};

/** `reason` is null when the page shows the raid that was filled in. */
export type ConfirmationPageCheck = ShownRaid & { reason: string | null };

type PageContent = Pick<ConfirmPageContent, 'hidden' | 'inputs' | 'inText' | 'atText'>;

export function verifyConfirmationPage(content: PageContent | null, expected: ExpectedRaid): ConfirmationPageCheck {
  const inputs = content?.inputs ?? {};
  // An absent or unreadable count becomes 0 here, which suits the sum but hides that the field was
  // missing.
  const counts = SOLDIER_KEYS.map((key) => [key, numberIn(inputs[waveField(key)]) ?? 0] as const);
  const shown: ShownRaid = {
    movementType: content?.hidden[CONFIRM_FIELDS.eventType] ?? null,
    verifiedTroops: Object.fromEntries(counts),
    total: counts.reduce((sum, [, count]) => sum + count, 0),
    targetCoords: { x: numberIn(inputs[CONFIRM_FIELDS.x]), y: numberIn(inputs[CONFIRM_FIELDS.y]) },
    sourceVillageId: inputs[waveField('villageId')] ?? null,
    travelDuration: content?.inText ?? null,
    arrivalTime: content?.atText ?? null,
  };
  // Without content the summary holds only nulls and zeros, and the missing form is the reason.
  const reason = content
    ? findMismatch(content, shown, expected)
    : `Confirmation form (${SEND_CONTROLS.confirmForm}) not found`;
  return { ...shown, reason };
}

function findMismatch({ hidden, inputs }: PageContent, shown: ShownRaid, expected: ExpectedRaid): string | null {
  if (!(CONFIRM_FIELDS.eventType in hidden)) return 'Hidden eventType input not found on confirmation page';
  if (shown.movementType !== RAID_EVENT_TYPE) {
    return `Movement type is not Raid (eventType=${shown.movementType || 'missing'})`;
  }
  // An empty or unreadable coordinate is null, which equals no number, so it can't pass for 0.
  if (shown.targetCoords.x !== expected.target.x || shown.targetCoords.y !== expected.target.y) {
    return 'Confirmation page target coordinates do not match the prepared target';
  }
  // Reads the raw fields, not verifiedTroops: Number(undefined) is NaN and differs from 0 too, so
  // a missing t4 is refused even when no t4 was expected.
  if (SOLDIER_KEYS.some((key) => Number(inputs[waveField(key)]) !== (expected.troops[key] ?? 0))) {
    return 'Confirmation page troop counts do not match the troops filled on the previous step';
  }
  // Reached only when all counts match, so this stops a raid whose expected counts are themselves
  // all 0.
  if (shown.total <= 0) return 'No positive troop count on the confirmation page';
  // Unlike a soldier's field, the hero's may be absent, which counts as 0.
  if (Number(inputs[waveField(HERO_UNIT_KEY)] ?? 0) !== 0) {
    return 'Hero (t11) count must be zero; sending the hero is not supported yet';
  }
  if (shown.sourceVillageId !== expected.sourceVillageId) {
    return 'Confirmation page source village ID does not match the expected village';
  }
  return null;
}
