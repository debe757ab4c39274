// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { deleteUserData } from '../../auth/session/deleteUserData';
import { endSession } from '../../foundation/session/sessionLife';
import { store } from '../../foundation/store/store';
import { settle } from '../../foundation/testing/settle';
import { openAppLinkAsync } from '../../links/openAppLinkAsync';
import { transactions } from '../../server/transactions';
import { clearDriveMetadataCache, readCachedDrivePage, writeCachedDrivePage } from '../config/driveMetadataCache';
import { selectDrivePage, selectFolderRole } from '../state/driveSelectors';
import { driveActions } from '../state/driveSlice';
import { driveLocationKey } from '../state/driveState';
import { openTestDrive, slowResponse, TEST_ACCOUNT } from '../testing/testDrive';
import { aDrive, aDriveItem, aDrivePage } from '../testing/testRecords';
import { openDriveItemAsync } from './driveDetails';
import {
  clearDriveSearchAsync,
  moveDriveHistoryAsync,
  openDriveCollectionAsync,
  openFolderAsync,
  openMyDriveAsync,
  searchDriveAsync,
} from './driveNavigation';
import { loadDriveLocationAsync } from './loadDriveLocationAsync';

/**
 * The tests share this one real store, so what a test dispatches stays in it until `beforeEach`
 * prepares the drive again.
 */
const { dispatch, getState } = store;
const drive = () => getState().drive;
/**
 * Gives undefined, not an empty list, when the state has no page for the open location. The test
 * of denied access relies on this difference.
 */
const shown = () => selectDrivePage(drive())?.items.map(({ id }) => id);
const crumbs = () => drive().crumbs.map(({ name }) => name);
/**
 * A `parent_id` of null places the folder directly in the root, whose breadcrumb also has the ID
 * null. With undefined, `crumbsTo` would take the open folder as the parent instead.
 */
const aFolder = (id: string, parent_id: string | null = null) =>
  aDriveItem(id, { kind: 'folder', parent_id, name: `Folder ${id}` });

/** The simulated server's responses, keyed by the path of the request. */
let handlers: Record<string, (query: URLSearchParams) => unknown>;
/**
 * The requests in the order they were sent, as path and page, for example "/drives/1/items 2".
 * Requests without a page leave only the path.
 */
let asked: string[];

beforeEach(async () => {
  openTestDrive();
  // The cache lies in IndexedDB, outside the store, so it must be emptied separately. Otherwise a
  // listing from one test could appear in the next.
  await clearDriveMetadataCache();
  asked = [];
  handlers = { '/drives/1/items': () => aDrivePage([aDriveItem('1')]) };
  vi.spyOn(transactions, 'getRequest').mockImplementation(async (address) => {
    const { pathname, searchParams } = new URL(address, 'https://acme.example');
    const path = pathname.replace('/api/v1/drive', '');
    asked.push(`${path} ${searchParams.get('page') ?? ''}`.trim());
    // The handler is looked up at each request, so a test can replace or delete it halfway to
    // change how the server responds.
    const handler = handlers[path];
    // A path without a handler is refused with 404, which the drive code treats as denied access.
    // A handler that rejects with a plain `Error` stands for an unreachable server instead.
    if (!handler) throw { error: { code: 'not_found', message: 'Not here' }, status: 404 };
    return handler(searchParams);
  });
});

describe('browsing the folders of a drive', () => {
  it('shows the cached listing until the server responds', async () => {
    await dispatch(openFolderAsync('1', null, 'My Drive'));
    // `loadDriveLocationAsync` reads the cache only if the state has no page for the location. So
    // the state is started afresh here, while the listing cached by the first opening remains.
    dispatch(driveActions.bootStarted('other'));
    openTestDrive();
    const slow = slowResponse();
    handlers['/drives/1/items'] = () => slow.promise;
    const opening = dispatch(openFolderAsync('1', null, 'My Drive'));
    // The server's response is still held back and the cache is read asynchronously, so the test
    // polls for the cached file. `loading` must stay true, because a cached page doesn't complete
    // the request.
    await vi.waitFor(() => expect(shown()).toEqual(['1']));
    expect(drive().loading).toBe(true);
    slow.resolve(aDrivePage([aDriveItem('2')]));
    await opening;
    expect([shown(), drive().loading]).toEqual([['2'], false]);
  });

  it('shows a folder’s cached files when the server is unreachable, but deletes them from the cache when the server denies access', async () => {
    await dispatch(openFolderAsync('1', null, 'My Drive'));
    openTestDrive();
    handlers['/drives/1/items'] = () => Promise.reject(new Error('offline'));
    // No polling is needed here: after a failed request, the loader waits for the cache before it
    // reports the error. So the cached file and the message are both in place.
    await dispatch(openFolderAsync('1', null, 'My Drive'));
    expect([shown(), drive().error]).toEqual([['1'], 'Could not reach Drive. Please try again.']);
    delete handlers['/drives/1/items'];
    await dispatch(loadDriveLocationAsync());
    expect([shown(), drive().locationDenied]).toEqual([undefined, true]);
    expect(await readCachedDrivePage(TEST_ACCOUNT, driveLocationKey(drive().location))).toBeNull();
  });

  it('when a folder is reloaded, requests all pages that were shown, except those that no longer exist', async () => {
    let pages = 5;
    handlers['/drives/1/items'] = (query) => {
      const page = Number(query.get('page'));
      return aDrivePage([aDriveItem(`${page}`), aDriveItem('same', { name: `On ${page}` })], page, pages);
    };
    await dispatch(openFolderAsync('1', null, 'My Drive'));
    // The pages are loaded one after another, because a newer request makes the loader ignore the
    // response to an older one.
    for (const page of [2, 3, 4, 5]) await dispatch(loadDriveLocationAsync(page));
    asked.length = 0;
    pages = 4;
    // Page 5 was the last one shown, but the server now reports four pages, so min(5, 4) = 4 are
    // requested: page 1 first, then 2 to 4 as one batch of three.
    await dispatch(loadDriveLocationAsync());
    expect(asked).toEqual([1, 2, 3, 4].map((page) => `/drives/1/items ${page}`));
    expect([shown(), drive().pages[driveLocationKey(drive().location)]?.pagination.page]).toEqual([
      ['1', 'same', '2', '3', '4'],
      4,
    ]);
    // The item "same" is on every page. Merging keeps its first position, but the version from the
    // page read last.
    expect(selectDrivePage(drive())?.items[1]?.name).toBe('On 4');
  });

  it('when a colleague deletes a file, the next page misses none of the other files', async () => {
    const files = ['1', '2', '3', '4', '5', '6'].map((id) => aDriveItem(id));
    handlers['/drives/1/items'] = (query) => {
      const page = Number(query.get('page'));
      const pagination = { page, total_pages: Math.ceil(files.length / 2), total_count: files.length };
      return { items: files.slice(2 * page - 2, 2 * page), pagination };
    };
    await dispatch(openFolderAsync('1', null, 'My Drive'));
    // Now 2 and 3 are on page 1, and page 2 holds 4 and 5. Without a reload, file 3 would be
    // missed, because it moved to a page that was already loaded.
    files.shift();
    await dispatch(loadDriveLocationAsync(2));
    await dispatch(loadDriveLocationAsync(3));
    expect(shown()).toEqual(['2', '3', '4', '5', '6']);
    // Page 2 reports five files instead of six, so pages 1 and 2 are loaded again. The total is
    // then unchanged for page 3, which needs no further reload.
    expect(asked.map((name) => name.replace('/drives/1/items ', ''))).toEqual(['1', '2', '1', '2', '3']);
  });

  it('shows the path to the open folder as breadcrumbs', async () => {
    handlers['/drives/1/items'] = handlers['/search'] = () => aDrivePage([]);
    await dispatch(openFolderAsync('1', null, 'My Drive'));
    await dispatch(openFolderAsync('1', aFolder('5'), 'A'));
    await dispatch(openFolderAsync('1', aFolder('6', '5'), 'B'));
    expect(crumbs()).toEqual(['My Drive', 'A', 'B']);
    // Folder 5 is already among the breadcrumbs, so they are cut after it instead of getting a
    // second entry.
    await dispatch(openFolderAsync('1', aFolder('5'), 'A'));
    expect(crumbs()).toEqual(['My Drive', 'A']);
    await dispatch(searchDriveAsync(' report '));
    // Folder C is not inside folder A, in which the search was started. So A must not appear in the breadcrumbs.
    await dispatch(openFolderAsync('1', aFolder('7'), 'C'));
    expect(crumbs()).toEqual(['My Drive', 'C']);
  });

  it('still knows the user’s role in a folder after they return to it through the breadcrumbs', async () => {
    const linked = aDriveItem('5', { kind: 'folder', role: 'editor' });
    await dispatch(openFolderAsync('1', linked, 'A'));
    await dispatch(openFolderAsync('1', aFolder('6', '5'), 'B'));
    // The folder is rebuilt from its breadcrumb alone. The type names only `id` and `name`, but
    // the rest pattern also carries over the role that `crumbsTo` stored, and without it the role
    // would be lost.
    const [{ id = '', ...crumb }] = drive().crumbs as [{ id: string; name: string }];
    await dispatch(openFolderAsync('1', { ...crumb, id, drive_id: '1', kind: 'folder' }, 'A'));
    expect([crumbs(), selectFolderRole(drive())]).toEqual([['A'], 'editor']);
  });

  it('opens the user’s own drive without requesting it again', async () => {
    handlers['/my_drive'] = () => ({ drive: aDrive('1', { kind: 'personal' }) });
    await dispatch(openMyDriveAsync());
    await dispatch(openFolderAsync('1', aFolder('5'), 'A'));
    delete handlers['/my_drive'];
    const opening = dispatch(openMyDriveAsync());
    // Checked before awaiting: a known drive is opened without waiting for anything, so the
    // breadcrumbs change during the dispatch itself.
    expect(crumbs()).toEqual(['My Drive']);
    await opening;
    expect(drive().actionError).toBeNull();
  });
});

it('sends no request if the search text is too short, or if there is nothing to go back to', async () => {
  // Trimming leaves one character, and a search needs two. Each of these calls must return before
  // it navigates, so the revision stays 0 as well.
  await dispatch(searchDriveAsync(' a '));
  await dispatch(moveDriveHistoryAsync('back'));
  await dispatch(clearDriveSearchAsync());
  await dispatch(loadDriveLocationAsync());
  expect([asked, drive().navigationRevision]).toEqual([[], 0]);
});

it('if the user opens another list while their own drive is loading, this list stays open', async () => {
  const slow = slowResponse();
  handlers['/my_drive'] = () => slow.promise;
  handlers['/recent'] = () => aDrivePage([]);
  const opening = dispatch(openMyDriveAsync());
  await dispatch(openDriveCollectionAsync('recent'));
  slow.resolve({ drive: aDrive('1', { kind: 'personal' }) });
  await opening;
  // The late response is still stored, since the session is the same, but the drive isn't opened,
  // because opening the recent list has started a newer navigation.
  expect([drive().myDriveId, drive().location.kind]).toEqual(['1', 'recent']);
});

it('opens a deleted item from the loaded trash without a request, but not if the item is no longer there', async () => {
  handlers['/drives/1/items'] = () => aDrivePage([aDriveItem('1', { deleted_at: '2026-01-01' })]);
  await dispatch(openDriveCollectionAsync('trash', '1'));
  asked.length = 0;
  // Item 2 isn't in the loaded trash, so the result is an empty string and nothing is selected.
  // Item 1 is found by its identity, although its `deleted_at` differs from the loaded one.
  expect(await dispatch(openDriveItemAsync(aDriveItem('2', { deleted_at: 'x' })))).toBe('');
  expect(await dispatch(openDriveItemAsync(aDriveItem('1', { deleted_at: 'x' })))).not.toBe('');
  expect([drive().detail?.id, drive().detailLoading, asked]).toEqual(['1', false, []]);
});

describe('link to the drive in a message', () => {
  const open = (path: string) => dispatch(openAppLinkAsync(`https://acme.example/apps/drive/drives/${path}`));

  // Runs after the outer `beforeEach`, which creates `handlers` anew, so these entries are added
  // to the default one.
  beforeEach(() => {
    handlers['/shared'] = () => aDrivePage([]);
    handlers['/drives/1'] = () => ({ drive: aDrive('1', { display_name: 'Team' }) });
    handlers['/drives/1/items/5'] = () => ({ item: aFolder('5') });
    handlers['/drives/1/items/8'] = () => ({ item: aDriveItem('8') });
  });

  // A file opens over the shared list, since its folder may be inaccessible. Item 9 has no
  // handler, so its 404 message becomes the error.
  it.each([
    ['1', { location: { kind: 'folder', parentId: null }, crumbs: [{ name: 'Team' }], detail: null }],
    ['1/items/5', { location: { kind: 'folder', parentId: '5' }, detail: null }],
    ['1/items?parent_id=5', { location: { kind: 'folder', parentId: '5' }, detail: null }],
    ['1/items/8', { location: { kind: 'shared' }, detail: { id: '8' }, detailVisible: true }],
    ['1/items/9', { actionError: 'Not here' }],
  ])('opens the target of a link to the drive, or shows an error: %s', async (path, expected) => {
    // True even for the failed link: false is reserved for links that must be opened elsewhere,
    // while an error is shown in the drive panel.
    expect(await open(path)).toBe(true);
    expect(getState().navigation.showDrivePanel).toBe(true);
    expect(drive()).toMatchObject(expected);
  });

  it("doesn't open a link to the drive in the app when the user has no drive", async () => {
    // With the gate no longer ready, the link is turned down before the panel opens or a request
    // is sent.
    dispatch(driveActions.gateFailed({ account: TEST_ACCOUNT, message: '', denied: true }));
    expect([await open('1'), getState().navigation.showDrivePanel, asked]).toEqual([false, false, []]);
  });

  it('ignores a link to the drive if the user opens something else before the link’s target has loaded', async () => {
    const slow = slowResponse();
    handlers['/drives/1/items/8'] = () => slow.promise;
    const opening = open('1/items/8');
    // The link must have begun its navigation before the folder is opened. Otherwise the link
    // could count as the newer action and win.
    await vi.waitFor(() => expect(asked).toHaveLength(1));
    await dispatch(openFolderAsync('1', null, 'My Drive'));
    slow.resolve({ item: aDriveItem('8') });
    await opening;
    expect([drive().location.kind, drive().detail]).toEqual(['folder', null]);
  });
});

it('caches up to a hundred listings for one day, without file URLs', async () => {
  const url = 'https://acme.example/secret';
  const now = vi.spyOn(Date, 'now');
  // These are 101 writes, each a millisecond later than the last, so listing 0 is the oldest and
  // the one that must give way.
  for (let place = 0; place <= 100; place++) {
    now.mockReturnValue(1000 + place);
    await writeCachedDrivePage(TEST_ACCOUNT, `${place}`, aDrivePage([aDriveItem('1', { url })]));
  }
  expect(await readCachedDrivePage(TEST_ACCOUNT, '0')).toBeNull();
  expect((await readCachedDrivePage(TEST_ACCOUNT, '1'))?.items[0]).not.toHaveProperty('url');
  expect(await readCachedDrivePage('other', '1')).toBeNull();
  // Listing 1 was written at 1001 and is now exactly one day old, which already counts as expired.
  // Listing 2, written at 1002, is a millisecond younger and still valid.
  now.mockReturnValue(1001 + 86_400_000);
  expect(await readCachedDrivePage(TEST_ACCOUNT, '1')).toBeNull();
  expect(await readCachedDrivePage(TEST_ACCOUNT, '2')).not.toBeNull();
});

it('leaves no cached listings after a sign-out, even if one was just being written', async () => {
  await writeCachedDrivePage(TEST_ACCOUNT, 'a', aDrivePage([]));
  // Deliberately not awaited, so that the session ends while this write is under way. Listing "a"
  // covers the case of a completed write.
  const late = writeCachedDrivePage(TEST_ACCOUNT, 'b', aDrivePage([]));
  endSession();
  deleteUserData();
  await late;
  // `deleteUserData` isn't awaited, so its remaining work gets time to finish before the cache is
  // read.
  await settle();
  expect(await readCachedDrivePage(TEST_ACCOUNT, 'a')).toBeNull();
  expect(await readCachedDrivePage(TEST_ACCOUNT, 'b')).toBeNull();
});
