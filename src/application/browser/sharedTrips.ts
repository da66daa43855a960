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
/** What a trip brings back, and the address of the document that it comes from. */
type Cargo = { address: string; answers: Answer[] };

/** For a moment after a page has moved to another process, only the automation library can wait for it. */
const NO_PAGE_YET = /default execution context/;
const NAMING_LIMIT_MS = 1_000;

/**
 * Most readings take the page far less time than the way there and back: those asked for in one turn go together. They
 * go straight to the browser, which takes half as long as the automation library's way. So they can bring word of a new
 * document before the library knows its address, and wait for that: whoever has read the page may ask next where it is.
 */
export function shareTrips(page: GamePage, devTools: DevTools): void {
  const evaluate = page.evaluate.bind(page);
  let waiting: Question[] = [];
  let neverNamed: string | null = null;

  page.evaluate = <R, A>(read: Read<A, R>, argument?: A) =>
    new Promise<R>((resolve, reject) => {
      if (waiting.push({ read, argument, resolve, reject } as Question) === 1) setImmediate(depart);
    });

  function depart(): void {
    const questions = waiting;
    waiting = [];
    const knownAddress = page.url();
    ask(together(questions)).then(
      async (cargo) => {
        const { address, answers } = readPlainText(cargo) as Cargo;
        const isAhead = address !== knownAddress && page.url() === knownAddress;
        if (isAhead && address !== neverNamed) await untilNamed(address);
        deliver(questions, answers);
      },
      (error) => {
        for (const { reject } of questions) reject(error);
      },
    );
  }

  function untilNamed(address: string): Promise<void> {
    return new Promise((resolve) => {
      const end = () => {
        clearTimeout(limit);
        page.off('framenavigated', look);
        resolve();
      };
      const look = () => {
        if (page.url() === address) end();
      };
      const limit = setTimeout(() => {
        neverNamed = address;
        end();
      }, NAMING_LIMIT_MS);
      page.on('framenavigated', look);
    });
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
  })).then((answers) => (${writePlainText})({ address: location.href, answers })))((${readPlainText})(${args}))`;
}

function deliver(questions: readonly Question[], answers: readonly Answer[]): void {
  for (const [index, { resolve, reject }] of questions.entries()) {
    const given = answers[index];
    if (given && 'answer' in given) resolve(given.answer);
    else reject(new Error(given?.problem));
  }
}
