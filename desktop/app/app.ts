import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { App, BrowserWindow } from 'electron';
import { createEvent } from '../windows/createEvent';
import { renewStorageLinks } from '../windows/session/linkStorageFolders';
import { ApplicationLifecycle } from './ApplicationLifecycle';
import { ApplicationPaths } from './ApplicationPaths';
import { CommandLine } from './CommandLine';
import { entryId } from './desktopEntry';
import { LinkHandler } from './LinkHandler';
import { showLauncherBadge } from './launcherBadge';
import { preferredLanguages, systemLocale } from './locale';
import { hasLoginItem, writeLoginItem } from './loginItem';
import { SingleInstance } from './SingleInstance';
import { startAfterExit } from './startAfterExit';

interface Manifest {
  name?: string;
  productName?: string;
  version?: string;
}

/** The part of Electron's `app` that this class must match, because the host also runs on Electron itself. */
type Promised = Pick<
  App,
  | 'isPackaged'
  | 'isReady'
  | 'whenReady'
  | 'quit'
  | 'exit'
  | 'relaunch'
  | 'requestSingleInstanceLock'
  | 'getPath'
  | 'setPath'
  | 'getAppPath'
  | 'getName'
  | 'getVersion'
  | 'getLocale'
  | 'getPreferredSystemLanguages'
  | 'isDefaultProtocolClient'
  | 'setAsDefaultProtocolClient'
  | 'setLoginItemSettings'
  | 'setBadgeCount'
>;

class Application extends ApplicationLifecycle implements Promised {
  readonly commandLine = new CommandLine();
  readonly isPackaged = process.env.DESKTOP_PACKAGED === 'true';
  /** The dock exists only on macOS. */
  readonly dock = undefined;

  private readonly paths = new ApplicationPaths(() => this.name);
  private readonly windows = new Set<BrowserWindow>();
  private instance: SingleInstance | null = null;
  private folder = '';
  private manifest: Manifest = {};
  /** The command that starts the app: Node.js with its options, and the launcher script. */
  private program: string[] = [process.execPath];
  private isAccelerated = true;

  constructor() {
    super();
    this.openFolder(process.cwd());
    this.on('browser-window-created', (_event, win: BrowserWindow) => {
      this.windows.add(win);
      win.once('closed', () => this.windows.delete(win));
    });
  }

  /** Reads the app's `package.json` from this folder. `launcher` is the script that starts the app. */
  openFolder(folder: string, launcher?: string): void {
    this.folder = folder;
    const file = join(folder, 'package.json');
    this.manifest = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {};
    if (launcher) this.program = [process.execPath, ...process.execArgv, launcher];
  }

  /** The command for desktop entries. It starts this app with its current data folder. */
  private get command(): string[] {
    const data = this.commandLine.getSwitchValue('data-folder');
    return [...this.program, this.folder, ...(data ? [`--data-folder=${data}`] : [])];
  }

  relaunch({ args = process.argv.slice(1), execPath = process.execPath } = {}): void {
    const [program = execPath, ...before] = execPath === process.execPath ? this.program : [execPath];
    startAfterExit(program, [...before, ...args]);
  }

  requestSingleInstanceLock(additionalData: Record<string, unknown> = {}): boolean {
    this.instance ??= new SingleInstance(
      this.getPath('userData'),
      async ({ argv, workingDirectory, additionalData: data }) => {
        await this.whenReady();
        this.emit('second-instance', createEvent(), argv, workingDirectory, data);
      },
      this.whenStaying,
    );
    const call = { argv: process.argv, workingDirectory: process.cwd(), additionalData };
    const isFirst = this.instance.request(call);
    // Only the first instance may change the data folder.
    if (isFirst) renewStorageLinks(this.getPath('userData'));
    return isFirst;
  }

  getPath = (name: string): string => this.paths.get(name);
  setPath = (name: string, path: string): void => this.paths.set(name, path);
  getAppPath = (): string => this.folder;
  getVersion = (): string => this.manifest.version ?? '0.0.0';

  get name(): string {
    return this.manifest.productName || this.manifest.name || 'application';
  }
  getName = (): string => this.name;

  getLocale = (): string => this.commandLine.getSwitchValue('lang') || systemLocale();
  getPreferredSystemLanguages = (): string[] => preferredLanguages();

  setLoginItemSettings({ openAtLogin = false, path, args = [] }: Parameters<App['setLoginItemSettings']>[0]): void {
    const command = [...(path ? [path] : this.command), ...args];
    writeLoginItem(this.getPath('appData'), this.name, openAtLogin ? command : null);
  }

  getLoginItemSettings = () => ({ openAtLogin: hasLoginItem(this.getPath('appData'), this.name) });

  private linkHandler = (scheme: string) => new LinkHandler(this.getPath('appData'), this.name, scheme);
  isDefaultProtocolClient = (scheme: string): boolean => this.linkHandler(scheme).isChosen;
  setAsDefaultProtocolClient = (scheme: string, path?: string, args: string[] = []): boolean =>
    this.linkHandler(scheme).choose(path ? [path, ...args] : this.command);

  setBadgeCount = (count = 0): boolean => showLauncherBadge(entryId(this.name), count);

  disableHardwareAcceleration(): void {
    this.isAccelerated = false;
    this.commandLine.appendSwitch('disable-gpu');
  }
  /**
   * Lists only the features that `disableHardwareAcceleration` has turned off, because Chromium's own status is not
   * available.
   */
  getGPUFeatureStatus = (): Record<string, string> =>
    this.isAccelerated ? {} : { gpu_compositing: 'disabled_software', video_decode: 'disabled_software' };

  /** Brings the application's first visible window to the front. */
  focus(): void {
    const first = [...this.windows].find((win) => win.isVisible());
    first?.focus();
  }

  // These functions do something only on Windows or macOS.
  setAppUserModelId(_id: string): void {}
  hide(): void {}
  show(): void {}
  isHidden = (): boolean => false;
}

export const app = new Application();
