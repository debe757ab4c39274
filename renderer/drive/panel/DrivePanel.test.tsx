// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act } from 'react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { guardInput } from '../../foundation/inputGuard/guardInput';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { clearDriveSearchAsync, openFolderAsync, searchDriveAsync } from '../browsing/driveNavigation';
import { loadDriveLocationAsync } from '../browsing/loadDriveLocationAsync';
import { undoDriveTrashAsync } from '../files/driveFileActions';
import { selectDrivePage } from '../state/driveSelectors';
import { driveActions } from '../state/driveSlice';
import { driveServer } from '../testing/driveServer';
import { openTestDrive, signInForDrive, TEST_ACCOUNT } from '../testing/testDrive';
import { aDrive, aDriveConfig, aDriveItem, aDrivePage } from '../testing/testRecords';
import { DrivePanel } from './DrivePanel';

/**
 * With the folder `f` in front, the list has 3001 items: `f` at index 0 and file `0` at index 1,
 * up to file `2999` at index 3000.
 */
const FILES = 3000;

const drive = () => store.getState().drive;
const find = (selector: string) => document.querySelector<HTMLElement>(selector);
/**
 * Takes the first button in document order whose text, label or tooltip is exactly `label`, and
 * gives `undefined` if there is none.
 */
const button = (label: string) =>
  [...document.querySelectorAll<HTMLElement>('button')].find(({ textContent, ariaLabel, title }) =>
    [textContent, ariaLabel, title].includes(label),
  );
/**
 * Despite its name, the `data-drive-name` attribute holds the item's id. The result covers only
 * rows that are in the document at the moment, not the whole list.
 */
const rowNames = () =>
  [...document.querySelectorAll<HTMLElement>('[data-drive-name]')].map((row) => row.dataset.driveName);
/**
 * Gives `undefined` when the focus is on anything but the name of a row, such as a checkbox, a
 * menu button or the body.
 */
const focused = () => (document.activeElement as HTMLElement | null)?.dataset.driveName;

/**
 * Sends the key to the focused element and lets it bubble, so handlers on the list and on the
 * window both get it. A dispatched event triggers no browser default such as moving the focus with
 * Tab; only the code's own handlers react. The async `act` lets the resulting React updates finish
 * before the test goes on.
 */
const press = (key: string, more: KeyboardEventInit = {}) =>
  act(async () => {
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more });
    (document.activeElement ?? document.body).dispatchEvent(event);
  });
/**
 * A dispatched click doesn't move the focus as a real one does, so the element gets it first. A
 * missing element is skipped silently, and the test then fails only at its next expectation.
 */
const click = (element: HTMLElement | null | undefined, more: MouseEventInit = {}) =>
  act(async () => {
    element?.focus();
    element?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ...more }));
  });
/**
 * Gives `null` for a row that isn't rendered, which is also the case for an existing item far
 * outside the visible area.
 */
const row = (id: string) => find(`[data-drive-name="${id}"]`);

/**
 * The handler for the folder's items reads this variable at each request. Assigning a new array
 * therefore changes nothing on screen until the panel loads the location again.
 */
let listed: ReturnType<typeof aDriveItem>[];
let server: ReturnType<typeof driveServer>;

beforeEach(() => {
  // Returning the text unchanged is enough here, because the ids in these tests consist only of
  // letters and digits.
  vi.stubGlobal('CSS', { escape: (text: string) => text });
  const folder = aDriveItem('f', { kind: 'folder', name: 'Plans' });
  listed = [folder, ...Array.from({ length: FILES }, (_, index) => aDriveItem(String(index)))];
  // One handler answers for the items of drive 1 whichever folder is open, so tests change
  // `listed` to imitate entering another folder. Of the single files, only `2` can be requested or
  // restored.
  server = driveServer({
    'get /my_drive': () => ({ drive: aDrive('1', { kind: 'personal', name: 'My Drive' }) }),
    'get /drives': () => ({ drives: [], pagination: { page: 1, total_pages: 1, total_count: 0 } }),
    'get /drives/1/items': () => aDrivePage(listed),
    'get /search': () => aDrivePage([]),
    'get /drives/1/items/2': () => ({ item: aDriveItem('2') }),
    'delete /drives/1/items/f': () => ({}),
    'post /drives/1/items/2/restore': () => ({ item: aDriveItem('2') }),
  });
});
// Spies and faked timers would otherwise remain active in the next test.
afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/**
 * Waits for the row of `f` as the sign that the first page has arrived. A test that replaces
 * `listed` beforehand must keep an item with this id near the top, or the wait fails.
 */
async function showPanel() {
  openTestDrive();
  const draw = pageForTest();
  await draw(<DrivePanel />);
  await vi.waitFor(() => expect(row('f')).not.toBeNull());
  return draw;
}

it('shows why the drive is unavailable, and loads its settings again after a click on Retry', async () => {
  signInForDrive();
  store.dispatch(driveActions.bootStarted(TEST_ACCOUNT));
  store.dispatch(driveActions.gateFailed({ account: TEST_ACCOUNT, message: 'No answer came.', denied: false }));
  await pageForTest()(<DrivePanel />);
  expect(document.body.textContent).toContain('No answer came.');
  // Replaces the server only now, after the failure is on screen, so that the settings can come
  // only from the click on Retry.
  driveServer({ 'get /config': () => ({ drive: aDriveConfig() }) });
  await click(button('Retry'));
  await vi.waitFor(() => expect(drive().gate).toBe('ready'));
});

it('says that the drive is not available when the company has disabled it', async () => {
  openTestDrive({ ...aDriveConfig(), enabled: false });
  await pageForTest()(<DrivePanel />);
  expect(document.body.textContent).toContain('Drive is not available for this account.');
});

it('renders only the rows near the visible area, but the arrow keys reach all of them', async () => {
  await showPanel();
  // The limit is far below the 3001 items. It proves that the keys below reach rows that weren't
  // in the document when they were pressed.
  expect(rowNames().length).toBeLessThan(60);
  await act(async () => row('f')?.focus());
  await press('End');
  expect(focused()).toBe(String(FILES - 1));
  await press('ArrowUp');
  expect(focused()).toBe(String(FILES - 2));
  await press('Home');
  expect(focused()).toBe('f');
  // The arrow keys move between names. From a checkbox, they move the focus to the first item of the list.
  await act(async () => find('[data-drive-row="2"] input')?.focus());
  await press('ArrowUp');
  expect(focused()).toBe('f');
});

// Follows the start of the range through each step. Space selects 1 and starts a range there, so a
// Shift click on 3 gives 1 to 3. A Ctrl click on 2 removes it but also makes it the new start, so
// Shift with 5 gives 2 to 5 and drops 1. Ctrl+A takes all 3001 items, including those not
// rendered.
it('selects one item with the space bar, a range with a Shift click, and all items with Ctrl+A', async () => {
  await showPanel();
  await act(async () => row('1')?.focus());
  await press(' ');
  expect(drive().selected).toEqual(['1']);
  await click(row('3'), { shiftKey: true });
  expect(drive().selected).toEqual(['1', '2', '3']);
  await click(row('2'), { ctrlKey: true });
  expect(drive().selected).toEqual(['1', '3']);
  expect(document.body.textContent).toContain('2 selected');
  await click(find('[data-drive-row="5"] input'), { shiftKey: true });
  expect(drive().selected).toEqual(['2', '3', '4', '5']);
  await press('a', { ctrlKey: true });
  expect(drive().selected.length).toBe(FILES + 1);
});

it('moves the keyboard focus into an opened folder, and back to the same row when the user returns', async () => {
  await showPanel();
  await act(async () => row('f')?.focus());
  // Keeps the outer list, because `listed` has to hold the folder's content while it is open and
  // the outer list again before the way back.
  const top = listed;
  listed = [aDriveItem('inner')];
  await press('Enter');
  await vi.waitFor(() => expect(focused()).toBe('inner'));
  listed = top;
  await press('ArrowLeft', { altKey: true });
  await vi.waitFor(() => expect(focused()).toBe('f'));
  expect(drive().selected).toEqual(['f']);
  // A colleague has deleted the folder meanwhile.
  listed = top.slice(1);
  // The focused folder was the first item, so after this reload file `0` has taken its position
  // and gets the focus.
  await act(() => store.dispatch(loadDriveLocationAsync()));
  await vi.waitFor(() => expect(focused()).toBe('0'));
});

it('leaves the keyboard focus in the search field when the user ends a search there', async () => {
  await showPanel();
  await act(async () => row('2')?.focus());
  // The search handler returns an empty page, so the row that had the focus disappears. Ending the
  // search brings it back and would be a reason to focus it again, but the search field the user
  // is in takes precedence.
  await act(() => store.dispatch(searchDriveAsync('tent')));
  expect(row('2')).toBeNull();
  find('#drive-search')?.focus();
  await act(() => store.dispatch(clearDriveSearchAsync()));
  expect(row('2')).not.toBeNull();
  expect(document.activeElement).toBe(find('#drive-search'));
});

it('moves the keyboard focus to the next row when the focused one is removed', async () => {
  await showPanel();
  await act(async () => row('2')?.focus());
  // File `2` was at index 3. After its removal, file `3` is at that index and must get the focus.
  listed = listed.filter(({ id }) => id !== '2');
  await act(() => store.dispatch(loadDriveLocationAsync()));
  await vi.waitFor(() => expect(focused()).toBe('3'));
});

it('keeps the keyboard focus in the folder when the user moves its last file to the trash', async () => {
  // Leaves only the folder `f`, so moving it to the trash empties the list and no neighbouring row
  // can take the focus.
  listed = listed.slice(0, 1);
  await showPanel();
  await click(find('[data-drive-menu="f"]'));
  await click(button('Move to Trash'));
  await vi.waitUntil(() => find('[role="dialog"]'));
  // Must come before the second click, which confirms in the dialog: a reload after the deletion
  // then finds the folder empty.
  listed = [];
  await click(button('Move to Trash'));
  await vi.waitFor(() => expect(document.activeElement?.textContent).toMatch(/^This folder is empty/));
});

// The focus starts outside the list here. The restored file gets it although no row had it before.
it('moves the keyboard focus to a file that the user has restored with the "Undo" button of a toast', async () => {
  await showPanel();
  await act(() => store.dispatch(undoDriveTrashAsync(aDriveItem('2'), TEST_ACCOUNT)));
  await vi.waitFor(() => expect(focused()).toBe('2'));
});

it('returns the keyboard focus to the row when the details pane closes by itself', async () => {
  // In a narrow window, the pane replaces the list, which takes the focus when it appears again.
  vi.stubGlobal('innerWidth', 1280);
  await showPanel();
  await click(row('2'));
  await act(async () => find('#drive-details-heading')?.focus());
  await act(async () => {
    // Uses the id of the latest details request from the state, as a real failed response to that
    // request would.
    store.dispatch(driveActions.detailFailed({ requestId: drive().detailRequest, message: 'Deleted' }));
  });
  await vi.waitFor(() => expect(focused()).toBe('2'));
});

// Between the two clicks, the details pane appears and can cover the row, so the second release of
// the mouse may hit something else. The test therefore sends it to the body instead of the row.
it.each([
  ['a narrow window, where the details cover the list', 800],
  ['a wide window, where the details cover the end of the row', 1300],
])('opens the preview on a double click in %s after the first click', async (_window, width) => {
  vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(width);
  // Otherwise, all elements count as hidden, and the title of the drive takes the focus from the preview.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as never);
  await showPanel();
  // `detail` is the browser's count of clicks in quick succession, so 2 stands for the end of a
  // double click.
  const releaseMouse = (detail: number) =>
    act(async () => document.body.dispatchEvent(new MouseEvent('mouseup', { bubbles: true, detail })));
  await click(row('2'));
  await releaseMouse(2);
  expect(drive().previewOpen).toBe(true);
  await press('Escape');
  await vi.waitFor(() => expect(focused()).toBe('2'));
  // A double click in the details only selects a word.
  await releaseMouse(1);
  // This time no click on a row came first, so the same count of 2 must not open the preview.
  await releaseMouse(2);
  expect(drive().previewOpen).toBe(false);
});

it('keeps the keyboard focus in a dialog when the list reappears behind it because the window becomes wider', async () => {
  // Collects the listeners of all media queries, since each call of the stubbed `matchMedia`
  // shares this array. The test can then report a change of the window's width itself.
  const listeners: ((event: { matches: boolean }) => void)[] = [];
  openTestDrive();
  const draw = pageForTest();
  const addEventListener = (_type: string, listener: (typeof listeners)[0]) => listeners.push(listener);
  vi.stubGlobal('matchMedia', () => ({ matches: false, addEventListener, removeEventListener() {} }));
  await draw(<DrivePanel />);
  await vi.waitFor(() => expect(row('2')).not.toBeNull());
  await click(row('2'));
  // Makes sure that the details really cover the list. Otherwise the list couldn't reappear, and
  // the last expectation would prove nothing.
  expect(row('2')).toBeNull();
  await click(button('More actions'));
  await click(button('Rename'));
  const name = await vi.waitUntil(() => find('[role="dialog"] input'));
  name.focus();
  await act(async () => {
    // Calls the listeners as the browser does when a media query stops matching. The list is then
    // mounted again, and it must not take the focus from the dialog's input.
    for (const listener of listeners) listener({ matches: false });
  });
  expect(row('2')).not.toBeNull();
  expect(document.activeElement).toBe(name);
});

it('shows the preview of a new file as soon as its malware scan has finished', async () => {
  // Only intervals are faked. Promises and timeouts go on in real time, so requests and rendering
  // still finish by themselves.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  // The file must look recently changed, because the panel gives up asking about a scan after ten
  // minutes.
  const file = aDriveItem('2', { scan_status: 'pending', updated_at: new Date().toISOString() });
  listed = [aDriveItem('f', { kind: 'folder' }), file];
  // The handler below reads this variable at each request, so changing it later imitates the end
  // of the scan.
  let { scan_status } = file;
  // Changes the handlers of the running server. The others, such as the one for the list, stay in
  // place.
  Object.assign(server.handlers, {
    'get /drives/1/items/2': () => ({ item: { ...file, scan_status } }),
    'get /drives/1/items/2/preview': () => ({ preview: { kind: 'text', text: 'Dear all' } }),
  });
  await showPanel();
  await act(async () => row('2')?.dispatchEvent(new MouseEvent('dblclick', { bubbles: true })));
  await vi.waitFor(() => expect(document.body.textContent).toContain('This file is being checked.'));
  scan_status = 'clean';
  // Lets the intervals of five seconds pass at once, so that the panel asks for the file again.
  await act(async () => void vi.advanceTimersByTime(5000));
  await vi.waitFor(() => expect(document.body.textContent).toContain('Dear all'));
});

it('offers a preview in the menu of a new file as soon as its malware scan has finished', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const file = aDriveItem('2', { scan_status: 'pending', updated_at: new Date().toISOString() });
  listed = [aDriveItem('f', { kind: 'folder' }), file];
  // The list keeps answering `pending`; only the request for the single file says `clean`. The
  // page in the store can therefore change only if that answer is copied into it. The file is its
  // second item, after `f`.
  server.handlers['get /drives/1/items/2'] = () => ({ item: { ...file, scan_status: 'clean' } });
  await showPanel();
  await vi.waitFor(() => expect(selectDrivePage(drive())?.items[1]?.scan_status).toBe('clean'));
  await click(find('[data-drive-menu="2"]'));
  await vi.waitFor(() => expect(button('Preview')).toBeDefined());
});

it('stops asking after ten minutes whether the malware scan of a new file has finished', async () => {
  // Fakes the date as well, before `updated_at` is computed, so that the file's age is measured
  // with the same clock that the test moves later.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  const file = aDriveItem('2', { scan_status: 'pending', updated_at: new Date().toISOString() });
  listed = [aDriveItem('f', { kind: 'folder' }), file];
  const ask = vi.fn(() => ({ item: file }));
  server.handlers['get /drives/1/items/2'] = ask;
  await showPanel();
  await vi.waitFor(() => expect(ask).toHaveBeenCalledTimes(1));
  // Setting the time fires no timers. The file is now older than ten minutes, and the intervals
  // that pass next must not lead to a second request.
  vi.setSystemTime(Date.now() + 11 * 60_000);
  await act(async () => void vi.advanceTimersByTime(20_000));
  expect(ask).toHaveBeenCalledTimes(1);
});

// Both the details and the row they belong to disappear here, so the focus can't return to that
// row and goes to the first item of the new folder.
it('moves the keyboard focus to the list when the user leaves the folder of the file in the details pane', async () => {
  vi.stubGlobal('innerWidth', 1280);
  await showPanel();
  await click(row('2'));
  await act(async () => find('#drive-details-heading')?.focus());
  listed = [aDriveItem('inner')];
  await act(() => store.dispatch(openFolderAsync('1', aDriveItem('f', { kind: 'folder' }), 'Plans')));
  await vi.waitFor(() => expect(focused()).toBe('inner'));
});

// The focused row is removed with the list, which leaves the focus on the body. The effect in
// `DriveHeader` notices this after the next paint and focuses the heading.
it('moves the keyboard focus to the title when the list of duplicates replaces the files', async () => {
  await showPanel();
  row('2')?.focus();
  await act(async () => {
    store.dispatch(driveActions.duplicatesOpened({ driveId: '1', parentId: null, name: '', kept: false }));
  });
  await vi.waitFor(() => expect(document.activeElement?.textContent).toMatch(/^Duplicates in/));
});

it('scrolls to the focused row when its position in the list changes, unless the user has scrolled away from it', async () => {
  await showPanel();
  const shown: unknown[] = [];
  // jsdom computes no layout and reports a height of 0, so the list needs a made-up visible height
  // to tell which rows are in sight.
  vi.spyOn(Element.prototype, 'clientHeight', 'get').mockReturnValue(500);
  // Replaced by assignment, which `restoreAllMocks` doesn't undo, so the last line of the test
  // puts the original back. It needs a `function`, because `this` is the element that is scrolled
  // to.
  const original = Element.prototype.scrollIntoView;
  Element.prototype.scrollIntoView = function show() {
    shown.push(this);
  };
  row('1')?.focus();
  // Takes file `1` out and inserts it at index `to`, then reloads. It starts at index 2, so the
  // first move to 900 carries it far out of sight.
  const move = (to: number) => {
    const others = listed.filter(({ id }) => id !== '1');
    listed = [...others.slice(0, to), aDriveItem('1'), ...others.slice(to)];
    return act(async () => void (await store.dispatch(loadDriveLocationAsync())));
  };
  await move(900);
  // If the panel has requested the folder again meanwhile, the row moves only with that response.
  await vi.waitFor(() => expect(shown).toEqual([row('1')?.closest('li')]));
  // The mocked `scrollIntoView` doesn't scroll, so the row is out of sight, as if the user had scrolled away. The list
  // must then not scroll to the row again.
  await move(1000);
  expect(shown).toHaveLength(1);
  Element.prototype.scrollIntoView = original;
});

it('scrolls back to the first item with the Home key, also when this item still has the keyboard focus', async () => {
  await showPanel();
  row('f')?.focus();
  const scrollIntoView = vi.fn();
  // Set on this one element, so scrolling to another row doesn't count. Focusing an element that
  // already has the focus fires no event, so the key itself must cause the scrolling.
  Object.assign(row('f')?.closest('li') ?? {}, { scrollIntoView });
  await press('Home');
  expect(scrollIntoView).toHaveBeenCalledOnce();
});

it('opens the menu of a row with Shift+F10, and lets the user operate the menu with the keyboard', async () => {
  await showPanel();
  await act(async () => row('1')?.focus());
  await press('F10', { shiftKey: true });
  const menu = find('[data-drive-menu-items="1"]');
  expect(menu?.textContent).toContain('Move to Trash');
  await vi.waitFor(() => expect(document.activeElement?.role).toBe('menuitem'));
  await press('End');
  expect(menu?.contains(document.activeElement)).toBe(true);
  await press('Escape');
  expect(find('[data-drive-menu-items]')).toBeNull();
  // Escape returns the focus to the button that belongs to the menu, not to the name of the row
  // where Shift+F10 was pressed.
  expect((document.activeElement as HTMLElement).dataset.driveMenu).toBe('1');
});

it('a click that closes a menu doesn’t scroll back to the menu’s row if the user has scrolled away from it', async () => {
  await showPanel();
  await act(async () => row('2')?.focus());
  await press('F10', { shiftKey: true });
  const menu = await vi.waitUntil(() => find('[role="menu"]'));
  // Outside tests, a menu is hidden like this while its button is out of sight.
  menu.style.display = 'none';
  await act(async () => document.body.dispatchEvent(new MouseEvent('mousedown', { bubbles: true })));
  // The focus must end on the body. Giving it back to the row or its menu button would scroll the
  // list to that place.
  expect([find('[role="menu"]'), document.activeElement]).toEqual([null, document.body]);
});

it('returns the keyboard focus to the row when a dialog closes by itself because the file was deleted', async () => {
  guardInput();
  await showPanel();
  await click(find('[data-drive-menu="1"]'));
  await click(button('Rename'));
  // The server has no handler for the single file `1`, so asking for it fails as for a deleted
  // file, and the dialog closes without any action of the user.
  await vi.waitFor(() => expect(drive().actionError).toBe('This action is no longer available.'));
  expect((document.activeElement as HTMLElement).dataset.driveMenu).toBe('1');
});
