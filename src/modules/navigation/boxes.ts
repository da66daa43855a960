import type { Box, Locator, Point, Size } from '../../utils/gamePage.ts';

/** A busy page may take so long to answer. */
const BOX_TIMEOUT_MS = 5_000;

/** The box as it is now, without waiting for an element that is gone. */
export async function readBox(locator: Locator): Promise<Box | null> {
  try {
    return (await locator.count()) === 0 ? null : await locator.boundingBox({ timeout: BOX_TIMEOUT_MS });
  } catch {
    return null;
  }
}

export function isUsableBox(box: Box | null): box is Box {
  return box !== null && Object.values(box).every(Number.isFinite) && box.width > 0 && box.height > 0;
}

export function boxCenterInsideViewport({ x, y, width, height }: Box, viewport: Size | null): boolean {
  return !viewport || isInsideViewport({ x: x + width / 2, y: y + height / 2 }, viewport);
}

export function isInsideViewport({ x, y }: Point, { width, height }: Size): boolean {
  return x >= 0 && x <= width && y >= 0 && y <= height;
}
