// @ts-check
/**
 * Builds everything into `dist/`: the host, our implementation of the Electron API, the mock server, the pages, and the
 * bridge scripts (preload scripts). With `--watch` it keeps running and rebuilds what has changed, except the page for
 * browser tabs. The code is then not minified. With `--package` it builds only what an installed client needs, into
 * `.cache/package/`.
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
const packaging = process.argv.includes('--package');
const dist = join(root, packaging ? '.cache/package' : 'dist');
// Otherwise, the installer would also contain files of earlier builds.
if (packaging) rmSync(dist, { recursive: true, force: true });
/** Folder for the version of the main page that runs in a browser tab. A company's web server offers this version. */
const web = join(dist, 'web');

/**
 * Lists the licences of the packages in a build. Each build has its own file, because it would otherwise overwrite the
 * list of another build.
 * @param {string} name
 */
const licensesOf = (name) => ({ fileName: `licenses/${name}.md` });

/** Settings for all builds. @type {InlineConfig} */
const shared = {
  configFile: false,
  logLevel: 'warn',
  build: {
    outDir: dist,
    emptyOutDir: false,
    reportCompressedSize: false,
    sourcemap: !packaging,
    ...(watching && { minify: false }),
    // Turns off warnings about large files. These warnings are meant for downloads, but the client reads its files from
    // the disk.
    chunkSizeWarningLimit: Number.POSITIVE_INFINITY,
  },
};

/**
 * Builds programs for Node.js. Most packages are bundled, because reading hundreds of small files would delay each
 * start by 0.1 s. Two kinds are not bundled: packages that load optional modules at run time, and `electron`. Each
 * start chooses whether `electron` means our implementation in `desktop/` or Electron itself.
 * @param {Record<string, string>} entries
 * @returns {InlineConfig}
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
          // Puts `prepareHost` into its own file. If it were in the main file, the start would never finish: the main
          // file waits for other files, which would have to wait for the main file.
          codeSplitting: {
            groups: [
              { name: 'prepareHost', test: /\/main\/startup\/prepareHost/ },
              // Puts `moveIntoPlace` into its own file, because the host and `desktop/` both use it. If it were in a
              // file of the host, the start would never finish: the host waits for `desktop/`, which would have to wait
              // for the host.
              { name: 'moveIntoPlace', test: /\/common\/host\/moveIntoPlace/, priority: 1 },
            ],
          },
        },
      },
    },
  };
}

/**
 * A sandboxed bridge script can only import `electron`, so each one is a single file.
 * @param {string} name
 * @param {string} source
 */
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
 * The code that a page needs at the start. It is split into a few files of similar size, because they are read and
 * compiled in parallel. Style sheets of packages are not split off, so that all styles keep their order.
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

/** One file for all icons. Otherwise, views that load later would read hundreds of tiny files. */
const icons = { name: 'icons', test: /\/lucide-react\/.*\/icons\// };

/**
 * Uses the Node.js version of the package that decodes names such as `&amp;`. The browser version needs `document`,
 * which is missing in web workers, and these parse Markdown too.
 */
const withoutDocument = {
  name: 'without-document',
  enforce: /** @type {const} */ ('pre'),
  /** @param {string} id */
  resolveId: (id) => (id === 'decode-named-character-reference' ? fileURLToPath(import.meta.resolve(id)) : null),
};

/**
 * Builds each page separately, so that it doesn't load code that only another page needs.
 * @param {string} file
 * @returns {InlineConfig}
 */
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
      // The polyfill for preloading uses `fetch`, which the content security policy doesn't allow for `file:` pages.
      modulePreload: {
        polyfill: false,
        // Turns off preloading for code that is loaded later. Preloading saves time only over a network, but these
        // files are on the disk.
        resolveDependencies: (_file, scripts, { hostType }) => (hostType === 'js' ? [] : scripts),
      },
      rolldownOptions: {
        input: file,
        output: { codeSplitting: { groups: [...startFiles, icons] } },
        // Hides warnings about "use client", with which packages mark code for the browser. The mark only matters for
        // pages that a server renders.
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

/**
 * In a browser tab, the page itself must contain the security policy, the title and the icon. On the desktop, the host
 * and the window provide them.
 */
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
  // Turns on preloading, which saves time in a browser tab, because these files come over a network.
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

/** Builds the pages of the smaller windows, such as the recording bar. Each page gets its own folder. */
function sidePages() {
  const files = [...sideWindows.map((folder) => `${folder}/index.html`), 'renderer/_zozuriPanel/zozuriToast.html'];
  return files.map((file) => {
    const config = page(join(root, file));
    return { ...config, build: { ...config.build, outDir: join(dist, basename(dirname(file))) } };
  });
}

/** Builds a script that a page loads as a separate file. @param {string} name @param {string} source */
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

// The page's first script is a separate file, because it must work even if the app's code can't be loaded.
const bootScript = plainScript('boot', 'renderer/app/bootScript.ts');
const plainScripts = [
  bootScript,
  // This script runs on the page's audio thread, which can only load separate files.
  plainScript('renderer/zozuriCaptureWorklet', 'packages/zozuri-lib/renderer/zozuriCaptureWorklet.ts'),
];

/**
 * Files that several bridge scripts import. They aren't bridge scripts themselves, so they are not built separately.
 */
const bridgeParts = ['listen.ts', 'appTheme.ts'];

function bridgeBuilds() {
  const folder = join(root, 'bridge/screencapture');
  const files = readdirSync(folder).filter((file) => !file.endsWith('.test.ts') && !bridgeParts.includes(file));
  return [
    bridge('bridge/mainWindowBridge', join(root, 'bridge/mainWindowBridge.ts')),
    ...files.map((file) => bridge(`bridge/screencapture/${basename(file, '.ts')}`, join(folder, file))),
  ];
}

/** Files and folders that the build only copies. With `--watch`, it copies them again when they change. */
const copied = [
  [join(root, 'splash'), join(dist, 'splash')],
  // During development, the host looks for its helper programs in `native-agent/dist`.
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
  // Data that PDF files may need: characters for East Asian texts, fonts, and decoders for scanned pages.
  for (const place of packaging ? [dist] : [dist, web]) {
    cpSync(join(root, 'node_modules/pdfjs-dist', folder), join(place, 'pdf', folder), { recursive: true });
  }
}
const appPage = page(join(root, 'renderer/app.html'));
// With `--watch`, building the page for browser tabs too would double the waiting time after each change.
const webPage = watching || packaging ? [] : [bootScript, appPage].map(forWeb);
const all = [
  nodePrograms(packaging ? { main: programs.main } : programs),
  ...bridgeBuilds(),
  ...plainScripts,
  ...(packaging ? [appPage] : pages('renderer')),
  ...sidePages(),
  ...webPage,
];

/** @param {InlineConfig} config */
function run({ build: options, ...config }) {
  // Turns off warnings about slow plugins. All builds run at the same time, which makes every plugin slow.
  const rolldownOptions = { ...options?.rolldownOptions, checks: { pluginTimings: false } };
  return build({ ...config, build: { ...options, rolldownOptions, watch: watching ? {} : null } });
}

const DAY_MS = 86_400_000;

/** Deletes files of earlier builds. Those of the last day are kept, because a running client may still need them. */
function removeOldFiles() {
  for (const name of readdirSync(dist, { recursive: true, encoding: 'utf8' })) {
    const file = join(dist, name);
    // Another build that runs at the same time may already have deleted the file.
    const found = statSync(file, { throwIfNoEntry: false });
    if (found?.isFile() && found.mtimeMs < Date.now() - DAY_MS) rmSync(file, { force: true });
  }
}

/**
 * Prints a message when everything that a change affects is built.
 * @param {import('rolldown').RolldownWatcher[]} watchers
 */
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
