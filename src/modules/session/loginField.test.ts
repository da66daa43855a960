import { expect, test, vi } from 'vitest';
import type { ElementHandle, GamePage } from '../../utils/gamePage.ts';
import { humanMouseClick } from '../../utils/hand/click.ts';
import { setHumanPace } from '../../utils/pace.ts';
import { typeLoginField } from './loginField.ts';

vi.mock('../../utils/hand/click.ts', () => ({ humanMouseClick: vi.fn() }));

test.each([
  { why: 'an empty field', before: { isFocused: true, length: 0 }, after: 2, keys: ['a', 'b'] },
  { why: 'a filled field', before: { isFocused: true, length: 3 }, after: 2, keys: ['select', 'Backspace', 'a', 'b'] },
  { why: 'another field has the focus', before: { isFocused: false, length: 0 }, keys: [], code: 'not-focused' },
  { why: 'a key got lost', before: { isFocused: true, length: 0 }, after: 1, keys: ['a', 'b'], code: 'mismatch' },
])('a password is typed as $keys: $why', async ({ before, after, keys, code }) => {
  setHumanPace(1_000);
  const sent: string[] = [];
  const reads = [before, { isFocused: true, length: after }];
  const handle = { evaluate: async () => reads.shift() } as unknown as ElementHandle;
  const keyboard = {
    press: async (key: string) => void sent.push(key.endsWith('+A') ? 'select' : key),
    type: async (text: string) => void sent.push(text),
  };
  const page = { keyboard } as Partial<GamePage> as GamePage;

  const entry = { handle, selector: 'input', value: 'ab', field: 'password' } as const;
  const outcome = await typeLoginField(page, entry).catch((error) => error.code);
  expect(outcome).toBe(code && `login-field-${code}`);
  expect(sent).toEqual(keys);
  expect(humanMouseClick).toHaveBeenLastCalledWith(page, handle);
  setHumanPace(1);
});
