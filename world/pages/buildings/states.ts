export const buildingStates = {} as const;
