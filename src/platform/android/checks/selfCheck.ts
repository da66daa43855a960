/*
 * Reports whether the back end is set up as the app needs it, and describes the page without
 * judging it. Data root, entrypoint, registration and composition give verdicts that can fail the
 * check. Page and background give plain lines, so a blank page before the bot's start is no
 * failure. The composition is loaded first, and only then is the lock taken for the two page
 * readings.
 */
import { join } from 'node:path';
import type { PlatformRuntimeRegistration } from '../../../application/browser/platformBrowserRuntime.ts';
import { type WithPageLock, withPageLock } from '../../../core/pageLock.ts';
import { type AppDataRootDecision, getAppDataRootDecision } from '../../../modules/storage/appDataRoot.ts';
import { REPOSITORY_ROOT_DIR } from '../../../modules/storage/appManifest.ts';
import {
  classifyEntrypoint,
  ENTRYPOINT_KIND,
  type EntrypointKind,
  entryFile,
} from '../../../modules/storage/entrypoint.ts';
import { safeErrorMessage } from '../../../utils/errors.ts';
import { asRecord } from '../../../utils/readers.ts';
import { readGamePageLocation } from '../browser/gamePageEntry.ts';
import { describeBackgroundState } from '../page/backgroundState.ts';
import type { GeckoPage } from '../page/geckoPage.ts';
import { type CheckLine, describeWorlds, verdict } from './checkLines.ts';
import { readDocumentSummary } from './checks.page.ts';

export type SelfCheckDeps = {
  page: GeckoPage;
  /**
   * The outcome of a registration made earlier; the check reads it and registers nothing.
   */
  registration: PlatformRuntimeRegistration;
  /** Loads the composition as a module, which starts nothing. */
  loadComposition(): Promise<unknown>;
  describeRoot?: () => Pick<AppDataRootDecision, 'source' | 'packaged' | 'injectionConflict'>;
  classify?: () => EntrypointKind;
  lock?: WithPageLock;
};

/** Whether the back end stands on the device as it must, and what the page shows. */
export async function runSelfCheck({
  page,
  registration,
  loadComposition,
  describeRoot = getAppDataRootDecision,
  classify = classifyEntrypoint,
  lock = withPageLock,
}: SelfCheckDeps): Promise<CheckLine[]> {
  const { source, packaged, injectionConflict } = describeRoot();
  // Both readings share one hold, so no other task can change the page between them.
  const describe = async () => [...(await describePage(page)), await describeBackground(page)];
  return [
    `${process.release.name} ${process.version} ${process.platform}/${process.arch}`,
    verdict(
      packaged && source === 'injected-user-data' && !injectionConflict,
      `app-data root injected and packaged (source ${source}, packaged ${packaged})`,
    ),
    verdict(classify() === ENTRYPOINT_KIND.APP, 'androidMain is classified as an APP entrypoint'),
    verdict(
      registration.ok,
      `GeckoView page registered as the platform browser runtime (${registration.ok ? 'ok' : registration.code})`,
    ),
    ...(await inspectComposition(loadComposition)),
    ...(await lock(describe, { priority: 'BACKGROUND', label: 'android-self-check' })),
  ];
}

async function inspectComposition(loadComposition: SelfCheckDeps['loadComposition']): Promise<CheckLine[]> {
  try {
    // A missing export comes out as undefined and fails its verdict below, without an exception.
    const { runBot, botApplication } = asRecord(await loadComposition()) ?? {};
    // The first verdict fails if the process was started with `dist/index.js` itself, as the index
    // would then be the entry file and not just a loaded module. The second looks at the types
    // only and calls neither function.
    return [
      verdict(
        entryFile() !== join(REPOSITORY_ROOT_DIR, 'dist', 'index.js'),
        'index loaded as a module; its start-up block did not run',
      ),
      verdict(
        typeof runBot === 'function' && typeof asRecord(botApplication)?.start === 'function',
        'desktop composition exports runBot and botApplication (not started)',
      ),
    ];
  } catch (error) {
    // A module that fails to load gives one failed line in place of the two verdicts, and the rest
    // of the check goes on.
    return [verdict(false, `index composition failed to load: ${safeErrorMessage(error)}`)];
  }
}

async function describePage(page: GeckoPage): Promise<string[]> {
  try {
    // Asked before the evaluation below, which needs the bridge that a blank page lacks.
    if (!(await readGamePageLocation(page)).onGamePage) {
      const why = 'the page bridge only runs on Travian pages, Start opens the game page first';
      return [`page is blank / not a Travian page (${safeUrl(page.url())}); ${why}`];
    }
    const { readyState, elements } = await page.evaluate(readDocumentSummary);
    return [
      `page ${safeUrl(page.url())} readyState ${readyState}, ${elements} elements`,
      describeWorlds(page.stats),
      `viewport ${JSON.stringify(page.viewportSize())}`,
    ];
  } catch (error) {
    // The page may be loading or gone; the error is told as information and doesn't fail the
    // check.
    return [`page not readable yet: ${safeErrorMessage(error)}`];
  }
}

function describeBackground(page: GeckoPage): Promise<string> {
  // Handled apart from the page, so an unreadable background state doesn't cost the page lines.
  return page.backgroundState().then(
    (state) => `background ${describeBackgroundState(state)}`,
    (error) => `background state unavailable: ${safeErrorMessage(error)}`,
  );
}

function safeUrl(url: string): string {
  if (url === '') return 'none';
  if (!URL.canParse(url)) return 'unparsable URL';
  const { protocol, host, pathname } = new URL(url);
  // Query, fragment and any user name or password are left out of the report: `/dorf1.php?x=1` is
  // shown as `/dorf1.php`.
  return `${protocol}//${host}${pathname}`;
}
