/** One measured figure; with a limit, exceeding it is a failure. */
export type BenchRow = { name: string; value: number; unit: string; limit?: number };
