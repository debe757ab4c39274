// @ts-check
/**
 * Builds everything into `dist/`: the host, the desktop layer, the stand-in tenant, one file a bridge, and the pages.
 * With `--watch` it goes on, rebuilds what changes, except the page for browser tabs, and leaves names as they are written.
 */
import { cpSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { ensurePackages, root } from './machine.mjs';
import { toolkitStyles } from './toolkitStyles.mjs';

/** @typedef {import('vite').InlineConfig} InlineConfig */

ensurePackages();
console.log('building …');
const { build } = await import('vite');

const watching = process.argv.includes('--watch');
const dist = join(root, 'dist');
/** The main page for a company's web server. */
const web = join(dist, 'web');

/** Lists the licences of the packages that a build contains. Each build needs a file of its own. @param {string} name */
const licensesOf = (name) => ({ fileName: `licenses/${name}.md` });

/** What every part shares. @type {InlineConfig} */
const shared = {
  configFile: false,
  logLevel: 'warn',
  build: {
    outDir: dist,
    emptyOutDir: false,
    reportCompressedSize: false,
    sourcemap: true,
    ...(watching && { minify: false }),
    // Everything lies on the disk. What a page starts with is held small by `npm run bench`, which measures the start.
    chunkSizeWarningLimit: Number.POSITIVE_INFINITY,
  },
};

/**
 * Programs that run in Node. Their packages are built in: hundreds of small files would hold up every start by a tenth of
 * a second. Outside stay those that look for files of their own at run time, and `electron`, which is the desktop layer's
 * or Electron's own, whichever runs the build.
 * @param {Record<string, string>} entries @returns {InlineConfig}
 */
function nodePrograms(entries) {
  return {
    ...shared,
    root,
    plugins: [plainFiles],
    ssr: { noExternal: true, external: ['x11', 'dbus-next'], target: 'node' },
    build: {
      ...shared.build,
      ssr: true,
      target: 'node20',
      license: licensesOf('programs'),
      rolldownOptions: {
        input: entries,
        external: ['electron'],
        output: {
          entryFileNames: '[name].js',
          chunkFileNames: 'chunks/[name]-[hash].js',
          // What the host begins with. In its first file the rest, for which that file waits, would wait for it.
          codeSplitting: {
            groups: [
              { name: 'beginHost', test: /\/main\/startup\/beginHost/ },
              // The desktop layer has this too, and must not wait for the host, which waits for the layer.
              { name: 'moveIntoPlace', test: /\/common\/host\/moveIntoPlace/, priority: 1 },
            ],
          },
        },
      },
    },
  };
}

/** A sandboxed bridge may load nothing but `electron`, so each is one file. @param {string} name @param {string} source */
function bridge(name, source) {
  return {
    ...shared,
    root,
    build: {
      ...shared.build,
      target: 'chrome130',
      minify: false,
      lib: { entry: source, formats: ['cjs'], fileName: () => `${name}.js` },
      rolldownOptions: { external: ['electron'], output: { entryFileNames: `${name}.js`, codeSplitting: false } },
    },
  };
}

/**
 * What a page starts with, in a few files of like size: they are read and compiled side by side. Styles of packages stay
 * with the page's own, among which they have their place.
 */
const startFiles = [
  {
    name: 'react',
    test: /node_modules\/(react|react-dom|react-redux|scheduler|@reduxjs|redux|immer)\/.*js$/,
  },
  { name: 'toolkit', test: /node_modules\/(@mantine|@floating-ui|react-[\w-]+)\/.*js$/ },
  { name: 'packages', test: /node_modules\/.*js$/ },
  { name: 'texts', test: /\/lang\// },
  { name: 'foundation', test: /\/renderer\/foundation\// },
  { name: 'chats', test: /\/renderer\/(chats|conversation)\// },
  { name: 'start' },
].map((group, place, all) => ({ ...group, tags: ['$initial'], priority: all.length - place }));

/** Hundreds of files of a few lines each would hold up what loads later. */
const icons = { name: 'icons', test: /\/lucide-react\/.*\/icons\// };

/** Markdown is read in workers too. This package of it has a document decode names such as `&amp;` unless it runs in Node. */
const withoutDocument = {
  name: 'without-document',
  enforce: /** @type {const} */ ('pre'),
  /** @param {string} id */
  resolveId: (id) => (id === 'decode-named-character-reference' ? fileURLToPath(import.meta.resolve(id)) : null),
};

/** A page is built on its own, so that it loads nothing that only another needs. @param {string} file @returns {InlineConfig} */
function page(file) {
  return {
    ...shared,
    root: dirname(file),
    plugins: [toolkitStyles()],
    worker: { plugins: () => [withoutDocument] },
    base: './',
    build: {
      ...shared.build,
      target: 'chrome130',
      license: licensesOf(basename(file, '.html')),
      // A `file:` page must not preload by fetch: the content-security policy names only its own files.
      modulePreload: {
        polyfill: false,
        // What loads late lies on the disk: announcing its scripts ahead takes longer than finding them.
        resolveDependencies: (_file, scripts, { hostType }) => (hostType === 'js' ? [] : scripts),
      },
      rolldownOptions: {
        input: file,
        output: { codeSplitting: { groups: [...startFiles, icons] } },
        // Packages mark their browser code for servers that render pages; there is none here.
        onLog: (level, entry, next) => entry.code !== 'MODULE_LEVEL_DIRECTIVE' && next(level, entry),
      },
    },
  };
}

/** @param {string} folder */
function pages(folder) {
  const files = readdirSync(join(root, folder)).filter((file) => file.endsWith('.html'));
  return files.map((file) => page(join(root, folder, file)));
}

/** What the host and the window give to the page on the desktop stands here in the page itself. */
const webHead = {
  name: 'web-head',
  /** @param {string} html */
  transformIndexHtml(html) {
    const { 'frame-ancestors': _onlyAsHeader, ...policy } = JSON.parse(
      readFileSync(join(root, 'common/pagePolicy.json'), 'utf8'),
    );
    const content = Object.entries(policy)
      .map((directive) => directive.join(' '))
      .join('; ');
    const icon = `data:image/svg+xml,${encodeURIComponent(readFileSync(join(root, 'resources/icon.svg'), 'utf8'))}`;
    return {
      html: html.replace(/<title>.*<\/title>/, '<title>WebChat</title>'),
      tags: [
        {
          tag: 'meta',
          attrs: { 'http-equiv': 'Content-Security-Policy', content },
          injectTo: /** @type {const} */ ('head-prepend'),
        },
        { tag: 'link', attrs: { id: 'favicon', rel: 'icon', href: icon }, injectTo: /** @type {const} */ ('head') },
      ],
    };
  },
};

/** @param {InlineConfig} config @returns {InlineConfig} */
const forWeb = ({ plugins = [], build: options, ...config }) => ({
  ...config,
  define: { 'import.meta.env.VITE_BROWSER_BUILD': '"true"' },
  plugins: [...plugins, webHead],
  // Over a network scripts that are announced ahead come sooner.
  build: { ...options, outDir: web, sourcemap: false, modulePreload: { polyfill: false } },
});

const sideWindows = [
  'clips-editor',
  'capture-dialog',
  'recording-bar',
  'renderer/camera-bubble',
  'renderer/upload-toast',
  'renderer/quick-note',
  'renderer/capture-bar',
];

/** Side windows have a folder each, in which their page is built apart. */
function sidePages() {
  const files = [...sideWindows.map((folder) => `${folder}/index.html`), 'renderer/_zozuriPanel/zozuriToast.html'];
  return files.map((file) => {
    const config = page(join(root, file));
    return { ...config, build: { ...config.build, outDir: join(dist, basename(dirname(file))) } };
  });
}

/** A script that a page loads as a plain file of its own. @param {string} name @param {string} source */
function plainScript(name, source) {
  return {
    ...shared,
    root,
    build: {
      ...shared.build,
      target: 'chrome130',
      lib: { entry: join(root, source), formats: ['iife'], name: 'script', fileName: () => `${name}.js` },
    },
  };
}

// The page's first script works even when the application's code doesn't load.
const bootScript = plainScript('boot', 'renderer/app/bootScript.ts');
const plainScripts = [
  bootScript,
  // Runs on the page's audio thread.
  plainScript('renderer/zozuriCaptureWorklet', 'packages/zozuri-lib/renderer/zozuriCaptureWorklet.ts'),
];

/** Parts that several bridges have in common, and so no bridges. */
const bridgeParts = ['listen.ts', 'appTheme.ts'];

function bridgeBuilds() {
  const folder = join(root, 'bridge/screencapture');
  const files = readdirSync(folder).filter((file) => !file.endsWith('.test.ts') && !bridgeParts.includes(file));
  return [
    bridge('bridge/mainWindowBridge', join(root, 'bridge/mainWindowBridge.ts')),
    ...files.map((file) => bridge(`bridge/screencapture/${basename(file, '.ts')}`, join(folder, file))),
  ];
}

/** What is copied as it stands, and copied again when it changes. */
const copied = [
  [join(root, 'splash'), join(dist, 'splash')],
  // Where the host of a development run looks for its helper programs.
  [join(root, 'native-agent/linux'), join(root, 'native-agent/dist')],
  [join(root, 'resources/app.env'), join(dist, '.env')],
];
const plainFiles = {
  name: 'plain-files',
  /** @this {import('rolldown').PluginContext} */
  buildStart() {
    for (const [from = '', to = ''] of copied) {
      cpSync(from, to, { recursive: true });
      const names = statSync(from).isDirectory() ? readdirSync(from) : [''];
      for (const name of names) this.addWatchFile(join(from, name));
    }
  },
};

const programs = {
  main: join(root, 'main/index.ts'),
  'desktop/index': join(root, 'desktop/index.ts'),
  'desktop/launch': join(root, 'desktop/launch.ts'),
  'tenant/main': join(root, 'tenant/main.ts'),
};

for (const folder of ['cmaps', 'standard_fonts', 'wasm']) {
  // What documents may need beside their own content: letters of East Asian texts, fonts, readers of scanned pages.
  for (const place of [dist, web]) {
    cpSync(join(root, 'node_modules/pdfjs-dist', folder), join(place, 'pdf', folder), { recursive: true });
  }
}
// Who watches a change in the client would wait for it twice as long.
const webPage = watching ? [] : [bootScript, page(join(root, 'renderer/app.html'))].map(forWeb);
const all = [
  nodePrograms(programs),
  ...bridgeBuilds(),
  ...plainScripts,
  ...pages('renderer'),
  ...sidePages(),
  ...webPage,
];

/** @param {InlineConfig} config */
function run({ build: options, ...config }) {
  // All are built at once, so how long each takes says nothing.
  const rolldownOptions = { ...options?.rolldownOptions, checks: { pluginTimings: false } };
  return build({ ...config, build: { ...options, rolldownOptions, watch: watching ? {} : null } });
}

const DAY_MS = 86_400_000;

/** A client that runs goes on with the files that it was started with. Those of its last day stay beside the new ones. */
function removeOldFiles() {
  for (const name of readdirSync(dist, { recursive: true, encoding: 'utf8' })) {
    const file = join(dist, name);
    // Another build may be at the same.
    const found = statSync(file, { throwIfNoEntry: false });
    if (found?.isFile() && found.mtimeMs < Date.now() - DAY_MS) rmSync(file, { force: true });
  }
}

/** Says when all that a change has touched is built. @param {import('rolldown').RolldownWatcher[]} watchers */
function tellWhenBuilt(watchers) {
  const open = new Set(watchers);
  let hasFailed = false;
  for (const watcher of watchers) {
    watcher.on('event', ({ code }) => {
      if (code === 'START') {
        if (open.size === 0) console.log('building …');
        open.add(watcher);
      }
      if (code === 'ERROR') hasFailed = true;
      if (code !== 'END' || !open.delete(watcher) || open.size > 0) return;
      console.log(`${hasFailed ? 'not built' : 'built'}, ${new Date().toLocaleTimeString()}`);
      hasFailed = false;
    });
  }
}

const builds = await Promise.all(all.map(run));
if (watching) tellWhenBuilt(/** @type {import('rolldown').RolldownWatcher[]} */ (builds));
else removeOldFiles();
