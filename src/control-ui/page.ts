import { fetchStatus, type Outcome, type Status } from './api.ts';
import { drawHeadline, showWarning } from './headline.ts';
import { createModuleRows } from './modules.ts';
import { createVillageRows } from './villages.ts';
import { describeRefusal, setText } from './words.ts';

const POLL_MS = 1_000;
const ANSWER_MS = 8_000;

const drawModules = createModuleRows(document.querySelector('#modules'), settle);
const drawVillages = createVillageRows(document.querySelector('#villages'), settle);
let forgetting = 0;

watch();

async function watch(): Promise<void> {
  try {
    draw(await fetchStatus());
  } catch {
    showWarning('The bot does not answer.');
  }
  setTimeout(watch, POLL_MS);
}

function draw(status: Status): void {
  drawHeadline(status);
  drawModules(status);
  drawVillages(status);
}

function settle(outcome: Outcome): void {
  if ('snapshot' in outcome) draw(outcome.snapshot);
  else say(describeRefusal(outcome.reason, outcome.message));
}

function say(text: string): void {
  setText(document.querySelector('#answer'), text);
  clearTimeout(forgetting);
  if (text) forgetting = window.setTimeout(say, ANSWER_MS, '');
}
