/*
 * Names the elements of the map page, with shared parts so that fields and covering controls
 * agree.
 */
import { DIALOG, DIALOG_CANCEL } from '../../../../game/dialogs.ts';
import { FRAME } from '../../../../game/frame.ts';

const COORDINATE_FORM = '#mapCoordEnter';
const TILE_DIALOG = '.dialog';

/**
 * controlsOverMap goes to closest() in the browser, so it must stay plain CSS; `:visible` works
 * only in locators.
 */
export const MAP_SELECTORS = {
  mapLink: `${FRAME.headerLink}.map[href="/karte.php"]`,
  mapContainer: '#mapContainer',
  controlsOverMap: `#toolbar, ${COORDINATE_FORM}, #minimapContainer, #outline, .innerShadow, ${TILE_DIALOG}`,
  coordinateForm: `form${COORDINATE_FORM}`,
  xInput: `form${COORDINATE_FORM} #xCoordInputMap`,
  yInput: `form${COORDINATE_FORM} #yCoordInputMap`,
  submitButton: `form${COORDINATE_FORM} button[type="submit"]`,
  tileDetails: `${DIALOG.tile}:visible`,
  dialogClose: `div${TILE_DIALOG}:has(${DIALOG.tile}) ${DIALOG_CANCEL}`,
} as const;
