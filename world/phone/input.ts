import { type Message, Refusal } from './messages.ts';

type Source = { type: string; id: string; parameters?: Message; actions: Message[] };

/** WebDriver's characters for the keys that have a name. */
const NAMED_KEYS: Readonly<Record<string, string>> = {
  Backspace: '\uE003',
  Tab: '\uE004',
  Enter: '\uE006',
  Shift: '\uE008',
  Control: '\uE009',
  Alt: '\uE00A',
  Escape: '\uE00C',
  End: '\uE010',
  Home: '\uE011',
  ArrowLeft: '\uE012',
  ArrowUp: '\uE013',
  ArrowRight: '\uE014',
  ArrowDown: '\uE015',
  Delete: '\uE017',
  Meta: '\uE03D',
};

/** Each request for input as the browser's own actions, which a page takes for a person's. */
export const INPUT_ACTIONS = {
  touch(request: Message): Source {
    const move = { type: 'pointerMove', ...pointOf(request) };
    const down = { type: 'pointerDown', button: 0 };
    const up = { type: 'pointerUp', button: 0 };
    // A desktop knows no cancelled touch; one that ends far from where it began is no tap either.
    const away = { type: 'pointerMove', x: Number(request.x) < 100 ? 200 : 0, y: 0 };
    const actions = { down: [move, down], move: [move], up: [up], cancel: [away, up] }[String(request.action)];
    if (!actions) throw new Refusal('touch-action-unknown');
    return { type: 'pointer', id: 'finger', parameters: { pointerType: 'touch' }, actions };
  },

  /** A dragged finger scrolls nothing on a desktop. */
  scroll(request: Message): Source {
    const [deltaX, deltaY] = [request.dx, request.dy].map((delta) => Math.round(Number(delta)));
    return { type: 'wheel', id: 'wheel', actions: [{ type: 'scroll', ...pointOf(request), deltaX, deltaY }] };
  },

  key({ key, modifiers, holdMs }: Message): Source {
    const held = Array.isArray(modifiers) ? modifiers.map(keyOf) : [];
    const pressed = held.length > 0 ? keyOf(key).toLowerCase() : keyOf(key);
    return { type: 'key', id: 'keys', actions: stroke([...held, pressed], Number(holdMs)) };
  },

  text: ({ text }: Message): Source => ({
    type: 'key',
    id: 'keys',
    actions: [...String(text)].flatMap((character) => stroke([character], 0)),
  }),
};

function stroke(keys: string[], holdMs: number): Message[] {
  return [
    ...keys.map((value) => ({ type: 'keyDown', value })),
    { type: 'pause', duration: holdMs },
    ...keys.toReversed().map((value) => ({ type: 'keyUp', value })),
  ];
}

function keyOf(name: unknown): string {
  const key = NAMED_KEYS[String(name)] ?? String(name);
  if ([...key].length !== 1) throw new Refusal('key-unknown');
  return key;
}

const pointOf = ({ x, y }: Message) => ({ x: Math.round(Number(x)), y: Math.round(Number(y)) });
