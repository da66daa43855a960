/*
 * Draws the hero's whereabouts as a status icon, a sentence with links into the map and, while he
 * moves, a countdown. `whereabouts` settles the case once, and its `at` picks both icon and
 * wording; the two moving cases hand their movement on to `arrival`. The switches in `states.hero`
 * can add a second icon, and drop or double the home link.
 */
import { clockTime, duration, type Html, html, secondsUntil } from '../../html.ts';
import { heroHome, type Whereabouts, whereabouts } from '../../model/hero.ts';
import { mapId, placeName } from '../../model/map.ts';
import type { Movement } from '../../model/types.ts';
import type { Visit } from '../../visit.ts';

const ICONS = {
  home: 'statusHome_medium',
  outbound: 'statusRunning_medium',
  returning: 'statusRunning_medium',
  nowhere: 'statusDead_medium',
};

/** Where the hero is, and when he arrives. */
export function heroState(visit: Visit): Html {
  const { world, states } = visit;
  const now = whereabouts(world);
  // The second icon contradicts the first: running beside home, home beside every other state.
  return html`<div class="heroState">
      <i class="${ICONS[now.at]}"></i>${states.hero.icons === 'two' && html`<i class="${now.at === 'home' ? ICONS.outbound : ICONS.home}"></i>`}
      ${whereHeIs(visit, now)}
    </div>`;
}

function whereHeIs(visit: Visit, now: Whereabouts): Html {
  const home = homeLink(visit);
  switch (now.at) {
    case 'home':
      return html`<span>In home village ${home}</span>`;
    case 'nowhere':
      return html`<span>Dead, home is ${home}</span>`;
    case 'returning':
      return html`<p>Returning to ${home}</p>${arrival(visit, now.movement)}`;
    case 'outbound': {
      const { to } = now.movement;
      const target = html`<a href="/karte.php?x=${to.x}&amp;y=${to.y}">${placeName(visit.world, to)}</a>`;
      return html`<p>On the way to ${target}, home is ${home}</p>${arrival(visit, now.movement)}`;
    }
  }
}

export function arrival({ world }: Visit, { arrivesAt }: Movement): Html {
  // Taken once, so that the number the script counts from and the text shown at first agree.
  const seconds = secondsUntil(arrivesAt, world.now);
  return html`<p>Arrival in <span class="timerReact" data-seconds="${seconds}">${duration(seconds)}</span> at ${clockTime(arrivesAt)}</p>`;
}

function homeLink({ world, states }: Visit): Html | null {
  const home = heroHome(world);
  // Without a home, or with the link switched off, the callers put null where the link would
  // stand.
  if (!home || states.hero.homeLink === 'none') return null;
  const link = html`<a href="/karte.php?d=${mapId(home)}">${home.name}</a>`;
  return states.hero.homeLink === 'two' ? html`${link} ${link}` : link;
}
