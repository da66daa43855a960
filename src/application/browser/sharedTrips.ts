import type { GamePage } from '../../utils/gamePage.ts';
import type { DevTools } from './directLine.ts';
import { readPlainText, writePlainText } from './plainText.page.ts';

type Read<A, R> = string | ((argument: A) => R | Promise<R>);

type Question = {
  read: Read<unknown, unknown>;
  argument: unknown;
  resolve(answer: unknown): void;
  reject(error: unknown): void;
};

type Answer = { answer: unknown } | { problem: string };

/** For a moment after a page has moved to another process, only the automation library can wait for it. */
const NO_PAGE_YET = /default execution context/;

/**
 * Most readings take the page far less time than the way there and back: those asked for in one turn go together. They
 * go straight to the browser, which takes half as long as the automation library's way.
 */
export function shareTrips(page: GamePage, devTools: DevTools): void {
  const evaluate = page.evaluate.bind(page);
  let waiting: Question[] = [];

  page.evaluate = <R, A>(read: Read<A, R>, argument?: A) =>
    new Promise<R>((resolve, reject) => {
      if (waiting.push({ read, argument, resolve, reject } as Question) === 1) setImmediate(depart);
    });

  function depart(): void {
    const questions = waiting;
    waiting = [];
    ask(together(questions)).then(
      (answers) => deliver(questions, readPlainText(answers) as Answer[]),
      (error) => {
        for (const { reject } of questions) reject(error);
      },
    );
  }

  async function ask(expression: string): Promise<string> {
    try {
      const request = { expression, awaitPromise: true, returnByValue: true };
      const { result, exceptionDetails } = await devTools.send('Runtime.evaluate', request);
      if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
      return result.value;
    } catch (error) {
      if (NO_PAGE_YET.test(String(error))) return evaluate<string>(expression);
      throw error;
    }
  }
}

/** One expression for the page, in which no question can spoil the answer to another. */
function together(questions: readonly Question[]): string {
  const reads = questions.map(({ read }) => (typeof read === 'string' ? `() => (${read})` : String(read)));
  const args = JSON.stringify(writePlainText(questions.map(({ argument }) => argument)));
  return `((args) => Promise.all([${reads.join(',\n')}].map(async (read, index) => {
    try { return { answer: await read(args[index]) }; } catch (error) { return { problem: String(error) }; }
  })).then(${writePlainText}))((${readPlainText})(${args}))`;
}

function deliver(questions: readonly Question[], answers: readonly Answer[]): void {
  for (const [index, { resolve, reject }] of questions.entries()) {
    const given = answers[index];
    if (given && 'answer' in given) resolve(given.answer);
    else reject(new Error(given?.problem));
  }
}
