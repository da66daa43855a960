/*
 * Builds the families of methods over one shared core. Some also lean on each other, which fixes
 * the order: the browsers need the relay, and the relay needs the web state.
 */
import type { Core } from './core.ts';
import { serveBrowsers } from './methods/browsers.ts';
import { serveControl } from './methods/control.ts';
import { serveDocuments } from './methods/documents.ts';
import { serveMembers } from './methods/members.ts';
import { serveRelay } from './methods/relay.ts';
import { serveTwoStep } from './methods/twoStep.ts';
import { serveWebAccess } from './methods/webAccess.ts';
import { serveWorlds } from './methods/worlds.ts';
import { createWeb } from './web.ts';

/** Every family of methods, by the name under which a test reaches what it keeps. */
export function serveFamilies(core: Core) {
  // The members' family is handed this same instance; a second one would keep settings of its own.
  const documents = serveDocuments(core);
  const web = createWeb(core);
  const relay = serveRelay(core, web);

  return {
    documents,
    control: serveControl(core),
    worlds: serveWorlds(core),
    members: serveMembers(core, documents),
    web: { ...web, ...serveWebAccess(core, web) },
    twoStep: serveTwoStep(core, web),
    relay,
    browsers: serveBrowsers(core, web, relay),
  };
}
