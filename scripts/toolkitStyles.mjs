// @ts-check
/**
 * Reduces the style sheet of the UI toolkit to the components that our pages use, because the whole sheet would slow
 * down every start.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { basename, dirname, join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const toolkit = join(root, 'node_modules/@mantine/core');
const components = join(toolkit, 'esm/components');
const utils = join(toolkit, 'esm/utils');
/**
 * Folders that are searched for imports of the toolkit's components. The package for notifications is included, because
 * it uses components that our own pages don't import.
 */
const sources = [
  'renderer',
  'clips-editor',
  'capture-dialog',
  'recording-bar',
  'node_modules/@mantine/notifications/esm',
].map((folder) => join(root, folder));
const common = ['baseline', 'default-css-variables', 'global'];

/** @param {string} folder @returns {string[]} */
const scriptsBelow = (folder) =>
  readdirSync(folder, { withFileTypes: true }).flatMap((entry) => {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) return scriptsBelow(path);
    return /\.(tsx?|mjs)$/.test(entry.name) ? [path] : [];
  });

/** Returns all components that our pages import. @returns {Set<string>} */
function usedComponents() {
  const names = new Set(['MantineProvider']);
  for (const file of sources.flatMap(scriptsBelow)) {
    const imports = readFileSync(file, 'utf8').matchAll(/import\s*\{([^}]*)\}\s*from\s*["']@mantine\/core["']/g);
    for (const [, list = ''] of imports) {
      for (const name of list.split(',')) names.add(name.replace(/\btype\b|\bas\b.*/g, '').trim());
    }
  }
  return names;
}

/**
 * Adds a file and everything that it imports to `seen`, including styles.
 * @param {string} file
 * @param {Set<string>} seen
 */
function follow(file, seen) {
  if (seen.has(file)) return;
  seen.add(file);
  if (file.endsWith('.css.mjs')) return;
  for (const [, path = ''] of readFileSync(file, 'utf8').matchAll(/from\s*["'](\.[^"']+)["']/g)) {
    const target = join(dirname(file), path);
    // Parts that several components share, such as the label of a checkbox, have their own styles, so they are
    // included.
    if ([components, utils].some((folder) => !relative(folder, target).startsWith('..'))) follow(target, seen);
  }
}

/** @returns {string} */
function usedStyles() {
  /** @type {Set<string>} */
  const seen = new Set();
  const used = usedComponents();
  for (const file of scriptsBelow(components)) if (used.has(basename(file, '.mjs'))) follow(file, seen);
  const names = [...seen].flatMap((file) => /([^/\\]+)\.module\.css\.mjs$/.exec(file)?.[1] ?? []);
  const whole = readFileSync(join(toolkit, 'styles.css'), 'utf8');
  return [...common, ...names]
    .map((name) => readFileSync(join(toolkit, 'styles', `${name}.css`), 'utf8').trim())
    .toSorted((one, other) => whole.indexOf(one) - whole.indexOf(other))
    .join('\n');
}

/** Replaces the toolkit's large style sheet. @returns {import('vite').Plugin} */
export const toolkitStyles = () => ({
  name: 'toolkit-styles',
  load: {
    filter: { id: /@mantine\/core\/styles\.layer\.css$/ },
    handler: () => `@layer mantine {\n${usedStyles()}\n}`,
  },
});
