// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import type { PageLink } from '../pages/startPageLink';
import type { Choice, FolderEntry } from './FileBrowser';
import { fileDialogBody } from './fileDialogStyle';
import { fileDialogTexts, translateMarkup } from './fileDialogTexts';
import { type FileDialogView, startFileDialog } from './startFileDialog';

/**
 * Month 11 is December. Noon UTC keeps the local date on the 24th in nearly all time zones, which
 * the date test relies on.
 */
const entry = (name: string, isFolder = false): FolderEntry => ({
  name,
  isFolder,
  isHidden: name.startsWith('.'),
  size: 1500,
  changedAt: Date.UTC(2026, 11, 24, 12),
});
const folders: Record<string, FolderEntry[]> = {
  '/home': [entry('Films', true), entry('.secret'), entry('a.PNG'), entry('b.png'), entry('c.txt')],
  '/home/Films': [entry('x.mp4')],
};
/**
 * `open` copies this and applies a test's changes on top. The first filter hides `c.txt`, and the
 * second lets it through.
 */
const view: FileDialogView = {
  isSave: false,
  isMultiple: true,
  wantsFolders: false,
  showsHidden: false,
  buttonLabel: '',
  folder: '/home',
  name: '',
  filters: [
    { name: 'Pictures', extensions: ['png'] },
    { name: 'All', extensions: [''] },
  ],
  places: [{ name: 'Films', path: '/home/Films' }],
  words: {},
  locale: 'en-US',
};

/**
 * The fake link's answer to `choose`. It isn't reset between tests, so a test that follows the one
 * for replacing files must set its own if it depends on the answer.
 */
let choice: Choice = { kind: 'done', paths: [] };
const asked = vi.fn();
const finished = () => asked.mock.calls.filter(([name]) => name === 'finish').map(([, paths]) => paths);

/**
 * Starts the page on a fake link and draws it as the main program would. `offered` collects the
 * functions that the page makes available, and `asked` records the requests it sends. The folder
 * is listed once this resolves, so tests can look at the rows at once.
 */
async function open(changes: Partial<FileDialogView> = {}): Promise<void> {
  const offered: Record<string, (...values: never[]) => unknown> = {};
  startFileDialog({
    offer: (functions) => Object.assign(offered, functions),
    ask: async (name: string, ...values: unknown[]) => {
      asked(name, ...values);
      if (name === 'choose') return choice;
      const path = String(values[0]);
      // A path that isn't in `folders` is read as an empty folder. Requests other than `read` and
      // `choose`, such as `finish`, get false.
      return name === 'read' && { path, parent: '/', entries: folders[path] ?? [], problem: '' };
    },
  } as PageLink);
  await offered.draw?.({ ...view, ...changes } as never, { width: 900, height: 700 } as never);
}

const find = <Kind extends HTMLElement = HTMLElement>(selector: string) => document.querySelector(selector) as Kind;
const names = () => [...document.querySelectorAll('.row .name')].map(({ textContent }) => textContent);
/** Waits until pending requests have received their responses. */
const turn = () => new Promise((resolve) => setTimeout(resolve));
const press = async (selector: string, key: string, more = {}) => {
  find(selector).dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more }));
  await turn();
};

// The markup must be in place before `open` starts the page on it. Replacing it also drops the
// elements of the previous test, along with their listeners.
beforeEach(() => {
  asked.mockClear();
  document.body.innerHTML = fileDialogBody;
  // jsdom lacks these functions.
  Element.prototype.scrollIntoView = () => {};
  HTMLDialogElement.prototype.showModal = function () {
    this.open = true;
  };
  // Stores the answer before it sends the event, so that a listener can read `returnValue`. Here
  // the event comes at once, while browsers send it a little later.
  HTMLDialogElement.prototype.close = function (answer = '') {
    this.open = false;
    this.returnValue = answer;
    this.dispatchEvent(new Event('close'));
  };
});

it('lists only files of the selected type, and hidden files only when the user asks for them', async () => {
  await open();
  // The filter ignores case, so "a.PNG" matches "png", and it doesn't apply to folders.
  expect(names()).toEqual(['Films', 'a.PNG', 'b.png']);
  find<HTMLSelectElement>('#filter').selectedIndex = 1;
  find('#filter').dispatchEvent(new Event('change'));
  find('#hidden input').click();
  expect(names()).toEqual(['Films', '.secret', 'a.PNG', 'b.png', 'c.txt']);
});

it('selects one or more files by keyboard, and opens folders', async () => {
  await open();
  // Typing a letter selects a file whose name starts with it. Shift and the up arrow then extend
  // the selection to "a.PNG", and the names are sent in the order of the list, not in the order of
  // selection.
  await press('#files', 'b');
  expect(find<HTMLInputElement>('#name').value).toBe('b.png');
  await press('#files', 'ArrowUp', { shiftKey: true });
  await press('#files', 'Enter');
  expect(asked).toHaveBeenLastCalledWith('finish', []);
  expect(asked).toHaveBeenCalledWith('choose', '/home', ['a.PNG', 'b.png'], 0);
  await press('#files', 'Home');
  await press('#files', 'Enter');
  expect(asked).toHaveBeenLastCalledWith('read', '/home/Films');
});

it('keeps the file name when the user changes the folder, and asks before it replaces a file', async () => {
  await open({ isSave: true, isMultiple: false, name: 'film.mp4' });
  find('#places button').click();
  // The path is shown as one button per folder, so the texts "/", "home" and "Films" run together.
  await vi.waitFor(() => expect(find('#path').textContent).toBe('/homeFilms'));
  const field = find<HTMLInputElement>('#name');
  expect(field.value).toBe('film.mp4');
  choice = { kind: 'replace', path: '/home/Films/film.mp4', name: 'film.mp4' };
  await press('#name', 'Enter');
  await vi.waitFor(() => expect(find<HTMLDialogElement>('#ask').open).toBe(true));
  expect(find('#ask p').textContent).toBe('“film.mp4” already exists. Do you want to replace it?');
  find('#ask button[value=no]').click();
  await turn();
  // After "no", nothing is finished and the dialog stays usable: the same name can be sent again
  // and brings the question back.
  expect(finished()).toEqual([]);
  await press('#name', 'Enter');
  await vi.waitFor(() => expect(find<HTMLDialogElement>('#ask').open).toBe(true));
  find('#ask button[value=yes]').click();
  await vi.waitFor(() => expect(finished()).toEqual([['/home/Films/film.mp4']]));
});

it('lets the user type the name of a new folder', async () => {
  await open();
  find('#new').click();
  const letter = new KeyboardEvent('keydown', { key: 'a', bubbles: true, cancelable: true });
  find('#ask input').dispatchEvent(letter);
  // Letters select files in the list, but in this field they must be typed, so the page may not
  // cancel the key press.
  expect(letter.defaultPrevented).toBe(false);
  find<HTMLInputElement>('#ask input').value = 'Work';
  await press('#ask input', 'Enter');
  expect(asked).toHaveBeenCalledWith('createFolder', '/home', 'Work');
});

it('shows texts and dates in the language of the system', async () => {
  const words = fileDialogTexts('de-AT');
  document.body.innerHTML = translateMarkup(fileDialogBody, words);
  await open({ words, locale: 'de-AT' });
  expect(find('.row .fact:last-child').textContent).toBe('24.12.2026');
  expect([find('#accept').textContent, find('#cancel').textContent, find('#up').title]).toEqual([
    'Öffnen',
    'Abbrechen',
    'Übergeordneter Ordner',
  ]);
  // The problem arrives in English with the name already in it. The page has to find the matching
  // text with `{name}` and put "a" into the translation.
  choice = { kind: 'problem', text: '“a” does not exist.' };
  find('#accept').click();
  await turn();
  expect(find('#problem').textContent).toBe('„a“ gibt es nicht.');
  expect([fileDialogTexts('zh-HK').Open, fileDialogTexts('en-GB')]).toEqual(['開啟', {}]);
});
