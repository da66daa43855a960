/*
 * Draws the villages screen, one panel at a time out of five. The selected tab, the detail flag
 * and the last hub snapshot live in the closure of `startVillages`, and each change to them is
 * followed by `draw`. There the status snapshot, the loaded account overview and the hub are
 * gathered into one sources object, which decides the panel and feeds the models. Entering the
 * screen starts the hub poll and leaving it stops the poll. Answers may still come in after that,
 * so `draw` first checks that the screen is current.
 */
import type { StatusSnapshot } from '../../../src/control/status/statusSnapshot.ts';
import type { DataHubScreenSnapshot } from '../../../src/modules/dataHub/screenSnapshot.ts';
import { translate } from '../../i18n/translate.ts';
import { waitsForStart } from '../../parts/botState.ts';
import { setAttribute, setHidden, setText } from '../../parts/draw.ts';
import { buttonById, byId } from '../../parts/elements.ts';
import { letGo } from '../../parts/letGo.ts';
import { createPoll } from '../../parts/poll.ts';
import { createTabs } from '../../parts/tabs.ts';
import type { StartScreen } from '../../shell/page.ts';
import { startCapitalCheck } from './capitalCheck.ts';
import { createDetailPanel } from './detailPanel.ts';
import { getVillageDetailModel } from './model/detailModel.ts';
import { getVillagesOverviewModel } from './model/overviewModel.ts';
import { collectPageVillages } from './model/pageVillages.ts';
import type { VillagesSources } from './model/sources.ts';
import { createOverviewPanel } from './overviewPanel.ts';
import { startOverviewRead } from './overviewRead.ts';
import { createResourcesPanel } from './resourcesPanel.ts';

/**
 * The names follow the keys of the button table, so a new tab starts there and `choosePanel` must
 * then know what to show for it.
 */
type Tab = keyof typeof TAB_BUTTONS;

/**
 * The ids also serve `draw`, which labels the not-read panel with the button of the open tab.
 */
const TAB_BUTTONS = {
  overview: 'villageOverviewTabOverview',
  resources: 'villageOverviewTabResources',
  culturepoints: 'villageOverviewTabCulturePoints',
  troops: 'villageOverviewTabTroops',
} as const;

const HUB_POLL_MS = 10_000;

export const startVillages: StartScreen = (page) => {
  const { commands, navigation, status, village } = page;
  // The keys are the names `choosePanel` answers. `overview` and `resources` are spelled like
  // their tabs, which lets it return the tab itself.
  const panels = {
    overview: byId('villagesOverviewPanel'),
    detail: byId('villagesDetailPanel'),
    resources: byId('villagesResourcesPanel'),
    notRead: byId('villagesNotReadPanel'),
    empty: byId('villagesEmptyState'),
  };
  const startHint = byId('villagesStartHint');
  const back = buttonById('villagesDetailBack');
  const drawCapitalCheck = startCapitalCheck(page);
  const overviewRead = startOverviewRead(page);
  const drawOverview = createOverviewPanel({ pick: village.pick, open });
  const drawDetail = createDetailPanel();
  const drawResources = createResourcesPanel(village.pick, draw);
  let tab: Tab = 'overview';
  let isDetail = false;
  let hub: DataHubScreenSnapshot | null = null;
  const hubPoll = createPoll(HUB_POLL_MS, loadHub);

  createTabs<Tab>({
    buttons: TAB_BUTTONS,
    first: tab,
    onSelect(name) {
      // Back on the overview, the list stands there again.
      if (name !== tab) isDetail = false;
      // Set before drawing, because `draw` reads the tab to choose the panel.
      tab = name;
      draw();
    },
  });
  back.addEventListener('click', close);
  letGo(overviewRead.load());

  return {
    render: draw,
    // Draws at once from what is already held, then again when the hub has answered, so the screen
    // doesn't wait for the network.
    enter() {
      draw();
      letGo(overviewRead.load());
      letGo(loadHub());
      hubPoll.keepRunning(true);
    },
    leave: () => hubPoll.keepRunning(false),
  };

  /** Not every host has one. */
  async function loadHub(): Promise<void> {
    // A rejected call ends as null, which also drops the snapshot of an earlier load; the screen
    // is then drawn without hub data.
    hub = await commands.getDataHubSnapshot().catch(() => null);
    draw();
  }

  function draw(): void {
    // A hub answer or another redraw can arrive while a different screen is open; nothing is drawn
    // for it then.
    if (navigation.current() !== 'villages') return;
    drawCapitalCheck();
    overviewRead.draw();
    const current = status.current();
    // Read once per draw, so the choice of the panel and the model drawn into it rest on the same
    // data.
    const sources = readSources(current);
    const shown = choosePanel(sources);
    // Hides each panel but the chosen one before the contents are drawn.
    for (const [name, panel] of Object.entries(panels)) setHidden(panel, name !== shown);

    setHidden(startHint, !current || !waitsForStart(current.bot));
    if (shown === 'overview') drawOverview(getVillagesOverviewModel(sources, Date.now()));
    if (shown === 'detail') drawDetail(getVillageDetailModel(sources, Date.now()));
    if (shown === 'resources') drawResources(sources);
    if (shown === 'notRead') {
      setText(byId('villagesNotReadTitle'), translate(`villageOverview.tab.${tab}`));
      setAttribute(panels.notRead, 'aria-labelledby', TAB_BUTTONS[tab]);
    }
  }

  // Before the first status there is no snapshot: the village list is then empty and the live
  // parts are null, while the overview and the hub can still hold data.
  function readSources(snapshot: StatusSnapshot | null): VillagesSources {
    return {
      villages: snapshot?.villages ?? [],
      liveStatus: snapshot?.liveStatus ?? null,
      overview: page.loaded.accountOverview,
      hub,
      build: snapshot?.build ?? null,
      attackGroups: snapshot?.attackGroups ?? null,
      selectedVillageId: village.id(),
    };
  }

  function choosePanel(sources: VillagesSources): keyof typeof panels {
    // The order counts. These two tabs have no panel of their own and come first, then an open
    // detail, and the empty state is considered last. With no villages collected, the resources
    // tab therefore gives `empty`, but the troops tab still gives `notRead`.
    if (tab === 'culturepoints' || tab === 'troops') return 'notRead';
    if (isDetail) return 'detail';
    return collectPageVillages(sources).length > 0 ? tab : 'empty';
  }

  // The flag is set before the pick, so a draw that the pick sets off already shows the detail.
  // When the pick returns false, the draw is done here.
  function open(villageId: string): void {
    isDetail = true;
    if (!village.pick(villageId)) draw();
    window.scrollTo(0, 0);
    // Keyboard users land on the way back; without `preventScroll` the browser could undo the
    // scroll to the top.
    back.focus({ preventScroll: true });
  }

  // Draws first, since an element in a hidden panel can't take the focus. The focus then goes to
  // the entry marked as current, and stays where it is when there is none.
  function close(): void {
    isDetail = false;
    draw();
    panels.overview.querySelector<HTMLElement>('[aria-current]')?.focus();
  }
};
