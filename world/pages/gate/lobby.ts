/*
 * Draws the lobby, either as a login form or as a list of world cards, with the `lobby` switches
 * choosing the variant. A card's button carries the gate's ticket to `/enter` on a world's host,
 * which is how a visitor gets from here into the game.
 */
import { type Html, html, late, raw } from '../../html.ts';
import type { Player } from '../../model/types.ts';
import type { Hosts } from '../../server.ts';
import type { States } from '../../switches.ts';
import { type Answer, page } from '../../visit.ts';
import { cover } from '../frame/cover.ts';
import { deafness } from '../frame/deafness.ts';

const LIST_LATE_MS = 2_000;
/**
 * The reloaded document carries this script again for as long as the state stays `leaves`, so the
 * page keeps reloading.
 */
const LEAVES = raw('<script>addEventListener("load", () => setTimeout(() => location.reload(), 300))</script>');

/** The account's worlds, and the ways into them. */
export function lobbyPage(states: States, player: Player, hosts: Hosts, ticket: string): Answer {
  const { login, worlds, list, document } = states.lobby;
  // With `otherWorld`, the first card still shows the address of its own world in
  // `data-world-url`, but its button leads to the other host.
  const entrance = states.lobby.playNow === 'otherWorld' ? hosts.otherWorld : hosts.world;
  const cardOf = (number: number, host: string, leadsTo: string): Html => html`
<li class="worldCard" data-wuid="7b1e0c52-practice-${number}" data-world-url="https://${host}">
  <h3 class="worldName">Practice ${number}</h3>
  <span class="avatarName">${player.name}</span>
  <span class="avatarRole">Owner</span>
  <button type="button" class="playNow" onclick="location.href='https://${leadsTo}/enter?ticket=${ticket}'">Play now</button>
</li>`;
  // `unusable` gives a card with a name but neither address nor button.
  const cards: Record<typeof worlds, Html[]> = {
    one: [cardOf(1, hosts.world, entrance)],
    several: [cardOf(1, hosts.world, entrance), cardOf(2, hosts.otherWorld, hosts.otherWorld)],
    unusable: [html`<li class="worldCard"><h3 class="worldName">Practice 1</h3></li>`],
    none: [],
  };
  const filled = html`<ul class="worldList">${cards[worlds]}</ul>`;
  // `data-state` and the list can disagree on purpose: `neverReady` keeps `loading` over an empty
  // list, `missing` says `ready` without any list.
  const content = {
    ready: html`<main id="accountAvatars" data-state="ready">${filled}</main>`,
    late: html`<main id="accountAvatars" data-state="loading">${late(LIST_LATE_MS, filled)}</main>`,
    neverReady: html`<main id="accountAvatars" data-state="loading"><ul class="worldList"></ul></main>`,
    missing: html`<main id="accountAvatars" data-state="ready"></main>`,
  };
  // While a login is needed, the form takes the place of the list, and the `list` and `worlds`
  // states have no visible effect.
  return page(html`<!DOCTYPE html>
<html lang="en"><head><meta charset="utf-8"><title>Lobby</title>
<link rel="stylesheet" href="/static/game.css"><script src="/static/game.js"></script></head>
<body class="lobby">
${login === 'needed' ? LOGIN_FORM : content[list]}
${document === 'leaves' && LEAVES}
${cover(states)}
${deafness(states)}
</body></html>`);
}

const LOGIN_FORM = html`<form id="lobbyLogin" method="post" action="/">
  <input type="email" name="email" autocomplete="username"><input type="password" name="password" autocomplete="current-password">
  <button type="submit">Login</button>
</form>`;
