/*
 * Runs the drive's reducers and selectors directly, without a store, and checks the state that
 * results from a series of actions. The tests share the variable `state`, which `run` replaces
 * after each action, so the order of the steps matters. `go` only creates an action that opens a
 * location, while `list` runs the request and the response for the location that is open at that
 * moment. A test therefore has to open a folder before it lists anything in it.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { aDrive, aDriveConfig, aDriveItem, aDrivePage } from '../testing/testRecords';
import { isScanBlocked, orderPickerDrives } from './driveRules';
import { selectDrivePage, selectFolderRole } from './driveSelectors';
import { driveActions as actions, driveReducer } from './driveSlice';
import { type DriveLocation, type DriveState, driveLocationKey, initialDriveState } from './driveState';

const account = 'acme.example:7';
let state: DriveState;
/**
 * JavaScript evaluates the arguments before the first step runs. An argument that reads `state`
 * therefore sees the state from before the whole call, not the result of the step to its left.
 */
const run = (...steps: Parameters<typeof driveReducer>[1][]) => {
  for (const step of steps) state = driveReducer(state, step);
};
/**
 * The drive ID isn't empty, so leaving such a folder adds it to the history. `changes` can turn
 * the folder into a search that was started in it.
 */
const folder = (parentId: string | null, changes: Partial<DriveLocation> = {}): DriveLocation => ({
  kind: 'folder',
  driveId: '1',
  parentId,
  query: '',
  mode: 'names',
  ...changes,
});
/**
 * Passes no `folder`, so `currentFolder` becomes null and the role has to be found elsewhere.
 */
const go = (location: DriveLocation) => actions.navigate({ location, crumbs: [{ id: null, name: 'My Drive' }] });
/**
 * `listStarted` has to run first, because `pageLoaded` is dropped unless its request ID is the
 * latest one. `changes` comes last in the payload, so it can add `replace` or `cached`.
 */
const list = (ids: string[], page = 1, changes = {}) => {
  const key = driveLocationKey(state.location);
  const listing = aDrivePage(
    ids.map((id) => aDriveItem(id)),
    page,
  );
  run(actions.listStarted('r'), actions.pageLoaded({ account, requestId: 'r', key, page: listing, ...changes }));
};
/**
 * Undefined, not an empty list, when the current location has no stored listing.
 */
const shownIds = () => selectDrivePage(state)?.items.map(({ id }) => id);

beforeEach(() => {
  // Each test gets a new state. The account must be set before the configuration arrives, because
  // results for an account other than the current one are ignored.
  state = initialDriveState();
  run(actions.bootStarted(account), actions.configLoaded({ account, config: aDriveConfig() }));
});

describe('state of the drive when the account changes', () => {
  it('clears the state of the drive when the account changes, and ignores late responses for the old account', () => {
    // Starting again with the same account only sets the gate to "loading". The drive that was
    // already loaded stays.
    run(actions.myDriveLoaded({ account, drive: aDrive('1') }), actions.bootStarted(account));
    expect([state.gate, state.drives.length]).toEqual(['loading', 1]);
    // The drive and the configuration still carry the old account ending in 7, while the state now
    // belongs to 8. If the configuration were accepted, the gate would no longer be "loading".
    run(actions.bootStarted('acme.example:8'), actions.myDriveLoaded({ account, drive: aDrive('1') }));
    run(actions.configLoaded({ account, config: aDriveConfig() }));
    expect(state).toEqual({ ...initialDriveState(), account: 'acme.example:8', gate: 'loading' });
  });
});

it('keeps the user’s own drive and the current one in the list, even if the first page of drives doesn’t contain them', () => {
  for (const id of ['own', 'linked', 'other']) run(actions.destinationLoaded(aDrive(id)));
  // Loading the own drive again moves it to the end, so the list is now "linked", "other", "own".
  run(actions.myDriveLoaded({ account, drive: aDrive('own', { kind: 'personal' }) }));
  run(go(folder(null, { driveId: 'linked' })));
  const listed = (ids: string[], page: number) =>
    run(actions.drivesLoaded({ account, drives: ids.map((id) => aDrive(id)), page, pages: 2 }));
  // The first page replaces the list, except for the own drive and the one that is open. "other"
  // is neither, so it disappears.
  listed(['1', '2'], 1);
  expect([state.drives.map(({ id }) => id), selectFolderRole(state)]).toEqual([['1', '2', 'linked', 'own'], 'editor']);
  // Later pages only append unknown drives. "linked" keeps its place and only "3" is added.
  listed(['3', 'linked'], 2);
  expect(state.drives.map(({ id }) => id)).toEqual(['1', '2', 'linked', 'own', '3']);
});

describe('navigation in the drive', () => {
  it('remembers the last fifty folders that the user has opened', () => {
    // The initial location has no drive, so leaving it adds nothing to the history.
    run(go(folder('0')));
    expect(state.past).toEqual([]);
    // These 51 moves leave the folders "0" to "50", which is one more than the limit. The oldest,
    // "0", is dropped, so the history begins with "1".
    for (let place = 1; place <= 51; place++) run(go(folder(String(place))));
    expect([state.past.length, state.past[0]?.location.parentId]).toEqual([50, '1']);
    // Going back from "51" opens "50" and puts "51" in the forward history.
    run(actions.historyMoved('back'), go(folder('50')));
    // Opening the folder that is already open doesn't clear the forward history.
    expect(state.future).toHaveLength(1);
    run(go(folder('x')));
    expect(state.future).toEqual([]);
  });

  it('clearing the search returns to the folder in which the first of several searches was started', () => {
    run(
      go(folder('5')),
      actions.selectionChanged(['7']),
      actions.positionRemembered({ scrollTop: 30, focusedId: '7' }),
    );
    // The first search stores the folder with its selection and scroll position as its origin. The
    // second one takes over this origin instead of pointing to the first search.
    run(go(folder('5', { kind: 'search', query: 'ab' })), go(folder('5', { kind: 'search', query: 'abc' })));
    expect(state).toMatchObject({ selected: [], scrollTop: 0, focusedId: null });
    run(actions.searchCleared());
    expect(state).toMatchObject({ location: folder('5'), selected: ['7'], scrollTop: 30, focusedId: '7' });
    // Clearing a search adds it to the history, so the Back button can reopen it.
    expect(state.past.at(-1)?.location.query).toBe('abc');
    // The reopened search has its origin again, so it can be cleared a second time.
    run(actions.historyMoved('back'), actions.searchCleared());
    expect(state.location).toEqual(folder('5'));
    // Outside a search there is no origin, so clearing does nothing.
    run(actions.searchCleared());
    expect(state.location).toEqual(folder('5'));
  });

  it('closes the details when another folder is opened, but keeps the listing of the previous folder for the Back button', () => {
    run(go(folder('5')));
    list(['1']);
    // Opening folder "6" empties `detailRequest`, so the late response "d" must not reopen the
    // details.
    run(actions.detailStarted({ item: aDriveItem('1'), requestId: 'd', preview: true }), go(folder('6')));
    run(actions.detailLoaded({ requestId: 'd', item: aDriveItem('1') }));
    expect(state).toMatchObject({ detail: null, previewOpen: false, loading: false });
    run(actions.historyMoved('back'));
    // Listings are stored separately from the history, so the old one is shown without a new
    // request.
    expect(shownIds()).toEqual(['1']);
  });
});

describe('listing of a folder in the drive', () => {
  it('appends the next page of a listing without duplicates', () => {
    run(go(folder(null)));
    list(['1', '2']);
    list(['2', '3'], 2);
    expect(shownIds()).toEqual(['1', '2', '3']);
    // `replace` takes precedence over the page number: even page 2 then replaces the items instead
    // of being appended.
    list(['9'], 2, { replace: true });
    expect(shownIds()).toEqual(['9']);
    // A cached listing is shown at once, but `loading` stays true because the server has yet to
    // answer.
    list(['8'], 1, { cached: true });
    expect([state.loading, shownIds()]).toEqual([true, ['8']]);
  });

  it('ignores the response to an older request for a listing', () => {
    run(go(folder(null)));
    list(['1']);
    const key = driveLocationKey(state.location);
    // From now on "new" is the latest request, so neither a result nor an error for "r" may change
    // the listing.
    run(actions.listStarted('new'));
    run(actions.pageLoaded({ account, requestId: 'r', key, page: aDrivePage([]) }));
    run(actions.listFailed({ requestId: 'r', message: 'No', denied: true }));
    expect([state.loading, state.error, shownIds()]).toEqual([true, null, ['1']]);
  });

  it('removes the listing of a folder when access is denied, but keeps the other listings', () => {
    run(go(folder('5')));
    list(['1']);
    run(go(folder('6')));
    list(['2']);
    // Only the listing of the open folder "6" is deleted. The one of folder "5" stays under its
    // own key.
    run(actions.listStarted('r'), actions.listFailed({ requestId: 'r', message: 'No', denied: true }));
    expect([state.locationDenied, shownIds(), Object.keys(state.pages)]).toEqual([
      true,
      undefined,
      [driveLocationKey(folder('5'))],
    ]);
  });

  it('updates a changed item in the listing and the details pane, but not an item of another drive with the same ID', () => {
    run(go(folder('5')));
    list(['1', '2']);
    run(actions.detailStarted({ item: aDriveItem('1'), requestId: 'd' }));
    // This item has the same ID but belongs to drive "2", so the name "Other" must not appear
    // anywhere.
    run(actions.itemUpdated(aDriveItem('1', { drive_id: '2', name: 'Other' })));
    run(actions.itemUpdated(aDriveItem('1', { name: 'New' })));
    expect([selectDrivePage(state)?.items.map(({ name }) => name), state.detail?.name]).toEqual([
      ['New', 'File 2'],
      'New',
    ]);
  });
});

describe('item that is open in the details pane', () => {
  const item = aDriveItem('1');

  it('updates the item in the details pane when the listing is reloaded, for example after a new version was uploaded', () => {
    run(go(folder('5')), actions.detailStarted({ item: { ...item, version_number: 1 }, requestId: 'd' }));
    run(actions.listStarted('r'));
    const page = aDrivePage([aDriveItem('1', { version_number: 2 })]);
    run(actions.pageLoaded({ account, requestId: 'r', key: driveLocationKey(state.location), page, replace: true }));
    expect(state.detail?.version_number).toBe(2);
  });

  it('when an item can’t be loaded, shows the error in the open preview, or closes the details if no preview is open', () => {
    run(actions.detailStarted({ item, requestId: 'd', preview: true }));
    run(actions.detailFailed({ requestId: 'd', message: 'Gone' }));
    expect(state).toMatchObject({ detail: item, previewOpen: true, previewLoading: false, previewError: 'Gone' });
    // This request opens no preview, so its message goes to `actionError`, and the preview error
    // left by "d" must be gone.
    run(actions.detailStarted({ item, requestId: 'e' }), actions.detailFailed({ requestId: 'e', message: 'Gone' }));
    expect(state).toMatchObject({ detail: null, actionError: 'Gone', previewError: null });
  });

  it('ignores earlier requests for members and links after another dialog was opened', () => {
    // The generation is read once, so `reading` keeps the old number after the dialog changes.
    const reading = { generation: state.accessGeneration, kind: 'members', requestId: '1' } as const;
    run(actions.accessStarted(reading), actions.accessStarted({ ...reading, kind: 'links', requestId: '2' }));
    // The request for links is still pending, so finishing the one for members must not end the
    // loading state.
    run(actions.accessFinished(reading));
    expect(state.accessLoading).toBe(true);
    // `reading` now belongs to an earlier generation, so starting it must not register a request.
    run(actions.dialogChanged('share'), actions.accessStarted(reading));
    expect([state.accessLoading, state.accessRequests]).toEqual([false, {}]);
  });
});

it('knows the user’s role in the root of a drive, and in a folder if a loaded listing contains the folder', () => {
  const inner = aDriveItem('5', { kind: 'folder', role: 'manager' });
  run(actions.destinationLoaded(aDrive('1', { role: 'viewer' })), go(folder(null)));
  expect(selectFolderRole(state)).toBe('viewer');
  run(actions.listStarted('r'));
  const key = driveLocationKey(state.location);
  // The listing of the root contains folder "5" with the role "manager". `selectFolderRole` finds
  // it there, as `currentFolder` is null.
  run(actions.pageLoaded({ account, requestId: 'r', key, page: aDrivePage([inner]) }), go(folder('5')));
  expect(selectFolderRole(state)).toBe('manager');
  // The listing of the root still contains the role, but a denied location has to yield null
  // before any listing is searched.
  run(actions.listStarted('r'), actions.listFailed({ requestId: 'r', message: '', denied: true }));
  expect(selectFolderRole(state)).toBeNull();
});

it('lists the requested drive first in a picker, and leaves out other users’ personal drives', () => {
  const drives = [aDrive('1'), aDrive('2', { kind: 'personal' }), aDrive('3', { kind: 'personal' }), aDrive('4')];
  const order = (...choice: [string, string?]) => orderPickerDrives(drives, ...choice).map(({ id }) => id);
  // "2" is personal but was requested, so it comes first, while "3" is left out. In the second
  // case "3" is the user's own drive and stays. An unknown ID puts no drive first.
  expect([order('2'), order('4', '3'), order('x')]).toEqual([
    ['2', '1', '4'],
    ['4', '1', '3'],
    ['1', '4'],
  ]);
});

it('blocks files that have not passed the malware scan', () => {
  // Null means that there is no scan status, which doesn't block the file. "pending" is blocked
  // because only listed statuses let a file through.
  const blocked = [null, 'clean', 'disabled', 'pending', 'infected'].map((scan_status) =>
    isScanBlocked({ scan_status }),
  );
  expect(blocked).toEqual([false, false, false, true, true]);
});
