/*
 * Serves the hero's adventure list and the request that starts an adventure. `adventureList`
 * writes the same adventures twice, as data in a script and as a table that appears later, and
 * switches can make the two differ. `explore` starts the journey in the world and answers with
 * JSON whose markup replaces the list. Both forms take distance and duration from the same two
 * helpers at the end.
 */
import { duration, type Html, html, json, late, secondsUntil } from '../../html.ts';
import { adventureMs, startAdventure } from '../../model/adventures.ts';
import { heroHome, heroIsHome, whereabouts } from '../../model/hero.ts';
import { distance, mapId, pointOf } from '../../model/map.ts';
import { refuse } from '../../model/refusal.ts';
import type { Adventure } from '../../model/types.ts';
import { data, type Handler, type Visit } from '../../visit.ts';
import { framed } from '../frame/frame.ts';
import { HERO_FILES } from './heroPage.ts';
import { arrival, heroState } from './heroState.ts';

/**
 * Has no entry for `never`, so the table's state must be checked before the lookup.
 */
const DRAWN_AFTER_MS = { soon: 300, short: 300, late: 3_000 };
const STATUS = { home: 100, outbound: 102, returning: 103, nowhere: 101 };

/** The list's data come with the page, its table a little later. */
export const adventureList: Handler = (visit) => {
  const { adventures } = visit.world;
  const { table } = visit.states.adventures;
  // `short` drops the last row from the table alone; the script data still list it.
  const shown = table === 'short' ? adventures.slice(0, -1) : adventures;
  return framed(visit, {
    contentClass: 'hero',
    files: HERO_FILES,
    content: html`<div id="heroAdventure">
  ${heroState(visit)}
  ${table !== 'never' && adventures.length > 0 && late(DRAWN_AFTER_MS[table], adventureTable(visit, shown))}
</div>
<script>
HeroAdventure.render({viewData: ${json(viewData(visit))}});
</script>`,
  });
};

/** Explore: the hero leaves at once, and the answer takes the list's place. */
export const explore: Handler = (visit) => {
  const { world, states, form } = visit;
  const { explore: answer } = states.adventures;
  // When the answer is `ignored`, `startAdventure` is not called at all, so the hero stays where
  // he is.
  const started = answer === 'ignored' ? null : startAdventure(world, pointOf(Number(form.get('tile'))));
  if (!started) {
    // Worked out after the failed start, which tells an absent hero from a tile without an
    // adventure.
    const obstacle = heroIsHome(world) ? 'no adventure there' : 'hero not at home';
    refuse(world, heroHome(world), 'adventure', answer === 'ignored' ? 'ignored' : obstacle);
    return data({ started: null });
  }
  // The hero has already left here; the caller gets an empty string, unlike the null of a refusal.
  if (answer === 'unclear') return data({ started: '' });
  const { adventure, movement } = started;
  return data({
    started: html`
  <div class="adventureStarted ${adventure.place}">
    <div class="heroState">
      <i class="statusRunning_medium"></i>
      ${arrival(visit, movement)}
    </div>
  </div>
`.markup,
  });
};

function adventureTable(visit: Visit, adventures: readonly Adventure[]): Html {
  const { rows, explore } = visit.states.adventures;
  // `disabledByClass` is not part of this: such a button only looks disabled, as it gets the class
  // but not the attribute.
  const isOff = !heroIsHome(visit.world) || explore === 'disabled';
  const row = (adventure: Adventure) => {
    // `otherTime` makes the table disagree with the data by a minute: 310 seconds there, 370 here.
    const seconds = secondsTo(visit, adventure) + (rows === 'otherTime' ? 60 : 0);
    const danger = rows === 'noDanger' ? 'difficulty' : adventure.hard ? 'difficulty_hard' : 'difficulty_normal';
    return html`
      <tr>
        <td class="place"><img class="adventurePlace ${adventure.place}" src="/img/x.gif" alt="${adventure.title}"> ${adventure.title}</td>
        <td class="distance">${fieldsTo(visit, adventure)}</td>
        <td class="difficulty"><i class="${danger}"></i></td>
        <td class="duration"><span class="duration">${duration(seconds)}</span></td>
        <td class="button"><button type="button" class="explore${explore === 'disabledByClass' && ' disabled'}" data-tile="${mapId(adventure)}" ${isOff && 'disabled'}>Explore</button></td>
      </tr>`;
  };
  return html`<table class="adventureList"${rows === 'moving' && ' data-moving'}>
    <thead><tr><th>Place</th><th>Distance</th><th>Danger</th><th>Duration</th><th></th></tr></thead>
    <tbody>${adventures.map(row)}
    </tbody>
  </table>`;
}

function viewData(visit: Visit) {
  const { world, states } = visit;
  const now = whereabouts(world);
  // Stays null when the hero is not travelling, and both arrival fields below are then null too.
  const arrivesAt = 'movement' in now ? now.movement.arrivesAt : null;
  const home = heroHome(world);
  // With `right`, a hard adventure gives 2 and another one 1. Otherwise the comparison flips, and
  // the hard one gives 1.
  const difficultyOf = ({ hard }: Adventure) => (hard === (states.adventures.dataDanger === 'right') ? 2 : 1);
  const hero = {
    status: {
      status: STATUS[now.at],
      arrivalIn: arrivesAt && secondsUntil(arrivesAt, world.now),
      arrivalAt: arrivesAt && Math.round(arrivesAt / 1000),
    },
    isRegenerating: now.at === 'nowhere',
    regenerationTimeLeft: secondsUntil(world.hero.revivesAt ?? world.now, world.now),
    homeVillage: home && { mapId: mapId(home), id: home.id, name: home.name },
    adventures: world.adventures.map((adventure, number) => ({
      number,
      place: adventure.place,
      distance: fieldsTo(visit, adventure),
      travelingDuration: secondsTo(visit, adventure),
      difficulty: difficultyOf(adventure),
    })),
  };
  return { data: { ownPlayer: { hero } } };
}

/**
 * A duration is passed as a moment seen from time 0, which turns milliseconds into seconds by the
 * same rule as arrivals.
 */
const secondsTo = ({ world }: Visit, adventure: Adventure): number => secondsUntil(adventureMs(world, adventure), 0);

/**
 * Rounded to one decimal: 3.606 becomes 36 and then 3.6. Without a home village the adventure is
 * measured from itself.
 */
const fieldsTo = ({ world }: Visit, adventure: Adventure): number =>
  Math.round(10 * distance(heroHome(world) ?? adventure, adventure)) / 10;
