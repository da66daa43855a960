/*
 * Turns the delivery groups found on the send page into one incoming and one outgoing list, and
 * finds the outgoing transports that fit a destination and a load. The groups are told apart
 * first, then each is parsed route by route. What can't be read becomes null and turns `readable`
 * false on the route and its group, so nothing is dropped silently.
 */
import { onlyAmountIn, parseAmount, parseDurationSeconds, parseMapHref, shownText } from '../../../game/texts.ts';
import { eachResource, RESOURCE_KEYS } from '../../../utils/resources.ts';
import { hasClass } from '../../../utils/text.ts';
import { type Coordinates, isSameTile } from '../../../utils/worldMap.ts';
import { asResourceSet, isSameLoad, noResources, type ResourceSet } from '../resourceSet.ts';
import { PAGE_RESOURCE_NAMES } from './selectors.ts';
import type { GroupEvidence, RouteEvidence } from './sendPage.page.ts';

export type DeliveryLists = { incoming: SendPageGroup | null; outgoing: SendPageGroup | null };

/**
 * A route of unknown kind stays in `routes` but is in neither `transports` nor `returns`.
 * `readable` speaks for the routes alone: it is true when there are none, and says nothing of the
 * two totals.
 */
export type SendPageGroup = {
  title: string | null;
  totalCount: number | null;
  empty: boolean;
  routes: SendPageRoute[];
  expectedTotal: ResourceSet | null;
  readable: boolean;
  transports: SendPageRoute[];
  returns: SendPageRoute[];
};

export type SendPageRoute = {
  kind: 'transport' | 'return' | null;
  coordinates: Coordinates | null;
  villageName: string | null;
  runs: number | null;
  resources: ResourceSet | null;
  /** For rows that leave out what they don't carry. */
  resourcesMissingAsZero: ResourceSet | null;
  arrivalInSeconds: number | null;
  arrivalTime: string | null;
  readable: boolean;
};

export function parseDeliveryLists(groups: readonly GroupEvidence[]): DeliveryLists {
  const [incoming, outgoing] = pickDeliveryGroups(groups).map(parseGroup);
  // An empty incoming group is known to bring nothing, so a missing footer counts as zeros. A
  // footer that was read is kept.
  if (incoming?.empty) incoming.expectedTotal ??= noResources();
  return { incoming: incoming ?? null, outgoing: outgoing ?? null };
}

/**
 * Either reading of the load is enough. A row that shows nothing but 500 of one resource fits a
 * load of 500 and zeros through `resourcesMissingAsZero`. Several routes may match, and without a
 * group the result is empty.
 */
export function findMatchingTransports(
  outgoing: SendPageGroup | null,
  coordinates: Coordinates,
  load: ResourceSet,
): SendPageRoute[] {
  return (outgoing?.transports ?? []).filter(
    (route) =>
      isSameTile(route.coordinates, coordinates) &&
      (isSameLoad(route.resources, load) || isSameLoad(route.resourcesMissingAsZero, load)),
  );
}

/** In another language, only their order tells the two apart. */
function pickDeliveryGroups(groups: readonly GroupEvidence[]): readonly GroupEvidence[] {
  const [incoming, outgoing] = ['incoming', 'outgoing'].map((word) =>
    groups.find(({ title }) => shownText(title).toLowerCase().includes(word)),
  );
  if (incoming && outgoing) return [incoming, outgoing];
  // Reached also when only one title was recognised; the first of two groups is then the incoming
  // one. With one group or three, both lists end up null.
  return groups.length === 2 ? groups : [];
}

function parseGroup(group: GroupEvidence): SendPageGroup {
  const routes = group.routes.map(parseRoute);
  // Footer values are matched to resources by place alone, so a row of another length is ignored
  // as a whole instead of shifting amounts to the wrong resource.
  const footer = group.footerValues?.length === RESOURCE_KEYS.length ? group.footerValues : [];
  return {
    title: shownText(group.title) || null,
    totalCount: parseAmount(group.totalCount),
    empty: group.noDelivery && routes.length === 0,
    routes,
    expectedTotal: asResourceSet(eachResource((key) => parseAmount(footer[RESOURCE_KEYS.indexOf(key)]))),
    readable: routes.every(({ readable }) => readable),
    transports: routes.filter(({ kind }) => kind === 'transport'),
    returns: routes.filter(({ kind }) => kind === 'return'),
  };
}

function parseRoute(route: RouteEvidence): SendPageRoute {
  // A class list holding both words counts as a transport.
  const kind = (['transport', 'return'] as const).find((word) => hasClass(route.deliveryClass, word)) ?? null;
  const coordinates = parseMapHref(route.villageHref);
  const shown = route.resources.map(({ icon, value }) => ({ icon, amount: parseAmount(value) }));
  const load = eachResource(
    (key) => shown.find(({ icon, amount }) => icon === PAGE_RESOURCE_NAMES[key] && amount !== null)?.amount,
  );
  const resources = asResourceSet(load);
  // `every` is true for an empty list, so without the length check a row showing no resources
  // would pass for a load of zeros. One unreadable amount also rules this reading out, since it
  // would be taken for 0.
  const isAllRead = shown.length > 0 && shown.every(({ amount }) => amount !== null);
  const resourcesMissingAsZero = isAllRead ? eachResource((key) => load[key] ?? 0) : null;
  return {
    kind,
    coordinates,
    villageName: shownText(route.villageName) || null,
    runs: onlyAmountIn(route.runs),
    resources,
    resourcesMissingAsZero,
    arrivalInSeconds: parseDurationSeconds(route.timer),
    arrivalTime: shownText(route.time) || null,
    readable: kind !== null && coordinates !== null && (resources ?? resourcesMissingAsZero) !== null,
  };
}
