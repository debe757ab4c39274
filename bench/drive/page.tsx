/*
 * Measures how long the drive panel needs to paint a folder after a click on its name. The store
 * is first filled with three complete folders, and the real panel is rendered once and shared by
 * all measurements. The order in `measureDrive` matters: the panel must be on the page before a
 * folder can be clicked, and the HTML saved from the folder of 100 files is what the first
 * comparison uses as its floor. Each opening ends by going back to the list of folders, where the
 * next one starts.
 */
import { HOUR_MS } from '../../common/durations';
import '@mantine/core/styles.layer.css';
import '../../renderer/app/page.css';
import '../../renderer/app/lateBoundBundles';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import { authSliceActions } from '../../renderer/auth/authSlice';
import { moveDriveHistoryAsync, openFolderAsync } from '../../renderer/drive/browsing/driveNavigation';
import { DrivePanel } from '../../renderer/drive/panel/DrivePanel';
import { driveActions } from '../../renderer/drive/state/driveSlice';
import { type DriveItem, driveLocationKey } from '../../renderer/drive/state/driveState';
import { aDrive, aDriveConfig, aDriveItem, aDrivePage } from '../../renderer/drive/testing/testRecords';
import { fileLogger } from '../../renderer/foundation/log/fileLogger';
import { logFile } from '../../renderer/foundation/log/logFile';
import { AppNav } from '../../renderer/foundation/session/AppNav';
import { store } from '../../renderer/foundation/store/store';
import { ToolkitProvider } from '../../renderer/foundation/theme/ToolkitProvider';
import { transactions } from '../../renderer/server/transactions';
import { type Comparison, compare, medianOf } from '../compare';
import { painted } from '../painted';

const FILES = 1000;
const MANY_FILES = 10_000;
/** Number of items that the server sends in one response. */
const PAGE = 100;
const TURNS = 5;

/**
 * The 7 is the `currentUserId` that `showDrive` sets. The drive actions that carry an account all
 * get this same string.
 */
const account = 'bench:7';
const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/**
 * `work` isn't awaited, so it has to start its change synchronously. The result covers the work
 * itself and the wait until `painted` resolves.
 */
async function time(work: () => void): Promise<number> {
  const start = performance.now();
  work();
  await painted();
  return performance.now() - start;
}

/**
 * React owns the content of `client`. Plain HTML goes into a separate element, so that replacing
 * it never removes nodes that React still manages.
 */
const client = document.body.appendChild(document.createElement('div'));
const plain = document.body.appendChild(document.createElement('div'));
client.style.cssText = 'display: flex; height: 100vh';
plain.style.cssText = 'display: flex; height: 100vh';

/**
 * The count in the id is used twice more: `showDrive` reads the number of files from it, and
 * `openFolder` finds the name to click by it.
 */
const folderOf = (count: number) =>
  aDriveItem(`folder-${count}`, { kind: 'folder', name: `Scans, ${count}`, role: 'editor' });
const folders = [PAGE, FILES, MANY_FILES].map(folderOf);

const types = ['application/pdf', 'image/jpeg', 'text/plain', 'video/mp4'];
/**
 * Index 5, for example, gives id 6, `Box 00006`, `image/jpeg` and 5885 bytes. Each file is an hour
 * older than the one before. `openFolder` expects `Box 00001` in the first row, so a change to the
 * names or the order has to be made there too.
 */
const aFile = (_: unknown, index: number): DriveItem =>
  aDriveItem(String(index + 1), {
    name: `Box ${String(index + 1).padStart(5, '0')} from the warehouse.pdf`,
    content_type: types[index % types.length],
    byte_size: 1000 + index * 977,
    owner_name: 'Robin Hale',
    updated_at: new Date(Date.now() - index * HOUR_MS).toISOString(),
  });

/** Stores the content of a folder, as if the client had already loaded all of it. */
function list(parentId: string | null, items: DriveItem[]): void {
  const key = driveLocationKey({ kind: 'folder', driveId: '1', parentId, query: '', mode: 'names' });
  // 1000 files make 10 pages, and the three folders of the top list round up to 1.
  const pages = Math.ceil(items.length / PAGE);
  store.dispatch(driveActions.listStarted('known'));
  store.dispatch(
    driveActions.pageLoaded({ account, requestId: 'known', key, page: aDrivePage(items, pages, pages), replace: true }),
  );
}

async function showDrive(): Promise<void> {
  store.dispatch(authSliceActions.setCredentials({ sessionId: 'token', currentUserId: 7, isLoggedIn: true }));
  store.dispatch(driveActions.bootStarted(account));
  store.dispatch(driveActions.configLoaded({ account, config: aDriveConfig() }));
  store.dispatch(driveActions.myDriveLoaded({ account, drive: aDrive('1', { kind: 'personal', name: 'My Drive' }) }));
  // The id `folder-1000` is split at the hyphen, which gives 1000 files.
  for (const folder of folders) list(folder.id, Array.from({ length: Number(folder.id.split('-')[1]) }, aFile));
  list(null, folders);
  void store.dispatch(openFolderAsync('1', null, 'My Drive'));
  createRoot(client).render(
    <Provider store={store}>
      <ToolkitProvider>
        <div className="home-page" style={{ display: 'flex', flex: 1, minWidth: 0 }}>
          <DrivePanel />
        </div>
      </ToolkitProvider>
    </Provider>,
  );
  // `render` returns before the panel is painted, so the first click has to wait.
  await wait(500);
}

const rows = () => client.querySelectorAll('[data-drive-row]');

/**
 * Opens the folder with `count` files, calls `look`, and goes back. Returns the milliseconds until the folder was
 * shown.
 */
async function openFolder(count: number, look: () => void | Promise<void> = () => {}): Promise<number> {
  const name = client.querySelector<HTMLElement>(`[data-drive-name="folder-${count}"]`);
  const taken = await time(() => name?.click());
  // If the folder's name isn't found, the click is skipped without an error. This check then stops
  // the run, so that no meaningless time is returned.
  if (!rows()[0]?.textContent?.includes('Box 00001')) throw new Error('The folder does not show.');
  await look();
  void store.dispatch(moveDriveHistoryAsync('back'));
  // The next run looks for a name in the list of folders, so the panel needs time to get back
  // there.
  await wait(150);
  return taken;
}

/** HTML that the client has rendered for an open folder. */
let firstPage = '';

async function readFirstPage(): Promise<void> {
  // 6000 px leave 60 px for each of the 100 rows. The check below throws unless exactly that many
  // are rendered, so incomplete HTML is never saved.
  client.style.height = '6000px';
  await openFolder(PAGE, async () => {
    await wait(300);
    if (rows().length !== PAGE) throw new Error(`The first page has ${rows().length} rows.`);
    firstPage = client.innerHTML;
  });
  // The comparisons must open their folders at the normal window height, not at the one used for
  // saving the HTML.
  client.style.height = '100vh';
  await wait(300);
}

/** Measures how long the browser needs to show the rows of a folder as plain HTML, for comparison. */
async function showFirstPage(): Promise<number> {
  client.hidden = true;
  await wait(150);
  const taken = await time(() => {
    plain.innerHTML = firstPage;
  });
  plain.replaceChildren();
  client.hidden = false;
  await wait(150);
  return taken;
}

/** Returns the median of several runs, because the first run is slowed down by the previous measurement. */
const severalTimes = (measure: () => Promise<number>) => async () => {
  const times: number[] = [];
  // The runs follow one another, because they share one panel. Times of 9, 4, 5, 4 and 6 ms give
  // 5, so one slow run doesn't shift the result.
  for (let turn = 0; turn < TURNS; turn += 1) times.push(await measure());
  return medianOf(times);
};

/**
 * The second comparison has the same panel on both sides, so its difference shows what ten times
 * as many files cost.
 */
const comparisons: Comparison[] = [
  {
    name: `open a folder of ${FILES.toLocaleString('en')}`,
    unit: 'ms',
    floorName: 'its first page as ready HTML',
    measure: severalTimes(() => openFolder(FILES)),
    measureFloor: severalTimes(showFirstPage),
  },
  {
    name: `open a folder of ${MANY_FILES.toLocaleString('en')}`,
    unit: 'ms',
    floorName: `one of ${FILES.toLocaleString('en')}`,
    measure: severalTimes(() => openFolder(MANY_FILES)),
    measureFloor: severalTimes(() => openFolder(FILES)),
  },
];

/**
 * `var` is needed here: a global `let` or `const` wouldn't become a property of `globalThis` for
 * TypeScript.
 */
declare global {
  var measureDrive: (rounds: number) => Promise<string[]>;
}

logFile?.init();
fileLogger.transports.console.level = 'error';
AppNav.Set('domain', location.host);
// All folders are already loaded. Requests never get a response, so that only the page's own time is measured.
transactions.getRequest = () => new Promise(() => {});
globalThis.measureDrive = async (rounds) => {
  await showDrive();
  await readFirstPage();
  return compare(comparisons, rounds);
};
