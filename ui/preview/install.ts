/*
 * Publishes a frozen global object through which the page reaches the preview commands and events.
 * controlPagePreview must already be set when this module runs, since its state picks the scene
 * and its language goes to the commands. Calls go to a set answer first and to the command
 * otherwise; events reach subscribers through emit, which is filled in here.
 */
import { COMMAND_EVENTS } from '../../src/control/commandObject.ts';
import type { CommandEvents, CommandOperations } from '../../src/control/commandObjectTypes.ts';
import type { Language } from '../../src/modules/appSettings/appSettings.ts';
import { createPreviewCommands } from './commands.ts';
import { SCENES, type SceneName } from './scenes.ts';

/** Lets whoever looks at the page play the back end's part while it is open. */
export type ControlPagePreview = {
  state: SceneName;
  language: Language;
  /** Answered in place of what the made-up back end would say. */
  answers: { [Name in keyof CommandOperations]?: unknown };
  emit<Name extends keyof CommandEvents>(name: Name, event: Partial<CommandEvents[Name]>): void;
};

declare global {
  var controlPagePreview: ControlPagePreview;
}

const preview = globalThis.controlPagePreview;
const listeners: { name: string; listener: (event: unknown) => void }[] = [];
const commands = createPreviewCommands(SCENES[preview.state]({ now: Date.now() }), preview.language);
const answers: Readonly<Record<string, unknown>> = preview.answers;

const operations = Object.entries(commands).map(([name, operation]) => {
  // Answers are looked up at each call, so one added to the object later still counts. A null or
  // undefined answer falls through to the command. Being async, a command that throws gives a
  // rejected promise.
  const operate = async (...args: unknown[]) => answers[name] ?? Reflect.apply(operation, undefined, args);
  return [name, operate];
});
const subscriptions = COMMAND_EVENTS.map((name) => {
  const subscribe = (listener: (event: unknown) => void) => {
    listeners.push({ name, listener });
    return () => {};
  };
  return [name, subscribe];
});

preview.emit = (name, event) => {
  // Listeners are called synchronously, in the order they subscribed.
  for (const one of listeners) if (one.name === name) one.listener(event);
};
Object.defineProperty(globalThis, 'vurizozEzi', {
  value: Object.freeze(Object.fromEntries([...operations, ...subscriptions])),
  enumerable: true,
});
