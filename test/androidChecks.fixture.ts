/** The least of a back end that answers the two checks over real pipes. It prints what became of its calls. */
import { registerPlatformBrowserRuntime } from '../src/application/browser/platformBrowserRuntime.ts';
import { configureAppDataRoot } from '../src/modules/storage/appDataRoot.ts';
import { registerHostChecks } from '../src/platform/android/checks/hostChecks.ts';
import { createGeckoPage } from '../src/platform/android/page/geckoPage.ts';
import { createFdTransport } from '../src/platform/android/transport/fdTransport.ts';
import { errorCode } from '../src/utils/errors.ts';
import { setHumanPace } from '../src/utils/pace.ts';
import { assertPageInputAllowed } from '../src/utils/pageInputGate.ts';

/**
 * Takes the text between the first and second equals sign, so `--in=3` gives "3". An absent option
 * gives undefined, which Number turns into NaN for the pipe descriptors.
 */
const option = (name: string) => process.argv.find((one) => one.startsWith(`--${name}=`))?.split('=')[1];
const nothing = () => null;

setHumanPace(50);
configureAppDataRoot({ injectedRoot: option('app-data'), packaged: true });
const transport = createFdTransport({ inFd: Number(option('in')), outFd: Number(option('out')) });
const page = createGeckoPage({ transport, allowedOrigins: () => [], inputGate: assertPageInputAllowed });
const browser = { start: nothing, stop: nothing, getTravianPage: nothing, isStarted: nothing, getContext: nothing };

registerHostChecks({
  transport,
  page,
  runtime: { isActive: () => false },
  registration: registerPlatformBrowserRuntime(browser),
  loadComposition: async () => ({ runBot: nothing, botApplication: { start: nothing } }),
  classify: () => 'app',
});
transport.onCommand('echo', ({ text }) => transport.send({ type: 'echo', text }));
// The three calls start together in one array, so they are all open when the pipe is cut. Each
// catch turns a rejection into its code, or the error's name where there is no code, so
// Promise.all still resolves and the printed ends keep the order of the calls.
transport.onCommand('hang', async () => {
  const calls = [page.waitForNavigation(), page.waitForSelector('#never'), page.evaluate('new Promise(() => {})')];
  const ends = await Promise.all(calls.map((call) => call.catch((error) => errorCode(error) ?? error.name)));
  console.log(`calls ended: ${ends.join(' ')}`);
});
transport.onClose(() => console.log('pipe closed'));
// Sent last, so that a command sent in answer to ready finds its handler already registered.
transport.send({ type: 'ready', nodeVersion: process.version });
