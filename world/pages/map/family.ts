/*
 * Maps the paths of the map page, its block pictures, its tile dialog and its position data to
 * handlers.
 */
import type { PageFamily } from '../../visit.ts';
import { mapPage } from './mapPage.ts';
import { blockPicture } from './pictures.ts';
import { mapPositions } from './positions.ts';
import { tileDialog } from './tileDialog.ts';

export const mapPages: PageFamily = {
  routes: {
    '/karte.php': mapPage,
    '/map/block/*': blockPicture,
    '/map/tile': tileDialog,
    '/api/v1/map/position': mapPositions,
  },
};
