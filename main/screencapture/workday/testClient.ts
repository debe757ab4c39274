/*
 * Runs the host and the page of the app in one test process, on a fake Electron and a simulated
 * disk and network. `startClient` loads the host first, so that the page's modules get the same
 * mocks. Requests of the page pass through `ask` to the host's handlers, and messages of the host
 * come back through the emitter that replaces `ipcRenderer`. Both ways copy the values, as between
 * real processes. Once the shared `run.isOver` is true, requests no longer settle and host
 * messages are dropped, so that an ended client stays silent.
 */
import { EventEmitter } from 'node:events';
import { join } from 'node:path';
import { createElement, useRef, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { vi } from 'vitest';
import { CAPTURE_CHANNELS as channels, editorDraftChannel } from '../../../common/captureChannels';
import type { EditorPayload } from '../../../common/captureRecords';
import type { ClipsEditorBridge } from '../../../common/editorBridge';
import type { Person } from '../../../tenant/company/records';
import { MEMORY_HOST } from '../../../tenant/testing/memoryTenant';
import type { BrowserWindow } from '../../testing/fakeElectron';
import type { ClientRun, TestDisk } from './testDisk';
import { type Network, requestOver } from './testNetwork';

interface Surroundings {
  disk: TestDisk;
  network: Network;
  /** Called with the messages that the client shows to the user. */
  onTold: (text: string) => void;
  /** Called with errors and warnings, which help to find the cause of a failure. */
  onLogged: (...parts: unknown[]) => void;
  /** Called when the app asks whether to discard the capture in a window. Returns true if the simulated user agrees. */
  onAsked: (title: string, window: BrowserWindow) => boolean;
}

/**
 * The fields of an editor session that tests read. `editors` casts to this type through `unknown`,
 * so the compiler doesn't notice if a session no longer has them.
 */
interface TestEditor {
  window: BrowserWindow;
  payload: EditorPayload;
  hasUnsavedCapture: boolean;
}

/**
 * Event listeners that the simulated app has added. They are removed when the app ends, because they would otherwise
 * keep it in memory.
 */
const listeners: (() => void)[] = [];
for (const target of [window, document]) {
  // Keeps the original method, bound to its target. If the replacement looked it up when called,
  // it would find itself and recurse without end.
  const listen: typeof target.addEventListener = target.addEventListener.bind(target);
  target.addEventListener = (type: string, listener: EventListener, options?: AddEventListenerOptions) => {
    listeners.push(() => target.removeEventListener(type, listener, options));
    listen(type, listener, options);
  };
}

/**
 * Leaves the caller waiting forever. Code of an ended run then stops at its `await`, instead of
 * handling a result or an error.
 */
const never = () => new Promise<never>(() => {});

/** Loads a new copy of the host, with a fake Electron and with the simulated disk and network. */
async function loadHost(run: ClientRun, { disk, network, onTold, onAsked, onLogged }: Surroundings) {
  // Without this, the imports below would return the modules of the previous client, with their
  // state. `vi.doMock` affects only later imports, so the mocks must be registered before any host
  // module is loaded.
  vi.resetModules();
  const shell = await import('../../testing/fakeElectron');
  const main = new EventEmitter();
  class Notification extends EventEmitter {
    static isSupported = () => true;
    constructor(readonly options: { title: string; body: string }) {
      super();
    }
    show = () => onTold(`${this.options.title} ${this.options.body}`);
  }
  // The spread copies references. Changes made below inside `shell.app`, `shell.dialog` or
  // `shell.shell` therefore also reach code that imports `electron`, but assigning a new object to
  // `shell.dialog` would not.
  vi.doMock('electron', () => ({ ...shell, ipcRenderer: main, Notification, contextBridge: {}, webUtils: {} }));
  vi.doMock('node:fs', () => disk.filesFor(run));
  vi.doMock('node:fs/promises', () => disk.promisesFor(run));
  const hostNetwork = {
    request: requestOver(network, run),
    fetch: (...request: Parameters<typeof fetch>) => fetch(...request),
  };
  vi.doMock('../../network/hostNetwork', () => ({ hostNetwork }));
  vi.doMock('../../../renderer/foundation/utils/showToast', () => ({ showToast: (text: string) => onTold(text) }));
  const emitters: EventEmitter[] = [shell.app, shell.ipcMain, shell.session.defaultSession, shell.screen, main];
  // Added before the main window is created, so that `forget` also clears windows announced by
  // this event.
  shell.app.on('browser-window-created', (_event, window) => emitters.push(window, window.webContents));
  const forget = () => {
    for (const emitter of emitters) emitter.removeAllListeners();
    shell.ipcMain.requests.clear();
    shell.BrowserWindow.all = [];
  };
  // Maps each name to a folder on the simulated disk: "downloads" becomes `downloads` inside
  // `disk.folder`, which is where the checks of the day look for downloaded files.
  shell.app.getPath = (name) => join(disk.folder, name);
  Object.assign(shell.dialog, {
    // Agreement to discard gives button index 1, refusal gives 0. A dialog of an ended run is
    // never answered, so nothing is discarded after the end.
    showMessageBox: async (window: BrowserWindow, { title }: { title: string }) =>
      run.isOver ? never() : { response: onAsked(title, window) ? 1 : 0 },
    showSaveDialog: async (_window: BrowserWindow, { defaultPath }: { defaultPath: string }) => ({
      canceled: false,
      filePath: defaultPath,
    }),
  });
  Object.assign(shell.shell, { showItemInFolder() {} });

  const { hostLog } = await import('../../hostLog');
  Object.assign(hostLog, { error: onLogged, warn: onLogged });
  const [{ registerCaptureIpcHandlers }, downloads, state, person, editors, { fromPage }] = await Promise.all([
    import('../installScreencaptureHandlers'),
    import('../../downloads/installDownloadHandlers'),
    import('../../startup/hostState'),
    import('../../signedInUserKey'),
    import('../editor/editorWindows'),
    import('../../testing/fromPage'),
  ]);
  const mainWindow = new shell.BrowserWindow({ title: 'main' });
  state.hostState.mainWindow = mainWindow as never;
  registerCaptureIpcHandlers(state.getMainWindow);
  downloads.installDownloadHandlers();
  // Listeners run in the order in which they were added, so this one sees whether an earlier one
  // has refused. A refused quit must not mark the app as quitting.
  shell.app.on('before-quit', (event) => {
    if (!event.defaultPrevented) state.setIsQuitting(true);
  });
  shell.app.emit('ready');

  // Sends a request from a window to the host. It checks for the end both before the request and
  // after it, because the run or the window may end while the host works. A failure is passed on
  // only if the window is still there.
  const ask = async (window: BrowserWindow, channel: string, ...values: unknown[]) => {
    // As in Electron, a page that has closed never receives a response.
    const isGone = () => run.isOver || window.destroyed;
    if (isGone()) return never();
    const response = await fromPage(window, channel, ...structuredClone(values)).catch((failure) => {
      if (isGone()) return never();
      throw failure;
    });
    return isGone() ? never() : structuredClone(response);
  };
  // Completes the emitter that the page gets as `ipcRenderer`. Its requests come from the main
  // window; those of editor windows go through `editorBridge`.
  Object.assign(main, {
    invoke: (channel: string, ...values: unknown[]) => ask(mainWindow, channel, ...values),
    // Most messages that the page sends are for parts of the host that this test doesn't load. The resulting errors are
    // ignored.
    send: (channel: string, ...values: unknown[]) => void ask(mainWindow, channel, ...values).catch(() => {}),
  });
  Object.assign(mainWindow.webContents, {
    send: (channel: string, ...values: unknown[]) => {
      if (!run.isOver) main.emit(channel, {}, ...structuredClone(values));
    },
  });
  // Loaded in advance, because the simulated clock must not advance while modules load.
  const { DownloadItem } = await import('../../../desktop/windows/session/DownloadItem');
  const files = await import('node:fs/promises');
  return { shell, ask, forget, person, mainWindow, DownloadItem, files, manager: editors.getEditorWindowManager() };
}

type Host = Awaited<ReturnType<typeof loadHost>>;

/**
 * Call this after `loadHost`, without resetting the modules in between. The page's modules must
 * find the mocks registered there.
 */
async function loadPage(host: Host, { onTold, onLogged }: Surroundings) {
  const { KV } = await import('../../../renderer/foundation/KV');
  const [{ ipcNamespace }, { screencaptureNamespace }] = await Promise.all([
    import('../../../bridge/ipcNamespace'),
    import('../../../bridge/screencaptureNamespace'),
  ]);
  const logger = { error: onLogged, warn: onLogged, info() {}, debug() {} };
  Object.assign(KV, { api: undefined, logger, isOnFocus: true, isServerDown: false, AppConf: undefined });
  const { store } = await import('../../../renderer/foundation/store/store');
  // Gathers the exports in one object, in which a later module wins if two share a name. Spreading
  // `store` itself provides `page.dispatch` and `page.getState`.
  const page = {
    KV,
    ...(await import('../../../renderer/composer/unsent/composerDb')),
    ...store,
    ...(await import('../../../renderer/auth/authSlice')),
    ...(await import('../../../renderer/foundation/session/sessionLife')),
    ...(await import('../../../renderer/recorder/hostRequests')),
    ...(await import('../../../renderer/recorder/resumePendingJobs')),
    ...(await import('../../../renderer/recorder/recorderSlice')),
    ...(await import('../../../renderer/recorder/cloud/downloadRecordingAsync')),
    ...(await import('../../../renderer/screencapture/engine/recoverRecordings')),
    ...(await import('../../../renderer/screencapture/engine/useVideoRecorder')),
    ...(await import('../../../renderer/screencapture/clips/recording/useOpenFinishedRecordings')),
    ...(await import('../../../renderer/screencapture/clips/recording/guardedRecordingStart')),
    ...(await import('../../../renderer/screencapture/clips/stills/runStillCapture')),
    ...(await import('../../../renderer/screencapture/testMedia')),
  };
  const clipboard = { writeText() {} };
  Object.assign(KV, { api: { ipc: ipcNamespace, screencapture: screencaptureNamespace, clipboard } });
  ipcNamespace.on(channels.recorderUploadRequested, (request) => void page.dispatch(page.handleUploadRequest(request)));
  ipcNamespace.on(
    channels.recorderSendToChatRequested,
    (request) => void page.dispatch(page.handleSendRequest(request)),
  );
  ipcNamespace.on('downloadFileError', (reason) => onTold(`download failed: ${reason}`));
  receiveVideos(host);
  return page;
}

type Page = Awaited<ReturnType<typeof loadPage>>;

/** Simulates how Chromium downloads a file: it writes the file under a temporary name and then renames it. */
function receiveVideos({ shell, DownloadItem, files: { mkdir, writeFile } }: Host): void {
  const videos = new Map<string, Blob>();
  // Extends the existing `URL` instead of replacing it, so `new URL()` still works.
  vi.stubGlobal(
    'URL',
    Object.assign(URL, {
      createObjectURL(video: Blob) {
        const address = `blob:${crypto.randomUUID()}`;
        videos.set(address, video);
        return address;
      },
      revokeObjectURL: (address: string) => videos.delete(address),
    }),
  );
  // Takes the video from the map before the first `await`, so the page may revoke the address
  // right after the click. Each client sets its own implementation, so clicks go to the host
  // loaded last.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(async function (this: HTMLAnchorElement) {
    const video = videos.get(this.href) as Blob;
    const start = { guid: crypto.randomUUID(), url: this.href, suggestedFilename: this.download, frameId: '' };
    const item = new DownloadItem(start, '');
    shell.session.defaultSession.emit('will-download', {}, item);
    const folder = shell.app.getPath('browser');
    const writing = join(folder, start.guid);
    await mkdir(folder, { recursive: true });
    const size = { guid: start.guid, receivedBytes: video.size, totalBytes: video.size };
    // A failed write, for example on a full disk, becomes a cancelled download. Nothing awaits the
    // click, so an error thrown here would be an unhandled rejection.
    const state = await writeFile(writing, Buffer.from(await video.arrayBuffer())).then(
      () => 'completed' as const,
      () => 'canceled' as const,
    );
    await item.onProgress({ ...size, state }, writing);
  });
}

type Recorder = ReturnType<Page['useVideoRecorder']> & { saveUnsaved: (() => Promise<void>) | null };

interface PanelProps {
  page: Page;
  media: ReturnType<Page['fakeMedia']>['media'];
  onTold: (text: string) => void;
  /** Called whenever `Panel` renders. */
  onDrawn: (recorder: Recorder, controls: never) => void;
}

/** Runs the recording code of the recorder panel, without its buttons. */
function Panel({ page, media, onTold, onDrawn }: PanelProps) {
  const recorder = page.useVideoRecorder(media);
  const replyTarget = useRef(null);
  const [wishes] = useState(page.noPendingCommands);
  const settings = { format: 'png', filenameTemplate: 'video' };
  const engine = { ...recorder, settings, loadHistoryFromDisk: async () => {} };
  const props = { uploadAllowed: true, onKeepAlive() {} };
  // Holds just the parts listed here, with some callbacks that do nothing. The cast hides missing
  // ones from the compiler, so a hook that needs another part fails only when it runs.
  const controls = { engine, props, replyTarget, showPanelError: onTold, setError() {}, setBusy() {} } as never;
  const saveUnsaved = page.useOpenFinishedRecordings(controls, wishes, () => {});
  onDrawn({ ...recorder, saveUnsaved }, controls);
  return null;
}

/**
 * Renders into an element outside the document. `onDrawn` writes into the same `panel` object on
 * each render, so whoever holds it sees the latest recorder. Until the first render, `recorder` is
 * null despite its type.
 */
function openPanel(page: Page, onTold: (text: string) => void) {
  const { media, recorders } = page.fakeMedia();
  const panel = { recorders, recorder: null as unknown as Recorder, controls: null as never };
  const root = createRoot(document.createElement('div'));
  const onDrawn = (recorder: Recorder, controls: never) => void Object.assign(panel, { recorder, controls });
  root.render(createElement(Panel, { page, media, onTold, onDrawn }));
  return { panel, close: () => root.unmount() };
}

/** Starts the simulated app. Call `quit` or `kill` to end it. */
export async function startClient(surroundings: Surroundings) {
  const { onTold } = surroundings;
  const run: ClientRun = { isOver: false };
  const host = await loadHost(run, surroundings);
  const page = await loadPage(host, surroundings);
  const { shell, ask, manager, person } = host;
  let open: ReturnType<typeof openPanel> | null = null;

  const end = () => {
    run.isOver = true;
    // Read before the timers are cleared, because that changes the clock. The next client starts a
    // second later: an end at 5000 sets the time to 6000, so time never runs backwards between
    // runs.
    const now = Date.now();
    vi.clearAllTimers();
    // `clearAllTimers` also resets the simulated clock, so the time must be set again.
    vi.setSystemTime(now + 1000);
    host.forget();
    // `splice(0)` also empties the list, so the next client starts without the listeners of this
    // one.
    for (const stopListening of listeners.splice(0)) stopListening();
  };
  const editors = () => manager.liveSessions() as unknown as TestEditor[];

  return {
    run,
    page,
    manager,
    editors,
    /** The recorder panel. Null while nobody is signed in, and while the app quits. */
    get panel() {
      return open?.panel.recorder && !host.mainWindow.destroyed ? open.panel : null;
    },

    // The order matters: the account key is read after the credentials are in the store, and the
    // host learns it before unfinished recordings and jobs are resumed. If somebody is signed in,
    // call `signOut` first, because `open` is overwritten without closing the old panel.
    signIn(who: Person, sessionId: string): void {
      const { dispatch } = page;
      const session = { domain: MEMORY_HOST, SessionId: sessionId, UserID: String(who.id) };
      for (const [key, value] of Object.entries(session)) localStorage.setItem(key, value);
      const credentials = { sessionId, isLoggedIn: true, domain: MEMORY_HOST, currentUserId: who.id };
      dispatch(page.authSliceActions.setCredentials(credentials));
      dispatch(page.featureEnabledSet(true));
      const capabilities = { upload: true, sendToChat: true } as never;
      dispatch(page.configLoaded({ settings: null, preferences: null, capabilities }));
      open = openPanel(page, onTold);
      page.KV.AppConf = undefined;
      person.setSignedInUser(page.currentAccountKey());
      // Not awaited, so recovery is still under way when `signIn` returns. Let simulated time pass
      // before checking its results.
      void page.recoverRecordings();
      dispatch(page.resumePendingJobs());
    },
    signOut(): void {
      page.dispatch(page.authSliceActions.logout());
      page.endSession();
      // In the real app, the sign-in page dispatches this action after the sign-out.
      setTimeout(() => !run.isOver && page.dispatch({ type: 'navigation/resetStates' }), 50);
      localStorage.removeItem('UserID');
      page.KV.AppConf = undefined;
      person.setSignedInUser(null);
      open?.close();
      open = null;
    },

    // Gives an editor the calls that it would make through its own window. Saving returns the
    // host's response, while the other calls don't wait for one. Methods not listed here are
    // undefined despite the cast.
    editorBridge(window: BrowserWindow): ClipsEditorBridge {
      return {
        saveImage: (request) => ask(window, channels.saveImageToDefaultPath, request),
        saveVideo: (request) => ask(window, channels.saveVideoToDefaultPath, request),
        setDirty: (isDirty) => void ask(window, channels.editorDirtyChanged, isDirty),
        keepDraft: (draft) => void ask(window, editorDraftChannel, draft),
        notifySaved: (notice) => void ask(window, channels.editorSaved, notice),
      } as Partial<ClipsEditorBridge> as ClipsEditorBridge;
    },

    kill: end,
    /** Returns false if the app stays open, for example because of unsaved work. */
    quit(): boolean {
      // Emits an event that listeners can cancel, as in Electron. `preventDefault` changes the
      // same object that is read afterwards, so only a synchronous refusal counts.
      const isRefused = (step: string) => {
        const event = {
          defaultPrevented: false,
          preventDefault: () => Object.assign(event, { defaultPrevented: true }),
        };
        shell.app.emit(step, event);
        return event.defaultPrevented;
      };
      if (isRefused('before-quit')) return false;
      // Goes over a copy, because closing a window can change the list. `every` stops at the first
      // window that refuses; windows closed before it stay closed, although the app goes on
      // running.
      const areClosed = shell.BrowserWindow.all.slice().every((window) => window.close());
      if (!areClosed || isRefused('will-quit')) return false;
      end();
      return true;
    },
    // Sets what happens when the app itself calls `quit` or `exit`. The caller decides how to
    // quit, while `exit` ends the run at once, without asking listeners or windows.
    onQuitAgain(quit: () => void): void {
      Object.assign(shell.app, { quit, exit: end });
    },
  };
}

export type TestClient = Awaited<ReturnType<typeof startClient>>;
