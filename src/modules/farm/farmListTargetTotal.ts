import { parseAmount, ratioIn } from '../../game/texts.ts';

/** How many targets a list holds, told by its status, its add-target cell or its start button; null when none says. */
export function parseFarmListTargetTotal(
  statusText: string | null,
  startText: string | null,
  addTargetText: string | null = null,
): number | null {
  const inStartButton = /\(([^()]+)\)/.exec(startText ?? '')?.[1];
  return ratioIn(statusText)?.denominator ?? ratioIn(addTargetText)?.nominator ?? parseAmount(inStartButton);
}
