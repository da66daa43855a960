import type { GamePage } from '../../utils/gamePage.ts';

type Read<A, R> = string | ((argument: A) => R | Promise<R>);

type Question = {
  read: Read<unknown, unknown>;
  argument: unknown;
  resolve(answer: unknown): void;
  reject(error: unknown): void;
};

type Answer = { answer: unknown } | { problem: string };

/** Most readings take the page far less time than the way there and back: those asked for in one turn go together. */
export function shareTrips(page: GamePage): void {
  const evaluate = page.evaluate.bind(page);
  let waiting: Question[] = [];

  page.evaluate = <R, A>(read: Read<A, R>, argument?: A) =>
    new Promise<R>((resolve, reject) => {
      if (waiting.push({ read, argument, resolve, reject } as Question) === 1) setImmediate(depart);
    });

  function depart(): void {
    const questions = waiting;
    waiting = [];
    const args = questions.map(({ argument }) => argument);
    evaluate(together(questions), args).then(
      (answers) => deliver(questions, typeof answers === 'string' ? JSON.parse(answers) : answers),
      (error) => {
        for (const { reject } of questions) reject(error);
      },
    );
  }
}

/**
 * One function for the page, in which no question can spoil the answer to another. It answers as text, which costs the
 * page a fraction of what the library does with a structure; only what no text can hold goes the library's way.
 */
function together(questions: readonly Question[]): (args: unknown[]) => Promise<string | Answer[]> {
  const reads = questions.map(({ read }) => (typeof read === 'string' ? `() => (${read})` : String(read)));
  const inPage = `return Promise.all([${reads.join(',\n')}].map(async (read, index) => {
    try { return { answer: await read(args[index]) }; } catch (error) { return { problem: String(error) }; }
  })).then((answers) => {
    // A page's own scripts may have changed how values become text.
    let isText = [{}, [], '', 0].every(({ toJSON }) => toJSON === undefined);
    const text = isText && JSON.stringify(answers, (_, value) => {
      if (value === undefined || (typeof value === 'number' && !Number.isFinite(value))) isText = false;
      return value;
    });
    return isText ? text : answers;
  });`;
  return new Function('args', inPage) as ReturnType<typeof together>;
}

function deliver(questions: readonly Question[], answers: readonly Answer[]): void {
  for (const [index, { resolve, reject }] of questions.entries()) {
    const given = answers[index];
    if (given && 'answer' in given) resolve(given.answer);
    else reject(new Error(given?.problem));
  }
}
