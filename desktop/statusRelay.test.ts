/*
 * Polls a status through the relay and the page's command object, and compares what the page puts
 * together with the status itself. The stubbed call stands between them and lets only JSON text
 * through, which it also records. The relay remembers one last status and its number, so two pages
 * on the same relay share that memory.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { jsonCopy } from '../src/utils/jsonCopy.ts';
import { installCommandObject } from './commandObject.page.ts';
import { createStatusRelay } from './statusRelay.ts';

afterEach(() => void vi.unstubAllGlobals());

let pages = 0;

/** Both ends of the way from the back end to a page, with only text between them. */
function openPage(getStatus: () => object, relay = createStatusRelay()) {
  const name = `commandsOfPage${pages++}`;
  const texts: string[] = [];
  vi.stubGlobal('location', { origin: 'here' });
  vi.stubGlobal('addEventListener', () => {});
  vi.stubGlobal('call', async (_: string, [known]: unknown[]) => {
    texts.push(JSON.stringify(relay(getStatus(), known)));
    return texts.at(-1);
  });
  installCommandObject({
    name,
    binding: 'call',
    origin: 'here',
    nextEvents: '',
    statusChange: '',
    operations: { getBotStatus: 0 },
    subscriptions: [],
  });
  const poll: () => Promise<unknown> = Reflect.get(globalThis, name).getBotStatus;
  return { poll, texts };
}

test('the page has every status as its whole text would give it, and earlier ones stay as they were', async () => {
  // From the first to the second, "next" travels as [null]. A member that became undefined travels
  // as [], and where the member names differ, as in the third build, the whole record goes.
  const statuses = [
    { farm: { next: 1, lists: [1, 2] }, build: { a: { level: 1 } } },
    { farm: { next: null, lists: [1] }, build: { a: { level: 2 } } },
    { farm: { next: { at: 1 }, lists: [] }, build: { b: { level: 2 }, a: { level: 2 } } },
    { farm: { next: [[]] }, build: { b: undefined, a: { level: 2 } } },
    { success: false },
  ];
  const left = [...statuses];
  const { poll } = openPage(() => left.shift() ?? {});
  const answers = [];
  for (const _ of statuses) answers.push(await poll());
  // Compared only after the last poll, so a change applied to an earlier answer in place would
  // show; as text, the order of members counts too.
  expect(answers.map((answer) => JSON.stringify(answer))).toEqual(statuses.map((status) => JSON.stringify(status)));
});

test('only what is new travels, also from a record that was edited in place', async () => {
  const hero = { health: 90, name: 'unchanged' };
  const { poll, texts } = openPage(() => ({ hero, build: { tasks: ['unchanged'] } }));
  await poll();
  // The relay compares with its own copy of hero, so the second text is
  // [2,{"hero":{"health":[80]}}].
  hero.health = 80;
  expect(await poll()).toEqual({ hero, build: { tasks: ['unchanged'] } });
  expect(texts[1]).not.toContain('unchanged');
});

test('polls that overlap, and a page that was loaded again, miss nothing', async () => {
  const relay = createStatusRelay();
  const status = { build: {}, farm: { isOn: false } };
  const { poll } = openPage(() => status, relay);
  await poll();
  status.farm.isOn = true;
  const expected = jsonCopy(status);
  // If both name the same number, the first answer moves the relay on, and the second gets the
  // whole status.
  expect(await Promise.all([poll(), poll()])).toEqual([expected, expected]);
  expect(await openPage(() => status, relay).poll()).toEqual(expected);
});
