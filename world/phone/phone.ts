import { EventEmitter } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import type { PracticeWorld } from '../world.ts';
import { type AppState, createAppState } from './appState.ts';
import { type BackEndLaunch, type BackEndProcess, type Pipes, spawnBackEnd } from './backEndProcess.ts';
import { type GameView, openGameView } from './gameView.ts';
import { type Message, Refusal } from './messages.ts';
import { showInWebView, type WebViewFiles } from './webView.ts';

/** Stands in for the native side of the Android app. It serves one back end at a time. */
export type Phone = AppState & {
  /** Starts a back end as a process, and waits until it is ready. */
  launch(launch: BackEndLaunch): Promise<BackEndProcess>;
  /** Serves a back end of this process instead; answers where that writes its lines to. */
  plugIn(pipes: Pipes): (line: string) => void;
  /** Sends a command, and answers the next message that has the expected fields. */
  ask(name: string, expected: Message, fields?: Message): Promise<Message>;
  next(expected: Message): Promise<Message>;
  send(message: Message): void;
  /** Puts any text on the pipe. */
  write(text: string): void;
  /** All that back ends have sent, oldest first. */
  readonly messages: readonly Message[];
  showControlPage(page: Page, files: WebViewFiles): Promise<void>;
  run: GameView['run'];
  setOnline: GameView['setOnline'];
  /** The game page dies, and a blank one takes its place. */
  crash(): Promise<void>;
  /** Closes both pipes. */
  cutOff(): void;
  [Symbol.asyncDispose](): Promise<void>;
};

export type PhoneOptions = {
  world: PracticeWorld;
  firefox: string;
  /** Where `page/` was built to. */
  bridgeFolder: string;
  viewport?: { width: number; height: number };
};

/** A practice world of this domain has its lobby where the back end looks for the game's. */
export const PHONE_WORLD_DOMAIN = 'legends.travian.com';

const PAGE_REQUESTS: readonly unknown[] = ['navigate', 'reload', 'open-probe', 'touch', 'scroll', 'key', 'text'];
/** The game has no layout for small screens: a phone shows it zoomed out. */
const VIEWPORT = { width: 1280, height: 720 };

export async function startPhone({ world, firefox, bridgeFolder, viewport = VIEWPORT }: PhoneOptions): Promise<Phone> {
  const folder = mkdtempSync(join(tmpdir(), 'taloven-phone-'));
  const messages: Message[] = [];
  const heard = new EventEmitter().setMaxListeners(0);
  const processes: BackEndProcess[] = [];
  let pipes: Pipes | null = null;
  let location: Message | null = null;

  const write = (text: string) => pipes?.write(text);
  const send = (message: Message) => write(`${JSON.stringify(message)}\n`);
  const tell = (message: Message) => {
    if (message.name === 'location') location = message;
    send(message);
  };
  const tellState = () => send({ type: 'event', name: 'background', state: app.describe() });
  const app = createAppState(viewport, tellState);
  let view: GameView;
  const detach = await world.attachThrough(async (side) => {
    view = await openGameView(side, { executable: firefox, folder, bridgeFolder, viewport, tell });
    return view;
  });

  return {
    hide: app.hide,
    show: app.show,
    isIdle: app.isIdle,
    failResumes: app.failResumes,
    messages,
    next,
    send,
    write,
    cutOff,
    run: (expression) => view.run(expression),
    setOnline: (isOnline) => view.setOnline(isOnline),
    async launch(launch) {
      cutOff();
      const ready = next({ type: 'ready' });
      const { pipes: its, ...backEnd } = spawnBackEnd(launch, receive);
      processes.push(backEnd);
      pipes = its;
      if (!(await Promise.race([ready, backEnd.exited.then(() => null)]))) {
        throw new Error(`The back end ended before it was ready: ${backEnd.output()}`);
      }
      greet();
      return backEnd;
    },
    plugIn(its) {
      cutOff();
      pipes = its;
      greet();
      return receive;
    },
    ask(name, expected, fields = {}) {
      const answer = next(expected);
      send({ ...fields, type: 'command', name });
      return answer;
    },
    showControlPage: (page, files) => showInWebView(page, files, { send, onMessage }),
    async crash() {
      send({ type: 'event', name: 'crash', code: 'content-process-killed' });
      await view.blank();
    },
    async [Symbol.asyncDispose]() {
      cutOff();
      detach();
      await Promise.all([view.close(), ...processes.map((backEnd) => backEnd.kill())]);
      rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
    },
  };

  function cutOff(): void {
    pipes?.close();
    pipes = null;
  }

  /** A new back end knows nothing of the app and its page. */
  function greet(): void {
    tellState();
    if (location) send(location);
  }

  function onMessage(listener: (message: Message) => void): () => void {
    heard.on('message', listener);
    return () => void heard.off('message', listener);
  }

  function next(expected: Message): Promise<Message> {
    return new Promise((resolve) => {
      const stop = onMessage((message) => {
        if (Object.entries(expected).some(([field, value]) => message[field] !== value)) return;
        stop();
        resolve(message);
      });
    });
  }

  function receive(line: string): void {
    const message: Message = JSON.parse(line);
    messages.push(message);
    heard.emit('message', message);
    if (message.type !== 'req') return;
    const asker = pipes;
    const answer = (fields: Message) => asker === pipes && send({ ...fields, type: 'res', id: message.id });
    carryOut(message).then(
      (fields) => answer({ ok: true, ...fields }),
      (error) => answer({ ok: false, error: error.message, code: error.code }),
    );
  }

  async function carryOut(request: Message): Promise<Message> {
    const { cmd } = request;
    if (cmd === 'bg-state') return { state: app.describe() };
    if (cmd === 'bg-idle') return app.idle();
    if (cmd === 'bg-resume') return app.resume();
    app.admit(cmd);
    if (cmd === 'eval') return view.order(request.spec);
    if (!PAGE_REQUESTS.includes(cmd)) throw new Refusal('request-unknown');
    await view.perform(request);
    return {};
  }
}
