/*
 * Looks at the page without changing it, for the modules that press, drag and hover. Two of the
 * looks run functions from map.page.ts inside the browser, the others ask the locators directly. A
 * page that fails or does not answer in time gives a reason, null or false, and not an exception.
 */
import type { GamePage, Point } from '../../../../utils/gamePage.ts';
import type { MapView } from '../geometry/mapView.ts';
import type { StepResult } from '../tileSource.ts';
import { probeMapPointInPage, readMapViewInPage } from './map.page.ts';
import { MAP_SELECTORS } from './mapSelectors.ts';

/**
 * A failed read still has a view, set to null, so that lookAt can hand it on without asking for ok
 * first.
 */
export type MapViewRead =
  { ok: true; view: MapView; inputs: { x: string; y: string } } | { ok: false; view: null; reason: string };

export async function readView(page: GamePage): Promise<MapViewRead> {
  const { mapContainer, xInput, yInput } = MAP_SELECTORS;
  const valueOfInput = (selector: string) => page.locator(selector).first().inputValue();
  try {
    const container = page.locator(mapContainer);
    if ((await container.count()) !== 1) return { ok: false, view: null, reason: 'map-container-not-unique' };
    // Read together so that geometry and coordinates belong to nearly the same moment; one failing
    // read makes the whole view unreadable.
    const [view, x, y] = await Promise.all([
      container.evaluate(readMapViewInPage),
      valueOfInput(xInput),
      valueOfInput(yInput),
    ]);
    return { ok: true, view, inputs: { x, y } };
  } catch {
    return { ok: false, view: null, reason: 'map-view-unreadable' };
  }
}

export function probePoint(page: GamePage, point: Point): Promise<StepResult> {
  return page
    .locator(MAP_SELECTORS.mapContainer)
    .first()
    .evaluate(probeMapPointInPage, { ...point, controls: MAP_SELECTORS.controlsOverMap })
    .catch(() => ({ ok: false, reason: 'probe-unreadable' }));
}

/** Null when the page does not answer. */
export function countOf(page: GamePage, selector: string): Promise<number | null> {
  return page
    .locator(selector)
    .count()
    .catch(() => null);
}

export function appears(page: GamePage, selector: string, timeout: number): Promise<boolean> {
  return page
    .locator(selector)
    .first()
    .waitFor({ state: 'visible', timeout })
    .then(
      () => true,
      () => false,
    );
}
