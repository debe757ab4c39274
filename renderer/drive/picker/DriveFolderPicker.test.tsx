// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { driveServer } from '../testing/driveServer';
import { openTestDrive } from '../testing/testDrive';
import { aDrive, aDriveItem, aDrivePage } from '../testing/testRecords';
import { DriveFolderPicker, type DriveFolderPickerProps } from './DriveFolderPicker';
import type { FolderChoice, TargetFolder } from './folderChoice';

const aFolder = (id: string, changes = {}) => aDriveItem(id, { kind: 'folder', name: `Folder ${id}`, ...changes });
/**
 * Finds the first button whose whole text or ARIA label equals the label. Folder rows and their
 * open buttons can thus be told apart.
 */
const button = (label: string) =>
  [...document.querySelectorAll('button')].find(({ textContent, ariaLabel }) =>
    [textContent, ariaLabel].includes(label),
  );
/**
 * Focuses the button first, because `click()` in jsdom doesn't move the focus as a real click
 * does. If no button matches, nothing happens, and the expectation that follows has to notice it.
 */
const click = (label: string) =>
  act(async () => {
    button(label)?.focus();
    button(label)?.click();
  });
/**
 * Only the rows carry `data-arrow-row`, so the open buttons beside them aren't counted.
 */
const listed = () => [...document.querySelectorAll('[data-arrow-row]')].map(({ textContent }) => textContent);
/**
 * The event starts at the focused element and must bubble, because the picker also handles keys on
 * the frame around the list.
 */
const press = (key: string) =>
  act(async () => void document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));

/**
 * `choice` and `target` hold what the picker reported last.
 */
let choice: FolderChoice;
let target: TargetFolder | null;
let server: ReturnType<typeof driveServer>;

/**
 * The given props come last, so a test can replace any default, including the callbacks.
 */
async function showPicker(props: Partial<DriveFolderPickerProps> = {}): Promise<void> {
  await pageForTest()(
    <DriveFolderPicker
      drives={[aDrive('1')]}
      initialDriveId="1"
      onChange={(given) => {
        choice = given;
      }}
      onFolder={(given) => {
        target = given;
      }}
      {...props}
    />,
  );
}

beforeEach(() => {
  openTestDrive();
  // Every folder of drive 1 gets this same answer, so opening Folder a shows Folder a and Folder b
  // again. Tests replace a handler when they need other contents.
  server = driveServer({ 'get /drives/1/items': () => aDrivePage([aFolder('a'), aFolder('b'), aDriveItem('f')]) });
});
afterEach(() => vi.restoreAllMocks());

it('chooses the selected folder, or the open folder if none is selected', async () => {
  await showPicker();
  // The file f is in the answer but isn't listed, because the picker only offers folders here.
  expect(listed()).toEqual(['Folder a', 'Folder b']);
  expect([choice, target]).toEqual([{ driveId: '1', parentId: null, item: null, allowed: true }, null]);
  await click('Open folder Folder a');
  expect([choice.parentId, target]).toEqual(['a', { id: 'a', name: 'Folder a', path: '' }]);
  await click('Folder b');
  // Folder b is now selected inside the open Folder a, so its path names Folder a.
  expect([choice.parentId, choice.allowed, target?.path]).toEqual(['b', true, 'Folder a']);
  await click('Drive root');
  expect([choice.parentId, choice.item]).toEqual([null, null]);
});

it.each<[string, Partial<DriveFolderPickerProps>, string[], string[]]>([
  [
    'folders in which they may write, except the one that is being moved',
    { excludedId: 'a' },
    ['Folder b', 'Folder v'],
    ['b'],
  ],
  ['only files, to send one to a chat', { fileMode: true }, ['Folder a', 'Folder b', 'Folder v', 'File f'], ['f']],
  ['no folder in this drive when only another drive is allowed', { sameDriveId: '2' }, [], []],
])('lets the user choose %s', async (_what, props, shown, allowed) => {
  // Folder v can only be read. It stays listed, because the user may open it, but choosing it
  // isn't allowed.
  server.handlers['get /drives/1/items'] = () =>
    aDrivePage([aFolder('a'), aFolder('b'), aFolder('v', { role: 'viewer' }), aDriveItem('f')]);
  await showPicker(props);
  expect(listed()).toEqual(shown);
  const chosen: string[] = [];
  // In the last case no row is shown, so the loop doesn't run and `chosen` stays empty.
  for (const name of shown) {
    await click(name);
    if (choice.allowed) chosen.push(choice.item?.id ?? '');
  }
  expect(chosen).toEqual(allowed);
});

it('lets the user choose a shared folder, but not the list of shared items itself', async () => {
  // The folder belongs to drive 9, so its contents must be requested there and not from the list
  // of shared items.
  server.handlers['get /shared'] = () => aDrivePage([aFolder('s', { drive_id: '9' })]);
  server.handlers['get /drives/9/items'] = () => aDrivePage([]);
  await showPicker({ initialDriveId: '__shared__' });
  expect(choice.allowed).toBe(false);
  await click('Open folder Folder s');
  expect(choice).toEqual({ driveId: '9', parentId: 's', item: null, allowed: true });
  expect(document.body.textContent).toContain('This folder is empty');
});

// In the first case the personal drive is second in the list, which proves that it is found by its
// kind and not by its position.
it.each([
  ['the user’s own drive', [aDrive('2'), aDrive('1', { kind: 'personal' })], '1'],
  ['the list of shared items', [], '__shared__'],
])(
  'when the drive of a shared file can’t be opened, the folder picker starts in %s',
  async (_where, drives, expected) => {
    server.handlers['get /drives/9/items'] = () =>
      Promise.reject({ status: 404, error: { message: 'Not available.' } });
    server.handlers['get /shared'] = () => aDrivePage([]);
    await showPicker({ drives, initialDriveId: '9' });
    expect(choice.driveId).toBe(expected);
    // The error belongs to the drive that couldn't be opened, and must disappear once the picker
    // has moved elsewhere.
    expect(document.body.textContent).not.toContain('Not available.');
  },
);

it('a double click opens a folder and confirms a file, as in other file dialogs', async () => {
  const onConfirm = vi.fn();
  await showPicker({ fileMode: true, onConfirm });
  // Sends only the `dblclick` event, without the clicks that come before it in a browser.
  const doubleClick = (label: string) =>
    act(async () => void button(label)?.dispatchEvent(new MouseEvent('dblclick', { bubbles: true })));
  await doubleClick('File f');
  expect(onConfirm).toHaveBeenCalledOnce();
  await doubleClick('Folder a');
  // The count is still 1, because the double click on the folder opened it and confirmed nothing.
  expect([choice.parentId, onConfirm.mock.calls.length]).toEqual(['a', 1]);
});

it('when the next page can’t be loaded, keeps the listed folders and lets the user try again', async () => {
  // The answers in order: a first page, a failure, and a second page that repeats Folder a. The
  // repeated folder must appear only once in the list.
  const pages = [aDrivePage([aFolder('a')], 1, 2), null, aDrivePage([aFolder('a'), aFolder('z')], 2)];
  server.handlers['get /drives/1/items'] = () => {
    const next = pages.shift();
    if (!next) throw { error: { code: 'busy', message: 'Gone fishing' }, status: 503 };
    return next;
  };
  await showPicker();
  await click('Load more');
  // While the listing has an error, even the open folder can't be chosen.
  expect([listed(), choice.allowed]).toEqual([['Folder a'], false]);
  expect(document.body.textContent).toContain('Gone fishing');
  await click('Retry');
  expect([listed(), choice.allowed]).toEqual([['Folder a', 'Folder z'], true]);
});

it('moves to the next folder with the down arrow key, opens it with the right one, and leaves it with the left one', async () => {
  await showPicker();
  await act(async () => button('Folder a')?.focus());
  await press('ArrowDown');
  // Replaced only now, so that the next request, for the contents of Folder b, gets a different
  // list.
  server.handlers['get /drives/1/items'] = () => aDrivePage([aFolder('inner')]);
  await press('ArrowRight');
  // The focus moves only after the folder has loaded, so the test has to wait for it.
  await vi.waitFor(() => expect(document.activeElement?.textContent).toBe('Folder inner'));
  expect(choice.parentId).toBe('b');
  await press('ArrowLeft');
  expect(choice.parentId).toBeNull();
});
