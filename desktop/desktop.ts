/*
 * Carries the host's questions to the window that can show them. The desktop can be made before
 * there is a window: askIn sets the shared dialogs later, and the methods read that variable when
 * they run. The words follow the language in the settings, fetched anew for each question.
 */
import { join } from 'node:path';
import type { HostServices } from '../src/composition/host.ts';
import type { CommandObject } from '../src/control/commandObjectTypes.ts';
import { resolveStorageCategoryDir, STORAGE_CATEGORY } from '../src/modules/storage/categories.ts';
import { letGo } from '../src/utils/letGo.ts';
import { wordConfirmation, wordSignInReview, wordUndecidedSignIn } from './confirmations.ts';
import type { Dialogs } from './dialogs.ts';
import { createSecureStorage } from './secureStorage.ts';
import { openInSystemBrowser } from './systemBrowser.ts';

const DECISIONS = { confirmed: 'approve', denied: 'deny' } as const;

/** Answers the desktop, and the way to name the window in which its owner is asked. */
export function createDesktop({ getAppSettings }: Pick<CommandObject, 'getAppSettings'>): {
  desktop: HostServices;
  askIn(dialogs: Dialogs): void;
} {
  let dialogs: Dialogs | null = null;

  return {
    askIn(ofWindow) {
      dialogs = ofWindow;
    },
    desktop: {
      safeStorage: createSecureStorage(() =>
        join(resolveStorageCategoryDir(STORAGE_CATEGORY.STATE), 'secure-storage.key'),
      ),
      async confirm(request) {
        const { settings } = await getAppSettings();
        const question = wordConfirmation(request, settings.language);
        // A request without wording is refused before the dialogs are touched; without a window,
        // the undefined of the optional call becomes false.
        return question !== null && ((await dialogs?.confirm(question)) ?? false);
      },
      async reviewSignIn(request) {
        const { settings } = await getAppSettings();
        const choice = await dialogs?.decide(wordSignInReview(request, settings.language));
        // A dismissed review stays null, apart from a denial, which becomes 'deny'.
        return choice ? DECISIONS[choice] : null;
      },
      tellSignInUndecided() {
        // Nobody waits for this: letGo takes the promise, and the owner's choice is not used.
        letGo(getAppSettings().then(({ settings }) => dialogs?.decide(wordUndecidedSignIn(settings.language))));
      },
      saveText: async (file) => dialogs?.saveText(file) ?? null,
      chooseFile: async () => dialogs?.chooseFile() ?? null,
      openInBrowser: openInSystemBrowser,
    },
  };
}
