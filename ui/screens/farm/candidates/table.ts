/*
 * Lays the players out as a flat list of table lines and lets keyed rows draw them. An open player
 * yields his own line, then the scouting controls, then one line for each village. A line brings
 * the current player along with a way to create its row, so creation happens with the data of that
 * moment while each later draw gets the new data. The headings are built separately and must keep
 * the same column order as the cells.
 */
import { translate } from '../../../i18n/translate.ts';
import { setClassName, setText, setTitle } from '../../../parts/draw.ts';
import { byId, make } from '../../../parts/elements.ts';
import { createRows, type Row } from '../../../parts/rows.ts';
import type { CandidatesModel, GrowthColumn } from './model.ts';
import { createPlayerRow } from './playerRow.ts';
import type { PlayerRow } from './rowModel.ts';
import { createScoutControlsRow } from './scoutControlsRow.ts';
import type { Scouting } from './scouting.ts';
import { createVillageRow, type VillageActions } from './villageRow.ts';

export type TableActions = Omit<VillageActions, 'scout'> & { toggle(uid: number): void };

type Heading = GrowthColumn & { className: string };

/**
 * The key decides whether an existing row is drawn again or a new one created; create matters only
 * in the second case.
 */
type Line = { key: string; player: PlayerRow; create(): Row<PlayerRow> };

/** Rows stay from one load to the next, so that what the owner is typing under a player does too. */
export function createCandidatesTable(actions: TableActions, scouting: Scouting): (model: CandidatesModel) => void {
  const drawHeadings = createRows<Heading>(byId('farmCandidatesHeadings'), {
    createRow: createHeading,
  });
  const drawLines = createRows<Line>(byId('farmCandidatesRows'), {
    keyOf: ({ key }) => key,
    createRow({ create }) {
      const { element, draw } = create();
      return { element, draw: ({ player }) => draw(player) };
    },
  });

  return ({ columns, rows }) => {
    drawHeadings(headingsOf(columns));
    drawLines(rows.flatMap((player) => linesOf(player, columns)));
  };

  function linesOf(player: PlayerRow, columns: readonly GrowthColumn[]): Line[] {
    const { uid } = player;
    const line = (name: string, create: Line['create']) => ({
      key: `${columns.length} ${uid} ${name}`,
      player,
      create,
    });
    const own = line('player', () => createPlayerRow(uid, columns, () => actions.toggle(uid)));
    if (!player.expanded) return [own];

    // Adds to the general actions the one that must know the player, since the scouting form is
    // kept by player and not by village.
    const villageActions: VillageActions = { ...actions, scout: (village) => scouting.enqueue(village, uid) };
    const controls = line('scouting', () => {
      const { element, draw } = createScoutControlsRow(uid, scouting.formOf(uid), columns.length);
      // The controls read their form and need nothing of the player, so the argument is left out
      // here.
      return { element, draw: () => draw() };
    });
    const villages = player.villages.map((first) =>
      line(String(first.vid), () => {
        const { element, draw } = createVillageRow(first, columns, villageActions, scouting);
        // The row outlives the data it was created from, so the village is looked up by its id on
        // each draw; the first one serves if it is not in the list.
        return { element, draw: (now) => draw(now.villages.find(({ vid }) => vid === first.vid) ?? first) };
      }),
    );
    return [own, controls, ...villages];
  }
}

function headingsOf(columns: readonly GrowthColumn[]): Heading[] {
  const named = (
    name: 'distance' | 'player' | 'alliance' | 'population' | 'daysWithoutGrowth' | 'status',
    className = '',
  ) => ({ text: translate(`farm.candidates.column.${name}`), title: '', className });
  // The opener heading and six named ones surround the growth columns; the controls row counts on
  // those six for its span.
  return [
    { text: translate('nav.villages'), title: '', className: 'tl-candidate-opener-heading' },
    named('distance', 'tl-num'),
    named('player'),
    named('alliance'),
    named('population', 'tl-num'),
    ...columns.map((column) => ({ ...column, className: 'tl-num tl-delta' })),
    named('daysWithoutGrowth', 'tl-num'),
    named('status'),
  ];
}

function createHeading(): Row<Heading> {
  const element = make('th');
  return {
    element,
    draw({ text, title, className }) {
      setText(element, text);
      setTitle(element, title);
      setClassName(element, className);
    },
  };
}
