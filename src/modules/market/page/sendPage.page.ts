/**
 * Copies the send tab out of the browser's document as raw strings and flags, leaving
 * interpretation to `parseSendResourcesEvidence`. `extractSendResourcesEvidence` first finds the
 * form's root, then reads fields, summary, target and delivery groups beneath it, while the active
 * village and the building come from the whole document. Small nested helpers let a missing
 * element fall through as null, so a half-drawn page still yields a complete record. All of it is
 * read in one synchronous pass, so the values belong to the same moment.
 */
type Text = string | null;
type RatioTexts = { nominator: Text; denominator: Text };

/** The send tab as it stands in one moment, nothing of it parsed. Resources go by the page's names. */
export type SendResourcesEvidence = {
  context: { building: boolean; sendResources: boolean; buildClass: Text };
  ownPlayerName: Text;
  activeVillage: { did: Text; x: Text; y: Text };
  header: { available: Text; capacity: Text };
  summary: { total: RatioTexts; merchants: RatioTexts };
  /**
   * `x` and `y` are what the input fields hold now. `hasError` is null when the result box isn't
   * on the page, which differs from a box without an error.
   */
  target: {
    x: Text;
    y: Text;
    hasError: boolean | null;
    validationShown: boolean;
    validationText: Text;
    playerName: Text;
    playerHref: Text;
    duration: Text;
    arrival: Text;
  };
  amounts: Record<string, Text>;
  stock: Record<string, Text>;
  sendButton: { present: boolean; className: Text };
  deliveries: boolean[];
  groups: GroupEvidence[];
};

/**
 * `footerValues` is null without a footer and an empty list when the footer holds no values.
 */
export type GroupEvidence = {
  title: Text;
  totalCount: Text;
  noDelivery: boolean;
  footerValues: Text[] | null;
  routes: RouteEvidence[];
};

/**
 * One delivery row. `resources` keeps the order of the page and lists just the icons that were
 * followed by a value, so a resource may be absent.
 */
export type RouteEvidence = {
  deliveryClass: Text;
  villageHref: Text;
  villageName: Text;
  runs: Text;
  timer: Text;
  time: Text;
  resources: { icon: string; value: Text }[];
};

export type SendPageLandmarks = {
  building: string;
  anyBuilding: string;
  sendResources: string;
  villageName: string;
  villageId: string;
  ownPlayerName: string;
  available: string;
  capacity: string;
  send: string;
  x: string;
  y: string;
  /** The field of each resource, by the page's name for it. */
  amounts: Readonly<Record<string, string>>;
};

/**
 * Runs inside the page through `page.evaluate`, where this module's values don't exist. Helpers
 * therefore have to stay nested and selectors have to come in as the argument; the types outside
 * are harmless because they vanish at run time.
 */
export function extractSendResourcesEvidence(landmarks: SendPageLandmarks): SendResourcesEvidence {
  // Undefined is allowed as a scope because destructuring a short list of rows yields it; the
  // lookups then give null or an empty list.
  type Scope = ParentNode | null | undefined;
  const one = (scope: Scope, selector: string) => scope?.querySelector(selector) ?? null;
  const all = (scope: Scope, selector: string) => [...(scope?.querySelectorAll(selector) ?? [])];
  const textOf = (element: Element | null) => element?.textContent?.trim() ?? null;
  const text = (scope: Scope, selector: string) => textOf(one(scope, selector));
  const attribute = (element: Element | null, name: string) => element?.getAttribute(name) ?? null;

  const root = one(document, landmarks.sendResources);
  const input = (field: string) => root?.querySelector<HTMLInputElement>(field) ?? null;
  // Reads the live `value` property, because the `value` attribute doesn't follow what is typed
  // later.
  const typed = (field: string) => input(field)?.value ?? null;
  // Applies one reader to the field of each resource. It serves twice: for the typed amounts, and
  // for the stock shown beside the same fields.
  const byResource = (read: (field: string) => Text) =>
    Object.fromEntries(Object.entries(landmarks.amounts).map(([name, field]) => [name, read(field)]));
  const ratioOf = (row: Scope) => ({ nominator: text(row, '.nominator'), denominator: text(row, '.denominator') });

  // Pairs icons with amounts by walking the direct children in order, as the two are siblings with
  // nothing else to link them. An `i` with class "lumber_small" followed by a value of "500" gives
  // { icon: 'lumber', value: '500' }.
  const loadOf = (delivery: Element | null) => {
    const load: RouteEvidence['resources'] = [];
    let icon: string | undefined;
    for (const child of delivery?.children ?? []) {
      if (child.matches('i')) {
        // An icon that matches no resource leaves the pending one in place instead of clearing it.
        icon = Object.keys(landmarks.amounts).find((name) => child.classList.contains(`${name}_small`)) ?? icon;
      } else if (icon && child.matches('span.value')) {
        load.push({ icon, value: textOf(child) });
        // Cleared after use, so a second value without an icon of its own isn't booked on the same
        // resource.
        icon = undefined;
      }
    }
    return load;
  };
  const routeOf = (route: Element): RouteEvidence => {
    const delivery = one(route, '.delivery');
    const village = one(route, '.routeHeader .otherVillage a[href*="karte.php"]');
    return {
      deliveryClass: attribute(delivery, 'class'),
      villageHref: attribute(village, 'href'),
      villageName: textOf(village),
      runs: text(route, '.runs .value'),
      timer: text(route, '.arriveInAt .timerReact'),
      time: text(route, '.arriveInAt .time'),
      resources: loadOf(delivery),
    };
  };
  // A group without routes still returns its title, count and `noDelivery` flag, so an empty list
  // can be told from one that wasn't found.
  const groupOf = (group: Element): GroupEvidence => {
    const footer = one(group, '.listFooter');
    return {
      title: text(group, '.groupHeader .title'),
      totalCount: text(group, '.groupHeader .totalCount'),
      noDelivery: one(group, '.noDelivery') !== null,
      footerValues: footer && all(footer, '.value').map(textOf),
      routes: all(group, '.route').map(routeOf),
    };
  };

  const nameBox = one(document, landmarks.villageName);
  // The rows are told apart by position alone: of the summary's divs that contain a nominator, the
  // first is the total and the second the merchants. A missing row becomes a pair of nulls in
  // `ratioOf`.
  const [totalRow, merchantsRow] = all(root, '.summary div').filter((row) => one(row, '.nominator'));
  const player = one(root, '.targetWrapper .player a');
  const validation = one(root, '.targetSelectionValidation');
  const sendButton = one(root, landmarks.send);
  // `deliveries` holds one checked flag per choice in page order; the parser turns the position of
  // the checked one into a count. Stock is the denominator next to a resource's input, not a
  // number from the resource bar.
  return {
    context: {
      building: one(document, landmarks.building) !== null,
      sendResources: root !== null,
      buildClass: attribute(one(document, landmarks.anyBuilding), 'class'),
    },
    ownPlayerName: text(document, landmarks.ownPlayerName),
    activeVillage: {
      did: attribute(one(document, landmarks.villageId), 'data-did'),
      x: attribute(nameBox, 'data-x'),
      y: attribute(nameBox, 'data-y'),
    },
    header: {
      available: text(root, landmarks.available),
      capacity: text(root, landmarks.capacity),
    },
    summary: { total: ratioOf(totalRow), merchants: ratioOf(merchantsRow) },
    target: {
      x: typed(landmarks.x),
      y: typed(landmarks.y),
      hasError: one(root, '.targetSelectionResultWrapper')?.classList.contains('hasError') ?? null,
      validationShown: validation?.classList.contains('show') ?? false,
      validationText: textOf(validation),
      playerName: textOf(player),
      playerHref: attribute(player, 'href'),
      duration: text(root, '.targetWrapper .duration .value'),
      arrival: text(root, '.targetWrapper .arrival .value'),
    },
    amounts: byResource(typed),
    stock: byResource((field) => text(input(field)?.closest('.inputRatio'), '.denominator')),
    sendButton: { present: sendButton !== null, className: attribute(sendButton, 'class') },
    deliveries: all(root, 'input[name="deliveries"]').map((choice) => choice.matches(':checked')),
    groups: all(root, '.group').map(groupOf),
  };
}
