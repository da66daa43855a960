/** Lets the whole bot play for days in skipped time, and judges it: `npm run simulate -- --seed N --hours H`. */
import { build } from './build.mjs';
import { setUp } from './setup.mjs';

await setUp();
await build();
const { main } = await import('../dist/simulation/main.js');
process.exit(await main(process.argv.slice(2)));
