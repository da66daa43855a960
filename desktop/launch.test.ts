/*
 * Checks how a command line and an environment together decide which game is played. Most cases
 * send both through readOptions and planLaunch and look at the plan or the refusal; the others
 * call readOptions, keepPracticeApart or checkMachine directly. The environment is handed in as an
 * object, so an account set on the developer's computer does not steer the choice.
 */
import { expect, test } from 'vitest';
import { computeInactiveFinderView } from '../src/modules/farm/inactive/finderView.ts';
import { isValidInactiveResponse } from '../src/modules/farm/inactive/inactiveResponse.ts';
import { keepPracticeApart, planLaunch } from './launch.ts';
import { checkMachine } from './machine.ts';
import { readOptions } from './options.ts';

const ACCOUNT = { TRAVIAN_USERNAME: 'Bea', TRAVIAN_PASSWORD: 'secret', DISPLAY: ':0' };
/**
 * An empty command splits into one empty string, which parseArgs would refuse as a stray argument;
 * the filter leaves no arguments instead.
 */
const plan = (command: string, env: NodeJS.ProcessEnv) =>
  planLaunch(readOptions(command.split(' ').filter(Boolean), env), env);

test('an account enters the real game, as its own lobby names it', async () => {
  const { isPractice, launch } = await plan('', ACCOUNT);
  expect(isPractice).toBe(false);
  expect(launch).toMatchObject({ username: 'Bea', password: 'secret' });
  // toMatchObject passes over extra properties, so what must be absent needs checks of its own.
  expect(launch).not.toHaveProperty('lobbyUrl');
  expect(launch).not.toHaveProperty('prepareContext');
});

// An empty password counts as missing, so the second row plays practice although a name is set.
// The third has a full account, and its notice therefore names no variables.
test.each([
  { command: '', env: {}, notice: 'set TRAVIAN_USERNAME and TRAVIAN_PASSWORD in .env' },
  { command: '', env: { ...ACCOUNT, TRAVIAN_PASSWORD: '' }, notice: 'set TRAVIAN_PASSWORD in .env' },
  { command: '--practice --pace 5', env: ACCOUNT, notice: 'playing the practice world' },
])('with $env and "$command" the practice world is played, by its own player', async ({ command, env, notice }) => {
  const practice = await plan(command, env);
  expect(practice.notice).toContain(notice);
  expect(practice.launch).toMatchObject({ username: 'Ada', lobbyUrl: 'https://lobby.practice.travian.com/' });
});

test('the practice world tells its own daily data, in which a newcomer finds somebody to raid', async () => {
  const host = 'ts1.practice.travian.com';
  const { worldDataGateway } = (await plan('--practice', {})).launch;
  const answer = await worldDataGateway?.callAuthenticated('getWorldInactivePlayers', { host });
  const body: unknown = answer?.ok && answer.body;
  const response = isValidInactiveResponse(body, host) ? body : null;
  const ownVillages = [{ id: '20001', name: 'Oakford', x: -12, y: 7 }];
  const view = computeInactiveFinderView({ response, worldHost: host, ownVillages, filters: {}, nowMs: Date.now() });
  // The census is stamped when it is asked for, so a view computed right after it is not stale.
  expect([view.stale, view.rows.map(({ name }) => name)]).toEqual([false, expect.arrayContaining(['Hild', 'Wynn'])]);
});

// The refusals come from different depths: parseArgs knows no --fast, numberFrom rejects 0.5 and
// "ever", planLaunch finds --pace without --practice, and making the world fails on missing.json.
test.each([
  { command: '--pace 5', problem: '--pace is for the practice world' },
  { command: '--scenario quiet.json', problem: '--scenario is for the practice world' },
  { command: '--practice --scenario missing.json', problem: 'missing.json' },
  { command: '--pace 0.5 --practice', problem: '--pace takes a number from 1 to 1000, not "0.5"' },
  { command: '--for ever', problem: '--for takes a number' },
  { command: '--fast', problem: "Unknown option '--fast'. Options: --practice," },
])('$command is refused in one line', async ({ command, problem }) => {
  // readOptions throws before there is a promise; the async wrapper turns that into a rejection
  // too.
  const refused = (async () => plan(command, ACCOUNT))();
  await expect(refused).rejects.toMatchObject({ code: 'wrong-options', message: expect.stringContaining(problem) });
});

test('options that npm has kept for itself are honoured, or refused where their value is lost', async () => {
  const kept = { ...ACCOUNT, npm_config_practice: 'true', npm_config_for: '5' };
  expect((await plan('', kept)).isPractice).toBe(true);
  expect(readOptions([], kept).forSeconds).toBe(5);
  // This is what "npm start --pace 10" leaves behind: "true" in the environment and a lone 10.
  expect(() => readOptions(['10'], { npm_config_pace: 'true' })).toThrow('npm start -- --pace');
});

// With its slash kept, the second path would become /data/game/-practice, inside the real game's
// folder.
test.each(['/data/game', '/data/game/'])('practice keeps out of %s, and calls nobody', (folder) => {
  const env = { TRAVIAN_APP_DATA_DIR: folder, TELEGRAM_BOT_TOKEN: '1:a', TALOVEN_CONTROL_PLANE_URL: 'https://a.test' };
  keepPracticeApart(env);
  expect(env).toEqual({ TRAVIAN_APP_DATA_DIR: '/data/game-practice' });
});

// "/" loses its slash and becomes "-practice", which is relative, as is "data/game-practice".
test.each(['data/game', '/'])('practice in %s is refused: the real game would lend its folder', (folder) => {
  const problem = `TRAVIAN_APP_DATA_DIR must be the absolute path of a folder, not "${folder}"`;
  expect(() => keepPracticeApart({ TRAVIAN_APP_DATA_DIR: folder })).toThrow(problem);
});

// The installer could supply a browser, so a rejection shows that it was not used instead.
test.each([
  { named: { TALOVEN_BROWSER: '/no/such/browser' }, problem: 'TALOVEN_BROWSER names "/no/such/browser"' },
  { named: { QUELMAR_CONTROL_PORT: '99999' }, problem: 'QUELMAR_CONTROL_PORT must be a port' },
  { named: { QUELMAR_LIFECYCLE_CONTROL_PORT: 'next' }, problem: 'QUELMAR_LIFECYCLE_CONTROL_PORT must be a port' },
])('$named is refused, not replaced', async ({ named, problem }) => {
  await expect(checkMachine({ PATH: process.env.PATH, ...named }, () => '/installed')).rejects.toThrow(problem);
});
