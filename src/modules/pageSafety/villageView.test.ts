import { expect, test } from 'vitest';
import { isPlainVillageView } from './villageView.ts';

test.each([
  [true, 'https://ts1.example.com/dorf1.php'],
  [true, 'https://ts1.example.com/dorf2.php#top'],
  [false, 'https://ts1.example.com/dorf1.php?newdid=20002'],
  [false, 'https://ts1.example.com/build.php?id=26&gid=15'],
  [false, 'https://ts1.example.com/forum/dorf1.php'],
  [false, 'https://ts1.example.com/'],
  [false, 'chrome-error://chromewebdata/'],
  [false, ''],
])('is %s for %s', (expected, url) => {
  expect(isPlainVillageView(url)).toBe(expected);
});
