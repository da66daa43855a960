/*
 * Drives the line transport in memory: `feed` plays the native side, and `sent` collects the
 * parsed lines that would go out. The tests cover cutting chunks into messages, the size limit,
 * commands, the pairing of requests with answers, and closing. The last ones check what the
 * sanitisers change in log texts, reports and printed output.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createFdTransport } from './fdTransport.ts';
import { MAX_LINE_LENGTH } from './lineReader.ts';
import { BridgeClosedError, createLineTransport } from './lineTransport.ts';
import { sanitizeAndroidLogText } from './logSanitizer.ts';
import { installAndroidOutputSanitizer } from './outputSanitizer.ts';

// One test fakes the clock; without this the later ones would inherit it if it failed midway.
afterEach(() => void vi.useRealTimers());

function open() {
  const sent: unknown[] = [];
  const transport = createLineTransport({ writeLine: (line) => sent.push(JSON.parse(line)) });
  const heard = vi.fn();
  // This listener throws at each event and is added first, so `heard` also proves that one faulty
  // listener doesn't silence the next.
  transport.onEvent(() => expect.unreachable('a faulty listener'));
  transport.onEvent(heard);
  return { transport, sent, heard, feed: (message: object) => transport.receive(`${JSON.stringify(message)}\n`) };
}

test('joins split lines, and drops what is no message without a word', () => {
  const { transport, sent, heard } = open();
  // Between the two events lie a blank line, an array, a number, broken JSON and a command without
  // a handler. None of them may cause a log or an error.
  const chunks = [
    '{"type":"event","n":1}\n \n[1]\n7\n{oops\n{"type":"command","name":"x"}\n{"ty',
    'pe":"event",',
    '"n":2}',
  ];
  chunks.forEach(transport.receive);
  // The second event is complete as JSON but has no line end yet, so it isn't passed on before the
  // '\n' below.
  expect(heard).toHaveBeenCalledTimes(1);
  transport.receive('\n');
  expect(heard.mock.calls.map(([{ n }]) => n)).toEqual([1, 2]);
  expect(sent).toEqual([]);
});

test('refuses an oversized line up to its end, once, and goes on', () => {
  const { transport, sent, heard } = open();
  // The first chunk just fits, and the extra space goes over the limit. The event after it still
  // belongs to the refused line and is lost; `n: 1` starts a new line and arrives.
  for (const chunk of [' '.repeat(MAX_LINE_LENGTH), ' ', '{"type":"event"}\n{"type":"event","n":1}\n']) {
    transport.receive(chunk);
  }
  expect(heard.mock.calls).toEqual([[{ type: 'event', n: 1 }]]);
  expect(sent).toMatchObject([{ type: 'log' }]);
});

test('starts a command after the dispatch, and tells of its failure', async () => {
  const { transport, sent, feed } = open();
  const handler = vi.fn(() => Promise.reject(new Error('broken')));
  transport.onCommand('selfcheck', handler);
  feed({ type: 'command', name: 'selfcheck' });
  // The handler waits for a microtask, so it can't have run while `feed` is still on the stack.
  expect(handler).not.toHaveBeenCalled();
  await expect.poll(() => sent).toEqual([{ type: 'log', text: 'command selfcheck failed: broken' }]);
});

test('pairs answers with requests, and gives up on one that has none', async () => {
  vi.useFakeTimers();
  const { transport, sent, feed } = open();
  // The payload tries to set `id` and `type`; the first sent message below shows that neither gets
  // through. `allSettled` is attached before any answer, so no rejection goes unhandled.
  const ends = Promise.allSettled(['a', 'b', 'c', 'eval'].map((cmd) => transport.request(cmd, { id: 9, type: 'x' })));
  // Answers come in the order 3, 2, 1, so they must be paired by id. The fourth request gets none
  // and runs into the default 20 seconds.
  feed({ type: 'res', id: 3, ok: false, error: 'no', code: 'bridge-gone' });
  feed({ type: 'res', id: 2, ok: false });
  feed({ type: 'res', id: 1, json: '1' });
  await vi.advanceTimersByTimeAsync(20_000);
  expect(sent[0]).toEqual({ type: 'req', id: 1, cmd: 'a' });
  expect(await ends).toMatchObject([
    { value: { json: '1' } },
    { reason: { message: 'b failed on the Java side' } },
    { reason: { message: 'no', code: 'bridge-gone' } },
    { reason: { message: 'eval #4: no answer from the Android host within 20000 ms' } },
  ]);
  // Answered requests must drop their timers too, not only their entries in the map.
  expect([transport.pendingCount(), vi.getTimerCount()]).toEqual([0, 0]);
});

test("closes once, and tells that from the page's closing", async () => {
  const { transport, sent, heard, feed } = open();
  const onClose = vi.fn();
  const late = vi.fn();
  transport.onClose(onClose);
  // The page's own `close` is an ordinary event: `heard` gets it, `onClose` doesn't.
  feed({ type: 'event', name: 'close' });
  expect(onClose).not.toHaveBeenCalled();

  const waiting = transport.request('eval');
  transport.close();
  transport.close();
  transport.onClose(late);
  transport.log('unheard');
  await expect(waiting).rejects.toThrow(BridgeClosedError);
  await expect(transport.request('eval')).rejects.toThrow(BridgeClosedError);
  expect(() => transport.send({ type: 'ready' })).toThrow('the Android page bridge is closed');
  // `heard` counts the page's event and the transport's own, while two calls of `close` reach
  // `onClose` once and `late` is called on being added.
  expect([heard, onClose, late].map(({ mock }) => mock.calls.length)).toEqual([2, 1, 1]);
  // Only the first `eval` went out; the log and the request after the close wrote nothing.
  expect(sent).toHaveLength(1);
  expect(() => createFdTransport({ inFd: -1, outFd: 4 })).toThrow('needs the two bridge pipe descriptors');
});

test('sanitises logs and reports, and nothing else', () => {
  const { transport, sent } = open();
  transport.log('/a?b');
  transport.send({ type: 'report', lines: ['/a?b', 7] });
  // A `ui` message keeps its query, since only logs and reports are cleaned.
  transport.send({ type: 'ui', text: '/a?b' });
  expect(sent).toMatchObject([{ text: '/a?[query]' }, { lines: ['/a?[query]', 7] }, { text: '/a?b' }]);
});

// Queries and fragments both become `?[query]`, after a path or a bare script name in any case.
// 'Really? Task #4' has neither and must stay, and 5,000 letters are cut to 2,000 plus the mark.
test.each([
  ['at https://ts1.travian.com/build.php?id=3&c=ab now', 'at https://ts1.travian.com/build.php?[query] now'],
  ['"/karte#x=1"\nDORF1.PHP?newdid=2', '"/karte?[query]"\nDORF1.PHP?[query]'],
  ['https://ts1.travian.com?ticket=1', 'https://ts1.travian.com?[query]'],
  ['POST /bot123:AA-b_c/sendMessage', 'POST /bot[REDACTED]/sendMessage'],
  ['Really? Task #4', 'Really? Task #4'],
  ['z'.repeat(5_000), `${'z'.repeat(2_000)}…[TRUNCATED]`],
])('log text %# leaves clean', (text, clean) => {
  expect(sanitizeAndroidLogText(text)).toBe(clean);
});

test('sanitises text and bytes that are printed, once, until it is undone', () => {
  const write = vi.fn((..._args: unknown[]) => true);
  const stream = { write };
  // The brackets count the passes: a stream wrapped twice would print `<<a>>`.
  const install = () => installAndroidOutputSanitizer({ streams: [stream], sanitize: (text) => `<${text}>` });
  const undo = install();
  const done = vi.fn();
  install();
  stream.write('a');
  // The byte 0xE4 is 'ä' only in latin1, so this shows that the encoding is used for decoding,
  // while `done` is still handed on.
  stream.write(Buffer.from('ä', 'latin1'), 'latin1', done);
  undo();
  stream.write('b');
  expect(write.mock.calls).toEqual([['<a>'], ['<ä>', done], ['b']]);
});
