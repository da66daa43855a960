/** Makes everything ready that is not, and starts the bot with its control page. */
import { buildWhenStale } from './build.mjs';
import { setUp } from './setup.mjs';

await setUp();
await buildWhenStale();
const { main } = await import('../dist/desktop/main.js');
process.exit(await main(process.argv.slice(2)));
