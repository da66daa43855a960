import { clockTime, duration, type Html, html, secondsUntil } from '../../html.ts';
import { heroHome, whereabouts } from '../../model/hero.ts';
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
  return html`<div class="heroState">
      <i class="${ICONS[now.at]}"></i>${states.hero.icons === 'two' && html`<i class="${now.at === 'home' ? ICONS.outbound : ICONS.home}"></i>`}
      ${now.at === 'home' && html`<span>In home village ${homeLink(visit)}</span>`}${
        now.at === 'nowhere' && html`<span>Dead, home is ${homeLink(visit)}</span>`
      }${
        now.at === 'outbound' &&
        html`<p>On the way to <a href="/karte.php?x=${now.movement.to.x}&amp;y=${now.movement.to.y}">${placeName(world, now.movement.to)}</a>, home is ${homeLink(visit)}</p>`
      }${now.at === 'returning' && html`<p>Returning to ${homeLink(visit)}</p>`}
      ${'movement' in now && arrival(visit, now.movement)}
    </div>`;
}

export function arrival({ world }: Visit, { arrivesAt }: Movement): Html {
  const seconds = secondsUntil(arrivesAt, world.now);
  return html`<p>Arrival in <span class="timerReact" data-seconds="${seconds}">${duration(seconds)}</span> at ${clockTime(arrivesAt)}</p>`;
}

function homeLink({ world, states }: Visit): Html | null {
  const home = heroHome(world);
  if (!home || states.hero.homeLink === 'none') return null;
  const link = html`<a href="/karte.php?d=${mapId(home)}">${home.name}</a>`;
  return states.hero.homeLink === 'two' ? html`${link} ${link}` : link;
}
