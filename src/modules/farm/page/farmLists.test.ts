/*
 * Checks that a list's id is accepted only when it is numeric and all sources that say one agree,
 * as in the case where 123 and 124 clash and the result is null.
 */
import { expect, test } from 'vitest';
import { resolveFarmListIdFromSources } from './farmLists.ts';

test.each<{ handle: string | null; rows?: string[]; selectAll?: string[]; id: string | null }>([
  { handle: '123', rows: ['123', '123'], selectAll: ['123'], id: '123' },
  { handle: null, rows: ['77', '77'], id: '77' },
  { handle: '', selectAll: ['77'], id: '77' },
  { handle: '123', rows: ['123', '124'], id: null },
  { handle: 'abc', rows: ['abc'], id: null },
  { handle: null, id: null },
])('a list whose handle says $handle and whose boxes say $rows $selectAll is $id', (said) => {
  // Sources that a case leaves out count as empty.
  const { handle, rows = [], selectAll = [], id } = said;
  const inputIds = { rowListIds: rows, selectAllListIds: selectAll };
  expect(resolveFarmListIdFromSources({ dragHandleId: handle, inputIds })).toBe(id);
});
