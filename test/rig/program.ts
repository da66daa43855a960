/** All that the rig reaches of the program. It is bundled, and run anew for every life: the rig imports only its type. */
export { wordFrontPage } from '../../desktop/frontPage.ts';
export { keepPlaying } from '../../desktop/keepPlaying.ts';
export { createSecureStorage } from '../../desktop/secureStorage.ts';
export { openControlWindow } from '../../desktop/window.ts';
export { configureLaunch } from '../../src/application/launch.ts';
export { pageLock } from '../../src/core/pageLock.ts';
export { readAppManifest } from '../../src/modules/storage/appManifest.ts';
export { setHumanPace } from '../../src/utils/pace.ts';
export { setTimeSource } from '../../src/utils/timeSource.ts';

/** Late, since it reads then how the program was started. */
export const compose = () => import('../../index.ts');
