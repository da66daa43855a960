/** One line of a verdict. Without a limit it only tells. */
export type Figure = {
  name: string;
  value: number;
  unit?: string;
  /**
   * Both limits are inclusive: a value equal to its limit passes.
   */
  atMost?: number;
  atLeast?: number;
  /** Where to look in the ledger. */
  cases?: readonly object[];
};

/**
 * The test is put as a negation so that NaN, which satisfies no comparison, fails instead of
 * slipping through. A missing limit becomes an infinity and so never binds.
 */
export const fails = ({ value, atMost = Infinity, atLeast = -Infinity }: Figure): boolean =>
  !(value <= atMost && value >= atLeast);

/** What must never happen. */
export const never = (name: string, cases: readonly object[]): Figure => ({
  name,
  cases,
  value: cases.length,
  atMost: 0,
});

const TOLD_CASES = 3;

/**
 * Gives one aligned line, and below it, only for a failing figure, its first three cases as JSON.
 */
export function describe(figure: Figure): string {
  const { name, value, unit = '', atMost, atLeast, cases = [] } = figure;
  const limit = atMost === undefined ? (atLeast === undefined ? '' : `at least ${atLeast}`) : `at most ${atMost}`;
  const shown = Number.isInteger(value) ? String(value) : value.toFixed(1);
  const line = `${name.padEnd(72)} ${shown.padStart(6)} ${unit.padEnd(4)} ${limit}`.trimEnd();
  if (!fails(figure)) return line;
  return [`${line}  FAILS`, ...cases.slice(0, TOLD_CASES).map((told) => `    ${JSON.stringify(told, withDates)}`)].join(
    '\n',
  );
}

/**
 * Only numbers under these keys are taken for times; others stay as they are.
 */
const withDates = (key: string, value: unknown) =>
  ['at', 'from', 'to'].includes(key) && typeof value === 'number' ? new Date(value).toISOString() : value;
