/** Lets the whole bot play for days in skipped time, and judges it: `npm run simulate -- --seed N --hours H`. */
import { build } from './build.mjs';
import { takeBuild } from './buildFolders.mjs';
import { setUp } from './setup.mjs';

await setUp();
await build();
const { main } = await import(new URL('simulation/main.js', takeBuild()).href);
process.exit(await main(process.argv.slice(2)));
