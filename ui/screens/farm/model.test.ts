/*
 * Checks what the farm page derives from a status: the worker state, the note, whether lists are
 * being sent, and the timer. The cases that need a full status or full settings take them from the
 * calm preview scene and override just the fields under test. The expected notes are English
 * sentences, so they hold only while translate answers in English.
 */
import { expect, test } from 'vitest';
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import { describeFarmWorkerState } from '../../parts/farmRun.ts';
import { SCENES } from '../../preview/scenes.ts';
import { describeFarmPageNote, describeFarmTimer, isFarmSending } from './model.ts';

/**
 * Date.UTC counts months from zero, so 11 is December. The scene and the timer share this instant,
 * which makes the remaining times exact.
 */
const NOW = Date.UTC(2026, 11, 26, 13);
const { status, farmSettings } = SCENES.calm({ now: NOW });

// In the first case a cycle is still in flight although farming is off: the worker state follows
// the cycle, the note follows the switch.
test.each([
  { enabled: false, inFlight: true, botState: 'running', state: 'running', note: 'Farming is off.' },
  { enabled: true, inFlight: true, botState: 'running', state: 'running', note: null },
  { enabled: true, inFlight: false, botState: 'running', state: 'waiting', note: null },
  { enabled: true, inFlight: false, botState: 'starting', state: 'idle', note: 'The bot is stopped.' },
] as const)('on: $enabled, sending: $inFlight, bot $botState → $state', ({ state, note, ...farm }) => {
  expect(describeFarmWorkerState(farm).key).toBe(`farm.workerStates.${state}`);
  // A null note is compared as null; a text has to be contained in the result, not equal to it.
  expect(describeFarmPageNote({ ...farm, standstill: null }, null)).toEqual(note && expect.stringContaining(note));
});

// The last case has two reasons at once, a stopped bot and an obstacle, and expects the bot to
// win. The second shows that a list count of 0 gives a note without an obstacle.
test.each([
  { obstacle: null, farmListCount: 7, botState: 'running', note: null },
  { obstacle: null, farmListCount: 0, botState: 'running', note: 'Farm Lists per cycle: 0' },
  { obstacle: 'noVillage', farmListCount: 7, botState: 'running', note: 'No village is enabled.' },
  {
    obstacle: 'noLists',
    farmListCount: 7,
    botState: 'running',
    note: 'The game shows no Farm List. Create one there.',
  },
  {
    obstacle: 'noLists',
    farmListCount: 0,
    botState: 'stopped',
    note: 'The bot is stopped. It farms only while it runs.',
  },
] as const)(
  '$farmListCount lists, obstacle $obstacle, bot $botState: $note',
  ({ obstacle, botState, note, ...set }) => {
    // After the other names are taken out, set holds just farmListCount.
    const settings = { ...farmSettings, ...set };
    expect(describeFarmPageNote({ enabled: true, botState, standstill: { obstacle } }, settings)).toBe(note);
  },
);

test.each([
  { work: { module: 'farm', action: 'cycle' }, isSending: true },
  { work: { module: 'farm', action: 'scout' }, isSending: false },
  { work: { module: 'build', action: 'cycle' }, isSending: false },
] as const)('$work.module $work.action on the game page sends farm lists: $isSending', ({ work, isSending }) => {
  const { execution } = status;
  // A null holder would stay null, so the first case needs a scene in which something holds the
  // page. The two false cases need its manual cycle not to be in flight, as that alone gives true.
  const holder = execution.holder && { ...execution.holder, ...work };
  expect(isFarmSending({ ...status, execution: { ...execution, holder } })).toBe(isSending);
});

// 125_000 ms are 125 seconds, hence 2:05. A bot that is not named is running.
test.each<{ farm: Partial<StatusSnapshot['farm']>; bot?: 'running' | 'stopped'; text: string; kind: string }>([
  { farm: { nextRunAt: NOW + 125_000 }, text: '2:05', kind: 'countdown' },
  { farm: { nextRunAt: NOW + 125_000, enabled: false }, text: '—', kind: 'idle' },
  { farm: { nextRunAt: null }, text: '—', kind: 'idle' },
  { farm: { nextRunAt: NOW }, text: 'now', kind: 'words' },
  { farm: { nextRunAt: NOW + 125_000 }, bot: 'stopped', text: '—', kind: 'idle' },
])('the timer says $text ($kind)', ({ farm, bot = 'running', text, kind }) => {
  const scene: StatusSnapshot = { ...status, bot: { state: bot, lastError: null }, farm: { ...status.farm, ...farm } };
  expect(describeFarmTimer(scene, null, NOW)).toEqual({ text, kind });
});
