export const MAP_SELECTORS = {
  mapLink: '#navigation a.map[href="/karte.php"]',
  mapContainer: '#mapContainer',
  coordinateForm: 'form#mapCoordEnter',
  xInput: 'form#mapCoordEnter #xCoordInputMap',
  yInput: 'form#mapCoordEnter #yCoordInputMap',
  submitButton: 'form#mapCoordEnter button[type="submit"]',
  tileDetails: '#tileDetails:visible',
  dialogClose: 'div.dialog:has(#tileDetails) .dialogCancelButton:visible',
} as const;
