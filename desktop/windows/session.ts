import { EventEmitter } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { app } from '../app/app';
import type { ChromiumProcess } from './chromium/ChromiumProcess';
import type { DevToolsSession } from './chromium/DevToolsConnection';
import type { OpenedWindow } from './chromium/WindowPool';
import { sendProxyLogin } from './session/askForLogin';
import { Cookies } from './session/Cookies';
import { cacheFolderOf } from './session/cacheFolderOf';
import { FileAccess } from './session/FileAccess';
import { defaultProfileOf, linkStorageFolders } from './session/linkStorageFolders';
import { findPage } from './session/livePages';
import { type PermissionHandler, Permissions } from './session/Permissions';
import { RequestInterceptor } from './session/RequestInterceptor';
import { resolveProxy } from './session/resolveProxy';
import { SessionBrowser } from './session/SessionBrowser';
import { SpellChecker } from './session/SpellChecker';
import { turnIntoWindow } from './session/turnIntoWindow';
import { WebRequest } from './session/WebRequest';
import { watchDownloads } from './session/watchDownloads';

interface GrantedStreams {
  /** A screen or window from `desktopCapturer`. */
  video?: { id: string };
  /** The system sound. Unlike in Electron, it can also be granted without `video`. */
  audio?: 'loopback';
}

type DisplayMediaHandler = (request: object, callback: (streams?: GrantedStreams | null) => void) => void;

/**
 * The cookies, storage and cache of a group of pages, in a separate profile folder. Each session has its own Chromium,
 * which starts when it is first needed.
 */
export class Session extends EventEmitter {
  readonly storagePath: string | null;
  readonly webRequest = new WebRequest(() => void this.interceptor?.update().catch(() => {}));
  readonly cookies = new Cookies(() => this.browser.browser());
  readonly fileAccess = new FileAccess();
  private readonly permissions = new Permissions();
  private displayMediaHandler: DisplayMediaHandler | null = null;
  private readonly spellChecker = new SpellChecker();
  private readonly profileFolder: string;
  private readonly browser: SessionBrowser;
  private interceptor: RequestInterceptor | null = null;
  private greeting: Promise<void> | null = null;

  constructor(private readonly partition: string) {
    super();
    const isKept = partition === '' || partition.startsWith('persist:');
    const name = encodeURIComponent(partition.replace('persist:', ''));
    const kept = name ? join(app.getPath('userData'), 'Partitions', name) : defaultProfileOf(app.getPath('userData'));
    this.profileFolder = isKept ? kept : mkdtempSync(join(tmpdir(), 'partition-'));
    this.storagePath = isKept ? this.profileFolder : null;
    this.fileAccess.allow(app.getAppPath());
    this.browser = new SessionBrowser({
      profileFolder: this.profileFolder,
      isDefault: partition === '',
      spellingLanguages: () => this.spellChecker.activeLanguages(),
      onStarted: (browser, chromium) => this.onStarted(browser, chromium),
    });
  }

  isPersistent = (): boolean => this.storagePath !== null;

  private async onStarted(browser: DevToolsSession, chromium: ChromiumProcess): Promise<void> {
    if (this.partition === '') linkStorageFolders(app.getPath('userData'));
    const interceptor = new RequestInterceptor({
      browser,
      findPage,
      webRequest: this.webRequest,
      fileAccess: this.fileAccess,
    });
    this.interceptor = interceptor;
    // `turnIntoWindow` fails if the page has already closed. Nothing needs to be done then.
    chromium.on('strayPage', (page) => turnIntoWindow(page, browser).catch(() => {}));
    watchDownloads(
      browser,
      () => app.getPath('downloads'),
      (event, item, frameId) => this.emit('will-download', event, item, findPage(frameId)),
    );
    await Promise.all([interceptor.update(), this.permissions.grantAll(browser)]);
  }

  async openWindow(): Promise<OpenedWindow> {
    const opened = await this.browser.openWindow();
    this.greeting ??= sendProxyLogin(opened.session).catch(() => {});
    await this.greeting;
    return opened;
  }

  /** Returns the proxy for an address, for example "PROXY name:port", or "DIRECT" if there is none. */
  resolveProxy = async (address: string): Promise<string> => resolveProxy(address);

  /** Starts the browser and opens a hidden spare window, so that the app's first window appears sooner. */
  async prepare(): Promise<void> {
    (await this.browser.start()).windows.prepare();
  }

  async stop(): Promise<void> {
    await this.browser.stop();
    if (!this.isPersistent()) rmSync(this.profileFolder, { recursive: true, force: true });
  }

  async clearCache(): Promise<void> {
    if (this.browser.isRunning) await (await this.browser.anyPage()).send('Network.clearBrowserCache');
    else this.removeFiles('Default/Cache');
  }

  async clearStorageData(): Promise<void> {
    // Chromium keeps deleted data in its files for some time. So if no window is open, the browser is stopped and the
    // files themselves are deleted.
    if (await this.browser.stopUnused()) {
      this.browser.forgetCookies();
      this.removeFiles('');
      return;
    }
    const page = await this.browser.anyPage();
    await page.send('Storage.clearDataForOrigin', { origin: '*', storageTypes: 'all' });
  }

  private removeFiles(name: string): void {
    for (const folder of [this.profileFolder, cacheFolderOf(this.profileFolder)]) {
      rmSync(join(folder, name), { recursive: true, force: true });
    }
  }

  /** Does nothing, because Chromium saves its data regularly and when it ends. */
  flushStorageData(): void {}

  setPermissionRequestHandler(handler: PermissionHandler | null): void {
    this.permissions.handler = handler;
  }
  setPermissionCheckHandler(_handler: unknown): void {}
  setDisplayMediaRequestHandler(handler: DisplayMediaHandler | null): void {
    this.displayMediaHandler = handler;
  }

  /**
   * Asks the host which screen or window a page may share. If the host has set no handler, the page may share nothing.
   */
  async grantDisplay(frame: unknown, securityOrigin: string, audioRequested: boolean): Promise<GrantedStreams> {
    const { displayMediaHandler: handler } = this;
    if (!handler) return {};
    const request = { frame, securityOrigin, videoRequested: true, audioRequested, userGesture: false };
    return (await new Promise<GrantedStreams | null | undefined>((resolve) => handler(request, resolve))) ?? {};
  }

  async askPermissions(page: unknown, url: string): Promise<void> {
    if (!this.permissions.handler) return;
    await this.permissions.askFor(await this.browser.browser(), page, url);
  }

  get availableSpellCheckerLanguages(): string[] {
    return this.spellChecker.available;
  }
  setSpellCheckerEnabled = (on: boolean): void => this.spellChecker.setEnabled(on);
  setSpellCheckerLanguages = (languages: string[]): void => this.spellChecker.setLanguages(languages);
  /** Returns suggestions for a misspelled word, for context menus. Electron has no such method. */
  correctionsOf = (word: string): Promise<string[] | null> => this.spellChecker.corrections(word);
  addWordToSpellCheckerDictionary = (word: string): boolean => this.spellChecker.addWord(word);
}

const sessions = new Map<string, Session>();

function fromPartition(partition: string): Session {
  let found = sessions.get(partition);
  if (!found) {
    found = new Session(partition);
    sessions.set(partition, found);
    app.emit('session-created', found);
  }
  return found;
}

export const session = {
  fromPartition,
  /** Created only on first use, because the host can change the folder for the app's data before that. */
  get defaultSession(): Session {
    return fromPartition('');
  },
};

export async function stopAllSessions(): Promise<void> {
  await Promise.all([...sessions.values()].map((each) => each.stop()));
}
