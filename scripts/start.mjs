/** Makes everything ready that is not, and starts the bot with its control page. */
import { buildWhenStale } from './build.mjs';
import { takeBuild } from './buildFolders.mjs';
import { installChromium } from './chromium.mjs';
import { installPackages, say } from './setup.mjs';

installPackages();
await buildWhenStale();
const { main } = await import(new URL('desktop/main.js', takeBuild()).href);
process.exit(await main(process.argv.slice(2), { installBrowser: () => installChromium(say) }));
