/** Builds the control page: one document, one script, one stylesheet. */
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';

/**
 * The folder of this script, with which all sources are found whatever directory the build is
 * started from.
 */
const UI = fileURLToPath(new URL('.', import.meta.url));
/**
 * Must be a key of VIEWS, since the navigation button and the section with this name are the ones
 * that start as active.
 */
const FIRST_VIEW = 'dashboard';
/**
 * Matches an opening tag only if its own closing tag follows at once, so an element that already
 * has content is left alone. The closing tag is only looked at, not taken, and stays in place
 * behind the inserted text.
 */
const TEXT_SLOT = /(<(\w+)\b[^>]*\bdata-i18n="([\w.-]+)"[^>]*>)(?=<\/\2>)/g;
/**
 * The marker attribute stays beside the real one that gets added, so the page can still find the
 * element when it changes the language.
 */
const ATTRIBUTE_SLOTS = [
  { slot: /\bdata-i18n-placeholder="([\w.-]+)"/g, name: 'placeholder' },
  { slot: /\bdata-i18n-label="([\w.-]+)"/g, name: 'aria-label' },
];

/**
 * VIEWS decides the order of the navigation, the sections and the style sheets. The folder is made
 * before anything is written, as writeFileSync doesn't create one.
 */
export async function buildControlPage(outDir) {
  const { VIEWS, DICTIONARIES } = await load(
    `export { VIEWS } from './shell/views.ts'; export { DICTIONARIES } from './i18n/dictionaries.ts';`,
  );
  mkdirSync(outDir, { recursive: true });
  await build({
    entryPoints: [join(UI, 'main.ts')],
    outfile: join(outDir, 'page.js'),
    bundle: true,
    format: 'iife',
    target: 'es2023',
    charset: 'utf8',
    logLevel: 'warning',
  });
  writeFileSync(join(outDir, 'index.html'), withTexts(document(Object.entries(VIEWS)), DICTIONARIES.en));
  writeFileSync(join(outDir, 'page.css'), stylesheet(Object.keys(VIEWS)));
}

/** The modules of the page that the build needs too. */
async function load(source) {
  // The source is a string without a path of its own, so resolveDir tells where its './' imports
  // start. Everything is bundled because a module imported from a data URL can't resolve relative
  // imports.
  const { outputFiles } = await build({
    stdin: { contents: source, resolveDir: UI, loader: 'ts' },
    bundle: true,
    format: 'esm',
    write: false,
  });
  return import(`data:text/javascript;base64,${Buffer.from(outputFiles[0].contents).toString('base64')}`);
}

function document(views) {
  const parts = {
    sprite: read('shell/sprite.svg'),
    navigation: views.map(([name, { label }]) => navItem(name, label)).join('\n'),
    screens: views.map(([name, texts]) => section(name, texts)).join('\n'),
    overlays: views.map(([name]) => overlays(name)).join(''),
  };
  // Fills the one-word markers, each of which needs an entry of the same name in parts. The
  // replacement is a function, so a "$" in the inserted markup is taken literally. The two-word
  // markers of the screens are already resolved by then.
  return read('shell/markup.html').replace(/<!-- (\w+) -->/g, (_, name) => parts[name]);
}

function navItem(name, label) {
  const state = name === FIRST_VIEW ? 'class="nav-item active" aria-current="page"' : 'class="nav-item"';
  // The empty span gets its label later from withTexts. A press also closes the sidebar, through
  // the popover attributes and without any script.
  return `    <button type="button" ${state} data-view="${name}" popovertarget="shellSidebar" popovertargetaction="hide">${icon(name)}<span data-i18n="${label}"></span><span class="tl-nav-unsaved" role="img" data-i18n-label="settings.unsaved" hidden></span></button>`;
}

function section(name, { title, subtitle }) {
  const lead = subtitle ? `<p data-i18n="${subtitle}"></p>` : '';
  // With tabindex -1 the heading can receive focus from a script but isn't a stop for the Tab key.
  return `  <section class="view${name === FIRST_VIEW ? ' active' : ''}" data-view="${name}">
    <header class="tl-view-head"><h1 data-i18n="${title}" tabindex="-1"></h1>${lead}</header>
${screenMarkup(name)}
    <div class="tl-save-edge"></div>
  </section>`;
}

/**
 * "<!-- settingsFoot farmSettings -->" brings in "settingsFoot.html" with those ids: the screen's own, or the one that
 * all settings forms have.
 */
function screenMarkup(name, file = 'markup') {
  // Calls itself on every part it brings in, so parts may contain parts. One that included itself
  // would never come to an end.
  const withParts = (html) =>
    html.replace(/<!-- ([\w/]+) (\w+) -->/g, (_, part, prefix) => {
      const own = `screens/${name}/${part}.html`;
      const path = existsSync(join(UI, own)) ? own : `parts/${part}.html`;
      // PREFIX is replaced before the inner markers are resolved, so a part can hand its prefix on
      // to a part inside it by writing PREFIX as the marker's second word.
      return withParts(read(path).replaceAll('PREFIX', prefix));
    });
  return withParts(read(`screens/${name}/${file}.html`));
}

/** A screen's dialogs stand outside the main area, which can't be reached while one is open. */
function overlays(name) {
  // Screens without dialogs have no such file, and reading it unasked would throw.
  return existsSync(join(UI, `screens/${name}/overlays.html`)) ? `${screenMarkup(name, 'overlays')}\n` : '';
}

function icon(name) {
  return `<svg class="tl-icon" aria-hidden="true"><use href="#i-${name}"/></svg>`;
}

/** Fills in the English texts, which the page shows until the owner's language is known. */
function withTexts(html, en) {
  // A key without a text shows up as the key itself. Marks become numeric references, "&" for
  // instance &#38; and "<" &#60;, so the same result fits between tags and inside a quoted
  // attribute.
  const textOf = (key) => (en[key] ?? key).replace(/[&<>"]/g, (mark) => `&#${mark.charCodeAt(0)};`);
  return ATTRIBUTE_SLOTS.reduce(
    (filled, { slot, name }) => filled.replace(slot, (whole, key) => `${whole} ${name}="${textOf(key)}"`),
    html.replace(TEXT_SLOT, (_, tag, _name, key) => tag + textOf(key)),
  );
}

function stylesheet(names) {
  // Windows separates folders with backslashes, while the comparison with a view's name below
  // expects a slash.
  const all = readdirSync(join(UI, 'screens'), { recursive: true }).map((path) => path.replaceAll('\\', '/'));
  const sheets = all.filter((path) => path.endsWith('.css')).sort();
  // Sheets come in the order of the views and by path within one. The slash after the name keeps a
  // view "farm" from also taking the files of a folder "farmRun". Sheets outside a view's folder
  // are left out.
  const own = names.flatMap((name) =>
    sheets.filter((path) => path.startsWith(`${name}/`)).map((path) => `screens/${path}`),
  );
  // Shared styles come first, so that a screen's rule wins over a shared one of equal weight. As
  // map also passes an index, read must not get a second parameter without changing this call.
  return ['styles/tokens.css', 'styles/components.css', ...own].map(read).join('\n');
}

function read(path) {
  return readFileSync(join(UI, path), 'utf8').trimEnd();
}
