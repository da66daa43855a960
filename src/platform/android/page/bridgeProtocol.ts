/** One step on the way to the elements meant, from the document or from a held element. */
export type TargetStep = { css: string } | { nth: number } | { has: TargetStep[] };

/** What is read off one element; without one, the bridge answers "no-element". */
export type ElementRead = 'attribute' | 'textContent' | 'inputValue' | 'isEnabled' | 'isChecked' | 'boundingBox';

type PageOperation =
  | ElementRead
  | 'location'
  /** Whether there is no match, a hidden or a visible one. */
  | 'presence'
  | 'count'
  /** Keeps the first match, or all of them, and answers their names. */
  | 'hold'
  | 'holdAll'
  | 'release'
  /** Runs `fn` for its value, for whether that is truthy, or to keep the element that it answers. */
  | 'evaluate'
  | 'test'
  | 'evaluateHandle'
  | 'evaluateAll';

export type Presence = 'absent' | 'hidden' | 'visible';

/** The `spec` of an `eval` request: one operation of the bridge script in the game page. */
export type PageSpec = {
  op: PageOperation;
  /** Without one, the page itself is meant. */
  target?: TargetStep[];
  /** The held element that the target starts from; for "release", those to forget. */
  refs?: string[];
  /** Whether more than one match is a failure. */
  strict?: boolean;
  /** Names the target in failures. */
  describe?: string;
  name?: string;
  fn?: string;
  argJson?: string;
};

/** `json` holds the `value` and the `viewport`; `world` is where a function ran, or would have. */
export type BridgeAnswer =
  | { ok: true; json: string; world: 'page' | 'content'; worldNote: string | null }
  | { ok: false; code: BridgeFailure; error: string };

export type BridgeFailure =
  /** The order was not delivered. */
  | 'bridge-unavailable'
  /** The document went away while it had the order. */
  | 'bridge-gone'
  | 'no-element'
  | 'several-elements'
  | 'handle-stale'
  | 'script-failed';
