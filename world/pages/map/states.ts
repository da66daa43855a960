export const mapStates = {} as const;
