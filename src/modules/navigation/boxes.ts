import type { Box, Locator, Point, Size } from '../../utils/gamePage.ts';
import { readTarget } from '../../utils/hand/target.ts';
import { readOnlyBoxInPage } from './elements.page.ts';

/** The box of the one element as it is now, without waiting for an element that is gone. */
export function readBox(locator: Locator): Promise<Box | null> {
  return readTarget(locator, readOnlyBoxInPage, undefined);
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
