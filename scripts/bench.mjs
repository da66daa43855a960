/** Measures what must stay fast, each against its limit: `npm run bench`, or with names for some of it. */
import { readdirSync } from 'node:fs';
import { build } from './build.mjs';
import { takeBuild } from './buildFolders.mjs';
import { setUp } from './setup.mjs';

await setUp();
await build();
const wanted = process.argv.slice(2);
const folder = new URL('bench/', takeBuild());
let isSlow = false;
for (const file of readdirSync(folder)) {
  if (!file.endsWith('.js') || (wanted.length > 0 && !wanted.includes(file.slice(0, -3)))) continue;
  const { bench } = await import(new URL(file, folder).href);
  if (!bench) continue;
  for await (const { name, value, unit, limit } of await bench()) {
    const isOver = limit !== undefined && value > limit;
    isSlow ||= isOver;
    const allowed = limit === undefined ? '' : `  (limit ${limit} ${unit}${isOver ? ', EXCEEDED' : ''})`;
    console.log(`${name.padEnd(90)} ${value.toFixed(value < 10 ? 2 : 0).padStart(8)} ${unit}${allowed}`);
  }
}
process.exit(isSlow ? 1 : 0);
