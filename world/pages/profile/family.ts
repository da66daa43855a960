/*
 * Serves the profile page, which tells about a player's villages twice: in a table and in the data
 * passed to a script. The id at the end of the address picks either the player or an owner found
 * on the map's tiles. The data switch can make script and table disagree, and the answer switch
 * can hold the page back.
 */
import { html, json } from '../../html.ts';
import { inhabitantsOf } from '../../model/stock.ts';
import type { Village } from '../../model/types.ts';
import { type Handler, notFound, type PageFamily } from '../../visit.ts';
import { framed } from '../frame/frame.ts';

const SLOW_MS = 20_000;

const profile: Handler = (visit) => {
  const { world, url, states } = visit;
  const { data, answer } = states.profile;
  const { id, name, tribe } = world.player;
  // A last segment that is no number becomes NaN, which equals no id, so the page ends in
  // notFound.
  const shownId = Number(url.pathname.split('/').at(-1));
  const stranger = world.tiles
    .flatMap((tile) => ('owner' in tile && tile.owner ? [tile.owner] : []))
    .find((owner) => owner.id === shownId);
  if (shownId !== id && !stranger) return notFound;
  // With otherPlayer the player's own page claims to be someone else's: its data carries id + 1
  // and isOwn false, but still the player's name and villages.
  const isOwn = !stranger && data !== 'otherPlayer';
  const viewData = {
    player: {
      id: isOwn ? id : (stranger?.id ?? id + 1),
      name: stranger?.name ?? name,
      tribeId: tribe,
      isOwn,
      villages: stranger ? [] : villagesInData(world.villages, data),
    },
  };
  const row = (village: Village) => html`
  <tr data-did="${village.id}"${village.capital && html` class="capital"`}><td class="name"><a href="/karte.php?x=${village.x}&amp;y=${village.y}">${village.name}</a>${village.capital && html` <span class="mainVillage">(capital)</span>`}</td><td class="inhabitants">${inhabitantsOf(village)}</td></tr>`;
  return {
    ...framed(visit, {
      contentClass: 'profile',
      content: html`<h1>${stranger?.name ?? name}</h1>
<table id="villages"><tbody>${!stranger && world.villages.map(row)}
</tbody></table>
<script>
PlayerProfile.render({
  viewData: ${json(viewData)}
});
</script>`,
    }),
    ...(answer === 'slow' && { delayMs: SLOW_MS }),
  };
};

/** The same villages as in the table, unless the switch wants them to disagree about the capital. */
function villagesInData(villages: readonly Village[], data: string) {
  const capital = villages.findIndex((village) => village.capital);
  // The village after the capital, wrapping round: with three villages and the capital at index 2
  // this is 0.
  const other = (capital + 1) % villages.length;
  // Positions without an entry here, such as right, fall back to the real capital.
  const capitals = { otherCapital: [other], noCapital: [], twoCapitals: [capital, other] }[data] ?? [capital];
  const listed = villages.map(({ id, name, x, y }, index) => ({ id, name, x, y, isCapital: capitals.includes(index) }));
  return data === 'unknownVillage' ? [...listed, { id: 1, name: 'Nowhere', x: 0, y: 0, isCapital: false }] : listed;
}

export const profilePages: PageFamily = { routes: { '/profile/*': profile } };
