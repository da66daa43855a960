/*
 * Binds one page and its timings to the steps of the neighbouring modules, so that callers handle
 * the map without knowing either. A move by form runs armMapPositionResponse, enterCoordinate for
 * both axes, submitCoordinates and then the capture's take. A tile is looked at with clickTile,
 * waitForDialog, readDialog and closeDialog. Apart from the page itself, the adapter keeps no
 * state between calls.
 */
import type { Range } from '../../../../config/timing.ts';
import type { GamePage, Point } from '../../../../utils/gamePage.ts';
import { clickPointWithDispatchEvidence, type DispatchEvidence } from '../../../../utils/hand/dispatchEvidence.ts';
import { humanPause } from '../../../../utils/pace.ts';
import type { HeroTiming } from '../../timing/heroTiming.ts';
import type { TileDialogRead } from '../parsers/tileDialog.page.ts';
import type { StepResult } from '../tileSource.ts';
import { enterCoordinate, openMap, type PressResult, submitCoordinates } from './mapControls.ts';
import { type Drag, type DragResult, dragMap } from './mapDrag.ts';
import { type HoverResult, hoverMap, hoverTile } from './mapHover.ts';
import { appears, type MapViewRead, probePoint, readView } from './mapLooks.ts';
import { MAP_SELECTORS } from './mapSelectors.ts';
import { type MapCapabilities, pageCapabilitiesOf } from './pageCapabilities.ts';
import { armMapPositionResponse, type MapPositionCapture } from './positionCapture.ts';
import { closeDialog, dialogCount, readDialog } from './tileDialogSteps.ts';

/** The game's map, for one task under the page lock. Trouble with the page is answered, never thrown. */
export type MapPageAdapter = {
  readonly capabilities: MapCapabilities;
  openMap(): Promise<PressResult>;
  /**
   * Not a promise: listening has begun when the call returns, so it must come before the press
   * that brings the data.
   */
  armMapPositionResponse(): MapPositionCapture;
  readView(): Promise<MapViewRead>;
  enterCoordinate(axis: 'x' | 'y', value: number): Promise<StepResult>;
  submitCoordinates(): Promise<PressResult>;
  /**
   * Null means that the click threw and nothing is known about whether the game received it.
   */
  clickTile(point: Point): Promise<DispatchEvidence | null>;
  hoverMap(options: { stopWhen(): boolean }): Promise<HoverResult>;
  hoverTile(point: Point): Promise<StepResult>;
  dragMap(drag: Drag): Promise<DragResult>;
  /** Of the visible tile dialogs; null when the page does not answer. */
  dialogCount(): Promise<number | null>;
  /**
   * True as soon as one dialog is visible, while readDialog answers null unless there is exactly
   * one.
   */
  waitForDialog(): Promise<boolean>;
  readDialog(): Promise<TileDialogRead | null>;
  closeDialog(): Promise<StepResult>;
  /** As a person pauses. */
  pause(range: Range): Promise<void>;
};

/**
 * The capabilities are read once here for the caller to plan with; the drag and hover steps ask
 * the page again themselves.
 */
export function createMapPageAdapter(page: GamePage, { timings }: { timings: HeroTiming }): MapPageAdapter {
  return {
    capabilities: pageCapabilitiesOf(page),
    openMap: () => openMap(page, timings),
    armMapPositionResponse: () => armMapPositionResponse(page, timings.responseTimeoutMs),
    readView: () => readView(page),
    enterCoordinate: (axis, value) => enterCoordinate(page, timings, axis, value),
    submitCoordinates: () => submitCoordinates(page),
    clickTile: (point) =>
      clickPointWithDispatchEvidence(page, point, { verifyBeforePress: (at) => probePoint(page, at) }).catch(
        () => null,
      ),
    hoverMap: ({ stopWhen }) => hoverMap(page, timings, stopWhen),
    hoverTile: (point) => hoverTile(page, timings, point),
    dragMap: (drag) => dragMap(page, timings, drag),
    dialogCount: () => dialogCount(page),
    waitForDialog: () => appears(page, MAP_SELECTORS.tileDetails, timings.dialogOpenTimeoutMs),
    readDialog: () => readDialog(page),
    closeDialog: () => closeDialog(page, timings),
    pause: (range) => humanPause(...range),
  };
}
