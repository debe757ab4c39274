// @ts-check
/**
 * Checks that folders only import what they may, and prints what is wrong. `npm test` runs this script too.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));

/**
 * Stores of chats and conversations. Some folders may import these stores, but not the rest of `renderer/chats` or
 * `renderer/conversation`.
 */
const records = 'renderer/chats/store renderer/chats/lifecycle/chatUpdates renderer/conversation/store';
const sidePages =
  'clips-editor capture-dialog recording-bar renderer/camera-bubble renderer/capture-bar renderer/quick-note renderer/upload-toast';

/**
 * Each row has folders or files, what they may import besides themselves, and exceptions from that. If a file belongs to
 * several rows, the longest matching path counts. Tests are not checked, because they may also import the mock server
 * and the whole page.
 * @type {Array<[folder: string, may: string, mayNot?: string]>}
 */
const directions = [
  ['common', ''],
  ['desktop', 'common'],
  ['main', 'common packages lang'],
  ['bridge', 'common'],
  ['packages', 'common'],
  [sidePages, 'common lang renderer/foundation'],
  ['renderer/foundation', 'common lang'],
  ['renderer/foundation/store/rootReducer', 'renderer'],
  ['renderer/server', 'common lang renderer/foundation'],
  ['renderer/realtime', `common lang renderer ${records}`, 'renderer/app renderer/chats renderer/conversation'],
  ['renderer', 'common lang renderer', 'renderer/app'],
  ['renderer/aiNotepad/meetingAssistant renderer/aiNotepad/dictation', 'common lang packages renderer', 'renderer/app'],
  ['renderer/recorder/upload', 'common lang renderer clips-editor/image/shareableSidecar', 'renderer/app'],
  ['renderer/chats', 'common lang renderer', 'renderer/app'],
  [
    'renderer/conversation renderer/threads renderer/composer renderer/media renderer/people renderer/channels',
    `common lang renderer ${records} renderer/chats/wording`,
    'renderer/app renderer/chats',
  ],
  ['renderer/app', 'common lang renderer'],
  ['tenant', 'common'],
];
const rules = directions.flatMap(([folders, may, mayNot = '']) =>
  folders.split(' ').map((folder) => ({ folder, may: [folder, ...may.split(' ')], mayNot: mayNot.split(' ') })),
);

/** @param {string} file @param {string} place */
const liesIn = (file, place) =>
  place !== '' && (file === place || file.startsWith(`${place}/`) || file.startsWith(`${place}.`));
/**
 * Returns the length of the longest of these paths that contains the file, or 0. The rule with the longest path applies
 * to the file.
 * @param {string} file
 * @param {string[]} places
 */
const precisionOf = (file, places) =>
  Math.max(0, ...places.filter((place) => liesIn(file, place)).map((place) => place.length));

/** @param {string} folder @returns {string[]} */
function sourcesBelow(folder) {
  return readdirSync(join(root, folder), { withFileTypes: true }).flatMap((entry) => {
    const path = `${folder}/${entry.name}`;
    if (entry.isDirectory()) return sourcesBelow(path);
    return /\.tsx?$/.test(entry.name) ? [path] : [];
  });
}

const folders = [...new Set(rules.map(({ folder }) => folder.split('/')[0] ?? ''))].filter((name) =>
  existsSync(join(root, name)),
);
const isTest = (/** @type {string} */ file) => /\.test\.tsx?$|\/test[A-Z]\w*\.tsx?$|\/testing\//.test(file);
const files = folders.flatMap(sourcesBelow).filter((file) => !isTest(file));

/** @param {string} file */
function importsOf(file) {
  const text = readFileSync(join(root, file), 'utf8');
  const found = text.matchAll(/^(?:import|export)\s+(?:[^'";]*?\sfrom\s+)?'(\.[^']+)'/gm);
  return [...found].map(([, path]) => relative(root, join(root, dirname(file), path ?? '')));
}

/** @type {string[]} */
const faults = [];
for (const file of files) {
  const rule = rules.toSorted((a, b) => precisionOf(file, [b.folder]) - precisionOf(file, [a.folder]))[0];
  for (const target of importsOf(file))
    if (rule && precisionOf(target, rule.may) <= precisionOf(target, rule.mayNot))
      faults.push(`${file} must not import ${target}`);
}

for (const fault of faults) console.log(fault);
process.exitCode = faults.length ? 1 : 0;
