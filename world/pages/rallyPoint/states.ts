export const rallyPointStates = {} as const;
