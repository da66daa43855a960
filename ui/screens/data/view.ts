/*
 * Keeps the data screen in step with the bot while it is open. Entering draws what is already
 * held, asks for a fresh snapshot and starts the poll; leaving stops the poll. Answers land in
 * `result`, and `draw` builds everything from that and the current status. `request` marks the one
 * question whose answer still counts.
 */
import type { DataHubScreenSnapshot } from '../../../src/modules/dataHub/screenSnapshot.ts';
import { translate } from '../../i18n/translate.ts';
import { showText } from '../../parts/draw.ts';
import { byId } from '../../parts/elements.ts';
import { letGo } from '../../parts/letGo.ts';
import { createPoll } from '../../parts/poll.ts';
import { createRows } from '../../parts/rows.ts';
import { arrangeVillageCards, followChosenVillage } from '../../parts/villageCards.ts';
import { whenChanged } from '../../parts/whenChanged.ts';
import type { StartScreen } from '../../shell/page.ts';
import { createCard, type DataCard } from './card.ts';
import { buildModel } from './model.ts';

const POLL_MS = 10_000;
const UNAVAILABLE: DataHubScreenSnapshot = { ok: false, reason: 'unavailable', entries: [] };

/** What the bot knows from pages that it opened anyway. It is asked for only while the owner looks. */
export const startData: StartScreen = ({ commands, status, village }) => {
  const world = byId('dataHubWorld');
  const empty = byId('dataHubEmpty');
  const list = byId('dataHubContent');
  const drawCards = createRows<DataCard>(list, {
    keyOf: ({ id }) => id ?? '',
    createRow: createCard,
  });
  const poll = createPoll(POLL_MS, refresh);
  const followChosen = followChosenVillage(list, village);
  // The rest of it changes only with an answer of its own.
  const followVillages = whenChanged<unknown>(draw);
  let result: DataHubScreenSnapshot | null = null;
  // Null when nothing is out. It is also the token by which `refresh` recognises a late answer.
  let request: Promise<DataHubScreenSnapshot> | null = null;
  let isShown = false;
  let botState = status.current()?.bot.state;

  return {
    render(snapshot) {
      if (snapshot?.bot.state === botState) {
        return followVillages([village.id(), snapshot?.villages.map(({ id, name, enabled }) => [id, name, enabled])]);
      }
      // Between a stop and a start the world may change: what was known or asked for until then does not count.
      botState = snapshot?.bot.state;
      result = null;
      request = null;
      // Draws the loading text, since `result` is null, and asks again without waiting for the
      // poll.
      if (isShown) show();
    },
    enter() {
      if (!isShown) show();
    },
    leave() {
      // A request still out is left alone: its answer is stored, but `draw` does nothing until the
      // next enter.
      isShown = false;
      poll.keepRunning(false);
    },
  };

  function show(): void {
    isShown = true;
    draw();
    letGo(refresh());
    poll.keepRunning(true);
  }

  async function refresh(): Promise<void> {
    if (request) return;
    // A rejection becomes an ordinary answer, so `request` is cleared below and the next poll can
    // ask again.
    const asked = commands.getDataHubSnapshot().catch(() => UNAVAILABLE);
    request = asked;
    const answer = await asked;
    // Suppose A is out when the bot state changes and `show` asks B: A then finds B in `request`
    // and is dropped, and B stays the one awaited.
    if (request !== asked) return;
    request = null;
    result = answer;
    draw();
  }

  function draw(): void {
    if (!isShown) return;
    const known = status.current()?.villages ?? [];
    const { emptyKey, serverKey, account, villages } = buildModel(result, known);
    // Villages known only from entries are not in the status and count as off.
    const isOn = ({ id }: { id: string }) => known.some((one) => one.id === id && one.enabled);
    const cards = arrangeVillageCards(villages, village.id(), isOn);
    showText(world, serverKey && translate('dataHub.world', { world: serverKey }));
    showText(empty, emptyKey && translate(emptyKey));
    drawCards(
      emptyKey
        ? []
        : [
            { id: null, name: translate('dataHub.account'), rows: account, opensByItself: true },
            ...cards.map((card) => ({ ...card.village, opensByItself: card.opensByItself })),
          ],
    );
    followChosen();
  }
};
