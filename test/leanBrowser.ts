import { findHeadlessShell } from '../world/findHeadlessShell.mjs';

/** What the automation library switches off. A browser heeds only the last list it is given, so ours repeats it. */
const AUTOMATED = [
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsUpgrades',
  'HttpsFirstBalancedModeAutoEnable',
  'LensOverlay',
  'MediaRouter',
  'PaintHolding',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'TcpPortRandomizationWin',
  'OptimizationHints',
  'NetworkTimeServiceQuerying',
  'AimEnabled',
  'PreconnectToSearch',
  'msForceBrowserSignIn',
  'msEdgeUpdateLaunchServicesPreferredVersion',
];

/** Pages that the browser loads behind every tab: the lists under its address bar, and one kept for the next site. */
const UNSEEN_PAGES = ['WebUIOmniboxPopup', 'WebUIOmniboxAimPopup', 'SpareRendererForSitePerProcess'];

/** Draws every document on a surface of its own, which costs a fifth of a page load. */
const FRESH_SURFACES = 'RenderDocument';

/** Spares each tab a second of work and a fifth of the browser's memory. */
export const LEAN_BROWSER = `--disable-features=${[...AUTOMATED, ...UNSEEN_PAGES, FRESH_SURFACES].join(',')}`;

export const WINDOW_BROWSER = process.env.TALOVEN_BROWSER ?? '/usr/bin/chromium';

/** For tests that need no window; those of the program's own start take the owner's browser. */
export const TEST_BROWSER = findHeadlessShell() ?? WINDOW_BROWSER;
