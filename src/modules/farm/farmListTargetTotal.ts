import { withoutBidiControls } from '../../utils/text.ts';

/** How many targets a list holds, told by its status, its add-target cell or its start button; null when none says. */
export function parseFarmListTargetTotal(
  statusText: string | null,
  startText: string | null,
  addTargetText: string | null = null,
): number | null {
  const [status, start, addTarget] = [statusText, startText, addTargetText].map((text) =>
    withoutBidiControls(text ?? ''),
  );
  const total =
    status?.match(/\d+\s*\/\s*(\d+)/)?.[1] ??
    addTarget?.match(/(\d+)\s*\/\s*\d+/)?.[1] ??
    start?.match(/\((\d+)\)/)?.[1];
  return total === undefined ? null : Number(total);
}
