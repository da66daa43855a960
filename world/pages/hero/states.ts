export const heroStates = {} as const;
