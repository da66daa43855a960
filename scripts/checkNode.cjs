/** Says in one line which Node is needed. It runs before all else, and in words that an old one understands. */
const { engines } = require('../package.json');

const [major, minor] = process.versions.node.split('.').map(Number);
const ranges = engines.node.split(' || ').map((range) => /^(\^|>=)((\d+)\.(\d+))/.exec(range));
const isNamed = ranges.some(([, sign, , ofMajor, ofMinor]) =>
  major === Number(ofMajor) ? minor >= Number(ofMinor) : sign === '>=' && major > Number(ofMajor),
);
if (!isNamed) {
  const wanted = ranges.map(([, , version]) => `${version}+`).join(', ');
  console.log(`taloven: this is Node ${process.versions.node}; install one of ${wanted} from https://nodejs.org`);
  process.exit(1);
}
