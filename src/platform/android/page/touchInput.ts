import type { Keyboard, Mouse, Point, Size } from '../../../utils/gamePage.ts';
import { drawInteger } from '../../../utils/numbers.ts';
import { humanPause, paced } from '../../../utils/pace.ts';
import type { LineTransport } from '../transport/lineTransport.ts';

export type InputDeps = {
  transport: Pick<LineTransport, 'request'>;
  /** Throws where no input may reach the page. */
  inputGate(site: string): void;
  /** Goes with every point, so that the native side can bring it to its own scale. */
  viewport(): Size | null;
};

const INPUT_TIMEOUT_MS = 10_000;
const KEY_HOLD_MS = [40, 90] as const;
const CHORD = /^((?:\w+\+)*)(.+)$/s;

/** A finger where others have a mouse: it moves unseen until it comes down, and a turn of the wheel is one drag. */
export function createFinger({ transport, inputGate, viewport }: InputDeps): Mouse {
  let at: Point = { x: 0, y: 0 };
  let isDown = false;

  const send = (cmd: string, fields: object) =>
    transport.request(cmd, { ...fields, ...at, viewport: viewport() }, INPUT_TIMEOUT_MS);

  return {
    async move(x, y) {
      if (!isDown) inputGate('android touch move');
      at = { x, y };
      if (isDown) await touch('move');
    },
    down: () => touch('down'),
    async up() {
      if (isDown) await touch('up');
    },
    async wheel(dx, dy) {
      inputGate('android scroll');
      await send('scroll', { dx, dy });
    },
  };

  /** A touch that can't go on is called off: no finger stays on the page, and none ends as a tap on a cover. */
  async function touch(action: 'down' | 'move' | 'up'): Promise<void> {
    try {
      inputGate(`android touch ${action}`);
      isDown = true;
      await send('touch', { action });
      isDown = action !== 'up';
    } catch (error) {
      if (isDown) await send('touch', { action: 'cancel' }).catch(() => {});
      isDown = false;
      throw error;
    }
  }
}

export function createKeyboard({ transport, inputGate }: InputDeps): Keyboard {
  return {
    async press(chord) {
      inputGate('android key');
      const [, held = '', key = chord] = CHORD.exec(chord) ?? [];
      const modifiers = held.replace('ControlOrMeta', 'Control').split('+').filter(Boolean);
      const holdMs = Math.round(paced(drawInteger(...KEY_HOLD_MS)));
      await transport.request('key', { key, modifiers, holdMs }, INPUT_TIMEOUT_MS + holdMs);
    },
    async type(text, { delay = 0 } = {}) {
      for (const [index, character] of [...text].entries()) {
        if (index > 0 && delay > 0) await humanPause(delay);
        inputGate('android text');
        await transport.request('text', { text: character }, INPUT_TIMEOUT_MS);
      }
    },
  };
}
