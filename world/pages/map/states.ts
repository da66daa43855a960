export const mapStates = {
  pictures: ['shown', 'late'],
  zoom: ['plain', 'far', 'uneven'],
  middle: ['onTile', 'besideTile'],
  drag: ['moves', 'opensDialog', 'stuck', 'gliding'],
  data: ['whole', 'never', 'scarce', 'late', 'failing', 'noTiles', 'tileTwice', 'otherCoordinates'],
} as const;

export const tileDialogStates = {
  tile: ['pressed', 'other', 'otherInLink'],
  opening: ['quick', 'slow'],
  closing: ['works', 'missesOnce'],
  farmList: ['shown', 'hidden'],
  /** How the dialog tells that a tile is on a farm list. */
  listedBy: ['edit', 'remove', 'details'],
} as const;
