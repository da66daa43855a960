/*
 * Asks the bot for its status about once a second and redraws the headline, the modules and the
 * villages from it. Rows send their commands and report to settle, which draws the snapshot in the
 * outcome at once or shows the refusal.
 */
import { fetchStatus, type Outcome, type Status } from './api.ts';
import { drawHeadline, showWarning } from './headline.ts';
import { createModuleRows } from './modules.ts';
import { createVillageRows } from './villages.ts';
import { describeRefusal, inWords, setText } from './words.ts';

const POLL_MS = 1_000;
const ANSWER_MS = 8_000;

const drawModules = createModuleRows(document.querySelector('#modules'), settle);
const drawVillages = createVillageRows(document.querySelector('#villages'), settle);
let forgetting = 0;

void watch();

async function watch(): Promise<void> {
  try {
    draw(await fetchStatus());
  } catch {
    showWarning('The bot does not answer.');
  }
  // Set only when the answer or the failure is in, so two polls never overlap.
  setTimeout(watch, POLL_MS);
}

function draw(status: Status): void {
  drawHeadline(status);
  drawModules(status);
  drawVillages(status);
}

function settle(outcome: Outcome, findHindrance?: (status: Status) => string | null): void {
  if ('snapshot' in outcome) {
    draw(outcome.snapshot);
    const hindrance = findHindrance?.(outcome.snapshot);
    if (hindrance) say(`The run ended: ${inWords(hindrance)}.`);
  } else {
    say(describeRefusal(outcome.reason, outcome.message));
  }
}

function say(text: string): void {
  setText(document.querySelector('#answer'), text);
  // An older timer would wipe the new text too early.
  clearTimeout(forgetting);
  if (text) forgetting = window.setTimeout(say, ANSWER_MS, '');
}
