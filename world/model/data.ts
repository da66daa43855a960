import { readFileSync } from 'node:fs';

const ECONOMY_DATA = new URL('../../src/game/data/', import.meta.url);

/** A data file of the economy module, read when it is first needed. */
export function lazyData<T>(name: string): () => T {
  let data: T | undefined;
  return () => {
    data ??= read<T>(name);
    return data;
  };
}

function read<T>(name: string): T {
  return JSON.parse(readFileSync(new URL(name, ECONOMY_DATA), 'utf8'));
}
