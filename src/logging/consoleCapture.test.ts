/*
 * Checks the console capture from the outside: lines go in through the console, and both the
 * mocked printer and the shared log store are looked at afterwards. The spies must be in place
 * before the capture is installed, since it takes over whatever console methods it finds then. The
 * store lives on from test to test, so most checks read just its tail.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installConsoleCapture } from './consoleCapture.ts';
import { logStore } from './logStore.ts';

const print = vi.fn();
let uninstall: () => void;

beforeEach(() => {
  print.mockReset();
  for (const method of ['log', 'info', 'warn', 'error', 'debug'] as const) {
    vi.spyOn(console, method).mockImplementation(print);
  }
  uninstall = installConsoleCapture();
});

afterEach(() => {
  uninstall();
  vi.restoreAllMocks();
});

const lastLines = (count: number) => logStore.getLogHistory().slice(-count);

test('every line is printed as before and kept with its level', () => {
  // A second install gives back the running capture; wrapping the wrapper would print and store
  // each line twice.
  installConsoleCapture();
  const circular: unknown[] = [];
  // JSON.stringify throws on an array that holds itself, and String() turns it into empty text,
  // hence 'failed: ' with nothing behind it.
  circular.push(circular);
  const failure = new Error('no page');

  console.log('🌾 FARM |', 3, { sent: true }, undefined, null);
  console.info('info');
  console.warn(failure);
  console.error('failed:', circular);
  console.debug(10n);

  expect(print).toHaveBeenCalledTimes(5);
  expect(print).toHaveBeenCalledWith(failure);
  expect(lastLines(5).map(({ level, message }) => [level, message])).toEqual([
    ['info', '🌾 FARM | 3 {"sent":true} undefined null'],
    ['info', 'info'],
    ['warn', 'no page'],
    ['error', 'failed: '],
    ['debug', '10'],
  ]);

  uninstall();
  console.log('after');
  expect(lastLines(1)[0]?.message).toBe('10');
});

test('a Windows console, where a selection holds up whoever prints, gets only errors and what the program says to its owner', () => {
  uninstall();
  vi.stubGlobal('process', { platform: 'win32', stdout: { isTTY: true } });
  uninstall = installConsoleCapture();
  // The platform is looked at just once, on install, so the real globals can return before
  // anything is printed.
  vi.unstubAllGlobals();
  for (const line of ['🌾 FARM | started', 'taloven: the bot plays']) console.log(line);
  console.error('no session');
  expect(print.mock.calls).toEqual([['taloven: the bot plays'], ['no session']]);
  expect(lastLines(3)).toHaveLength(3);
});

test('a listener may throw or log; the others hear every line', () => {
  const heard: string[] = [];
  const ends = [
    logStore.onLogEntry(() => {
      throw new Error('listener');
    }),
    logStore.onLogEntry(({ message }) => console.log(`heard ${message}`)),
    logStore.onLogEntry(({ message }) => heard.push(message)),
  ];
  // The second listener logs while 'one' is still being handed round, so the third hears 'heard
  // one' before 'one'.
  console.log('one');
  for (const end of ends) end();
  console.log('two');

  expect(heard).toEqual(['heard one', 'one']);
  expect(lastLines(3).map(({ message }) => message)).toEqual(['one', 'heard one', 'two']);
});

test('the last 500 lines are kept', () => {
  for (let line = 0; line < 510; line += 1) console.log(line);
  expect(logStore.getLogHistory()).toHaveLength(500);
  expect(logStore.getLogHistory()[0]?.message).toBe('10');
});
