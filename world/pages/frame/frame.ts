/*
 * Builds the whole HTML document of a game page around content that a caller supplies. `framed` is
 * the entry: it takes one visit, passes it to the builders of header, stock bar, sidebars and
 * script data, and sets their markup in a fixed order. The builders read the same visit, so the
 * stock bar and the script variables describe the same village. The switches in `states.frame`
 * decide which parts are left out, doubled, delayed or made to disagree with the rest.
 */
import { amount, coordinates, type Html, html, json, late } from '../../html.ts';
import { levelOf } from '../../model/buildings.ts';
import { heroIsHome } from '../../model/hero.ts';
import { attacksOn } from '../../model/movements.ts';
import { capacityOf, freeCropOf, productionOf } from '../../model/stock.ts';
import type { Amounts, Village } from '../../model/types.ts';
import { type Answer, page, type Visit } from '../../visit.ts';
import { cover } from './cover.ts';
import { deafness } from './deafness.ts';
import { dialog, NEWS } from './dialog.ts';

/**
 * What a page hands to `framed`. Just the content is required; `files` falls back to an empty
 * list.
 */
export type FramedPage = {
  content: Html;
  /** Classes of `#content` and, on both village views, of the body. */
  contentClass?: string;
  /**
   * Independent of `contentClass`: `framed` copies neither into the other, so a page that wants a
   * class on both elements passes it twice.
   */
  bodyClass?: string;
  /** Scripts and style sheets of `static/` besides the frame's own. */
  files?: readonly string[];
  /** Dialogs and data that stand after the frame. */
  after?: Html;
};

/**
 * The tribe number that gets the class `roman` besides its `tribe1`.
 */
const ROMANS = 1;
const LATE_LIST_MS = 3_000;

/** A whole game page: header, stock bar, both sidebars and script data around its content. */
export function framed(visit: Visit, { content, contentClass, bodyClass, files = [], after }: FramedPage): Answer {
  const { tribe } = visit.world.player;
  // `dialog` is renamed because the imported function of that name is called further down.
  const { document, dialog: opened, styles } = visit.states.frame;
  // When this is false, the header and both sidebars go, while the stock bar, the content and the
  // script data are still written.
  const isWhole = document === 'whole';
  // The frame's own files come first, so a page's style sheets and scripts follow them. With
  // `styles` missing, the names ending in `.css` drop out and the scripts stay: `hero.css` and
  // `hero.js` leave `game.js`, `hero.js`.
  const linked = ['game.css', 'game.js', ...files].filter((name) => styles === 'loaded' || !name.endsWith('.css'));
  return page(html`<!DOCTYPE html>
<html lang="en" class="tribe${tribe}${tribe === ROMANS && ' roman'}"><head><meta charset="utf-8"><title>Practice 1</title>
${linked.map(fileLink)}</head>
<body class="${bodyClass}">
${isWhole && header(visit)}
${stockBar(visit)}
<div id="columns">
${isWhole && villageBox(visit)}
<div id="content" class="${contentClass}">${content}</div>
${isWhole && villageList(visit)}
</div>
${scriptData(visit)}
${after}
${opened !== 'none' && dialog(NEWS, { stuck: opened === 'stuckNews' })}
${cover(visit.states)}
${deafness(visit.states)}
</body></html>`);
}

/**
 * Scripts are linked without `defer` or `async`, so they have run before the inline scripts in the
 * body, which call things like `VillageBoxes.render` at once.
 */
const fileLink = (name: string): Html =>
  name.endsWith('.css')
    ? html`<link rel="stylesheet" href="/static/${name}">`
    : html`<script src="/static/${name}"></script>`;

function header({ world, states }: Visit): Html {
  const { headerButtons, heroStatus, heroAndMapLinks } = states.frame;
  // Picks by state from three ready answers. `twice` repeats the very same element, its id
  // included, so a lookup by id finds just the first.
  const links = (link: Html) => ({ once: link, none: null, twice: [link, link] })[heroAndMapLinks];
  const otherClass = headerButtons === 'otherClass' && ' green';
  // Changes the address of the resource view alone; the building view keeps `/dorf2.php`. The
  // class above goes on both buttons.
  const resourceView = headerButtons === 'otherAddress' ? '/village/resources' : '/dorf1.php';
  // Being home is asked first. A hero who is not home counts as running while he has health, and
  // as dead at 0.
  const icon = heroIsHome(world) ? 'heroHome' : world.hero.health > 0 ? 'heroRunning' : 'heroDead';
  // `otherIcon` replaces whatever was worked out above, even for a hero at home.
  const heroIcon = heroStatus === 'otherIcon' ? 'heroRunning heroLost' : icon;
  const heroLink = html`<a href="/dorf1.php?newdid=${world.hero.homeId}"><i class="${heroIcon}"></i></a>`;
  return html`<header id="header">
  <div id="topBarHeroWrapper"><div${heroStatus !== 'noBlock' && html` id="topBarHero"`}>
    ${links(html`<a id="heroImageButton" href="/hero"><span>Hero</span></a>`)}
    ${links(html`<a class="layoutButton adventure" href="/hero/adventures"><span>${world.adventures.length}</span></a>`)}
    <div class="heroStatus">${heroLink}${heroStatus === 'twoLinks' && heroLink}</div>
  </div></div>
  <nav id="navigation">
    <a class="village resourceView${otherClass}" href="${resourceView}"></a>
    <a class="village buildingView${otherClass}" href="/dorf2.php"></a>
    ${links(html`<a class="map" href="/karte.php"></a>`)}
  </nav>
  <div id="currencies">
    <span class="ajaxReplaceableGoldAmount">${amount(world.player.gold)}</span>
    <span class="ajaxReplaceableSilverAmount">${amount(world.player.silver)}</span>
  </div>
</header>`;
}

function stockBar({ world, village, states }: Visit): Html {
  // Of the four capacities two are written: the first stands for the three warehouse resources,
  // the fourth for the granary.
  const capacity = capacityOf(village);
  // Resources count from 1 in ids and classes but from 0 in the array, so resource 4 reads
  // `stock[3]`. `unreadable` spoils resource 1 alone, and a missing entry reads as 0.
  const stock = (resource: number) => html`
    <div id="stockBarResource${resource}"><i class="r${resource}"></i><div id="l${resource}" class="value">${
      resource === 1 && states.frame.stock === 'unreadable' ? '...' : amount(village.stock[resource - 1] ?? 0)
    }</div></div>`;
  return html`<div id="stockBar">
  <div class="warehouse">
    <div class="capacity"><div class="value">${amount(capacity[0])}</div></div>${[1, 2, 3].map(stock)}
  </div>
  <div class="granary">
    <div class="capacity"><div class="value">${amount(capacity[3])}</div></div>${stock(4)}
  </div>
  <div class="freeCrop"><div id="stockBarFreeCrop" class="value">${amount(freeCropOf(world, village))}</div></div>
</div>`;
}

/**
 * `gid` is what `levelOf` is asked for, and the same number is written out in `address`, so the
 * two must be changed together.
 */
const QUICK_LINKS = [
  { name: 'market', type: 'MarketplaceManagement', gid: 17, address: '/build.php?gid=17&t=5' },
  { name: 'barracks', type: 'BarracksManagement', gid: 19, address: '/build.php?gid=19' },
  { name: 'stable', type: 'StableManagement', gid: 20, address: '/build.php?gid=20' },
  { name: 'workshop', type: 'WorkshopManagement', gid: 21, address: '/build.php?gid=21' },
] as const;

function villageBox({ world, village, states }: Visit): Html {
  const { quickLinks, profileLink } = states.frame;
  const { id, name } = world.player;
  const quickLink = (link: (typeof QUICK_LINKS)[number]) => {
    const isThere = levelOf(village, link.gid) > 0;
    // With the building there, `shown` gives address and tooltip, `lockedWithAddress` the address
    // and the class `disabled`, `lockedWithTooltip` the tooltip and `disabled`. Without the
    // building, the link is disabled and leads to `#` in these three states.
    const isOpen = isThere && quickLinks === 'shown';
    const hasAddress = isOpen || (isThere && quickLinks === 'lockedWithAddress');
    const hasTooltip = isOpen || (isThere && quickLinks === 'lockedWithTooltip');
    return html`
    <a class="layoutButton ${link.name}${!isOpen && ' disabled'}" href="${hasAddress ? link.address : '#'}"${
      hasTooltip && html` data-load-tooltip="quickLink"`
    } data-load-tooltip-data="${JSON.stringify({ type: link.type })}"></a>`;
  };
  return html`<aside id="sidebarBeforeContent">
  <div id="sidebarBoxActiveVillage">
    <div class="playerName">${profileLink === 'shown' ? html`<a href="/profile/${id}">${name}</a>` : name}</div>
    <div id="villageName" data-x="${village.x}" data-y="${village.y}"><input type="text" data-did="${village.id}" value="${village.name}" readonly></div>
    ${quickLinks !== 'none' && QUICK_LINKS.map(quickLink)}
  </div>
</aside>`;
}

function villageList(visit: Visit): Html {
  const { world, states, url } = visit;
  const { plus, villagesAllowed } = world.player;
  // A change of village keeps the visitor in the building view if he is there; from other pages,
  // the hero's included, it leads to `/dorf1.php`.
  const view = url.pathname === '/dorf2.php' ? '/dorf2.php' : '/dorf1.php';
  // `wrong` counts one too many: two villages read as 3, though two rows are listed.
  const counted = world.villages.length + (states.frame.villageCounter === 'wrong' ? 1 : 0);
  const rows = world.villages.map((village, index) => {
    // Compared by identity, so `visit.village` has to be the object out of `world.villages`; an
    // equal copy would leave every row unmarked.
    const isActive = village === visit.village && states.frame.activeVillage === 'marked';
    const isAttacked = attacksOn(world, village).length > 0;
    return html`
      <div class="listEntry village${isActive && ' active'}${isAttacked && ' attack'}" data-did="${village.id}" data-sortid="${index + 1}"><a href="${view}?newdid=${village.id}">
        <span class="iconAndNameWrapper"><span class="name">${village.name}</span></span>
        <span class="coordinatesGrid" data-x="${village.x}" data-y="${village.y}">${coordinates(village)}</span>
      </a></div>`;
  });
  // The counter stands between invisible Unicode direction marks, which a reader has to strip
  // before parsing it.
  return html`<aside id="sidebarAfterContent">
  <div id="sidebarBoxVillageList">
    <a class="villageStatistics${!plus && ' disabled'}" href="${plus ? '/village/statistics' : '#'}">Village overview</a>
    <div class="expansionSlotInfo"><div class="boxTitle">Villages \u202D${counted}/${villagesAllowed}\u202C</div></div>
    <div class="villageList">${states.frame.villageList === 'late' ? late(LATE_LIST_MS, html`${rows}`) : rows}</div>
  </div>
</aside>`;
}

/** What the page's scripts know, in the form the game gives it. */
function scriptData(visit: Visit): Html {
  const { world, village, states } = visit;
  const { villageData, goldFeatures, account } = states.frame;
  // Turns a list into keys `l1`, `l2` and so on, with fractions cut off: 750.9 becomes 750. These
  // numbers bypass the stock bar's formatting, so they stay readable when its first figure is not.
  const byKey = (amounts: Amounts) =>
    json(Object.fromEntries(amounts.map((value, index) => [`l${index + 1}`, Math.floor(value)])));
  const { id, name, tribe, plus, goldClub } = world.player;
  const nameOf = ({ id, name }: Village) => ({ id, name });
  // `stale` names the first village that is not the visited one, or the visited one if there is no
  // other. It affects `ownPlayer.village` alone; the resources below still belong to the visited
  // village.
  const shown = villageData === 'stale' ? (world.villages.find((other) => other !== village) ?? village) : village;
  // When `goldFeatures` is missing, the spread of `false` adds nothing, so the key is absent
  // rather than null.
  const ownPlayer = {
    id,
    name,
    tribeId: tribe,
    isSitter: account === 'sitter',
    ...(goldFeatures === 'shown' && {
      goldFeatures: { travianPlus: { isActive: plus }, goldClub: { isActive: goldClub } },
    }),
    village: { ...nameOf(shown), tribeId: tribe },
    villageList: world.villages.map(nameOf),
  };
  // `resources` is written in every state; `missing` removes just the second script.
  return html`<script>
var resources = {
  production: ${byKey(productionOf(world, village))},
  storage: ${byKey(village.stock)},
  maxStorage: ${byKey(capacityOf(village))}
};
</script>
${
  villageData !== 'missing' &&
  html`<script>
VillageBoxes.render({
  viewData: ${json({ ownPlayer })}
});
</script>`
}`;
}
