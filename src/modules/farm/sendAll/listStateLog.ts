/*
 * Writes three console lines for one farm list: whether it can be started, the raw state behind
 * that answer, and both start buttons with the one that was selected. It works on values already
 * read and does not touch the page.
 */
import type { StartButtonDescription } from '../farmListPage.ts';
import type { FoundFarmList } from './freshListState.ts';

/** Says what a list's start buttons looked like: the game changes how it disables them. */
export function logFarmListState(position: number, id: string, { name, activity }: FoundFarmList): void {
  const { startable, buttonSource, rawState } = activity;
  const { readSuccess, error, wrapperConnected, header, footer } = rawState;
  const quoted = `"${name ?? '[missing]'}"`;
  const say = (...segments: string[]) => console.log(['🌾 FARM', ...segments].join(' | '));
  say('Farm List resolved', `List: ${position}`, `Name: ${quoted}`, `Startable: ${startable}`);

  const raw = ['Start state raw', `Name: ${quoted}`, `ID: ${id}`];
  // `buttonSource` is the key into `rawState`, so the raw line describes the very button that was
  // picked; without a source the missing branch is taken.
  const button = buttonSource && rawState[buttonSource];
  // Tested first, so that a failed read is not logged as a missing button.
  if (!readSuccess) {
    say(...raw, 'Read: failed', `Error: ${error ?? 'unknown'}`);
  } else if (!button) {
    say(...raw, `Connected: ${wrapperConnected}`, 'Read: success', 'Button: [missing]');
  } else {
    say(
      ...raw,
      `Connected: ${button.connected}`,
      `disabled property: ${button.disabledProperty}`,
      `disabled attr: ${button.disabledAttr}`,
      `aria-disabled: ${button.ariaDisabled}`,
      `classes: "${button.className}"`,
      'Read: success',
    );
  }
  const selected = `Selected: ${buttonSource ?? 'none'}`;
  say('Start buttons', `Name: ${quoted}`, `Header: ${describe(header)}`, `Footer: ${describe(footer)}`, selected);
}

function describe({ exists, text, enabled }: StartButtonDescription): string {
  return exists ? `"${text}" enabled=${enabled}` : '[missing]';
}
