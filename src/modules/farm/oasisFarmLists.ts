import { withoutMarks } from '../../game/texts.ts';

/** As far as names of farm lists are compared. */
export function normalizeFarmListNameForCompare(name: string | null | undefined): string {
  return withoutMarks(name ?? '')
    .trim()
    .toLowerCase();
}

/** Whether the owner lets a list's targets be raided on although their last raid was won with losses. */
export function isConfiguredOasisFarmList(
  name: string | null,
  { farmSafety }: { farmSafety: { oasisFarmListNames: readonly string[] } },
): boolean {
  const wanted = normalizeFarmListNameForCompare(name);
  return wanted !== '' && farmSafety.oasisFarmListNames.some((one) => normalizeFarmListNameForCompare(one) === wanted);
}
