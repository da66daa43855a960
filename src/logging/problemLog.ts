import type { Logger } from './logger.ts';

/** Warns once of a problem that lasts, however often somebody runs into it; null tells that it is over. */
export type ProblemLog = (problem: string | null) => void;

export function createProblemLog(log: Pick<Logger, 'warn'>): ProblemLog {
  let told: string | null = null;
  return (problem) => {
    if (problem !== null && problem !== told) log.warn(problem);
    told = problem;
  };
}
