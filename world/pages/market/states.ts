export const marketStates = {} as const;
