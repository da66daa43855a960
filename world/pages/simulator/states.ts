export const simulatorStates = {} as const;
