export const farmListStates = {} as const;
