import { spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { windowLifecycle } from '../lifecycle';
import { CommandLine } from './commandLine';
import { becomeLinkHandler, isLinkHandler } from './linkHandler';
import { hasLoginItem, type LoginItemSettings, writeLoginItem } from './loginItem';
import { ApplicationPaths } from './paths';
import { type SecondLaunch, SingleInstance } from './singleInstance';

interface Manifest {
  name?: string;
  productName?: string;
  version?: string;
}

/** An event that a listener can refuse. */
export function refusableEvent() {
  return {
    defaultPrevented: false,
    preventDefault() {
      this.defaultPrevented = true;
    },
  };
}

class Application extends EventEmitter {
  readonly commandLine = new CommandLine();
  readonly isPackaged = process.env.DESKTOP_PACKAGED === 'true';
  /** The dock is macOS's. */
  readonly dock = undefined;
  userAgentFallback = '';

  private readonly paths = new ApplicationPaths(() => this.getName());
  private readonly becameReady = new Promise<void>((resolve) => this.once('ready', () => resolve()));
  private ready = false;
  private quitting = false;
  private instance: SingleInstance | null = null;
  private handingOver: Promise<void> = Promise.resolve();
  private relaunchCommand: { execPath: string; args: string[] } | null = null;
  private applicationFolder = process.cwd();
  private manifest: Manifest = {};
  private name = '';
  private badgeCount = 0;
  private acceleration = true;

  constructor() {
    super();
    // Every window and feature listens to quit.
    this.setMaxListeners(0);
    this.openFolder(process.cwd());
  }

  /** The launcher names the folder that holds the application's `package.json`. */
  openFolder(folder: string): void {
    this.applicationFolder = folder;
    const file = join(folder, 'package.json');
    this.manifest = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {};
  }

  /** Begins the application's life, once its own program has been loaded. */
  async start(): Promise<void> {
    if (this.ready || this.quitting) return;
    process.on('SIGINT', () => this.endBySignal());
    process.on('SIGTERM', () => this.endBySignal());
    this.emit('will-finish-launching');
    void windowLifecycle()?.prepare();
    await Promise.resolve();
    if (this.quitting) return;
    this.ready = true;
    this.emit('ready', {}, {});
  }

  /** A second signal means that the person won't wait for an orderly end. */
  private endBySignal(): void {
    if (this.quitting) this.exit(1);
    else this.quit();
  }

  isReady = (): boolean => this.ready;
  whenReady = (): Promise<void> => this.becameReady;

  /** Called by the windows when the last of them has closed. */
  lastWindowClosed(): void {
    if (this.quitting) return;
    if (!this.emit('window-all-closed')) this.quit();
  }

  /** Every step can be refused: by a listener, or by a window that stays open. */
  quit(): void {
    if (this.quitting) return;
    this.quitting = true;
    void this.runQuit().then((ends) => {
      if (!ends) this.quitting = false;
    });
  }

  private async runQuit(): Promise<boolean> {
    if (!this.refused('before-quit')) {
      const allClosed = (await windowLifecycle()?.closeAll()) ?? true;
      if (allClosed && !this.refused('will-quit')) {
        await this.handingOver;
        await this.end(0);
        return true;
      }
    }
    return false;
  }

  private refused(step: 'before-quit' | 'will-quit'): boolean {
    const event = refusableEvent();
    this.emit(step, event);
    return event.defaultPrevented;
  }

  private async end(code: number): Promise<void> {
    this.emit('quit', {}, code);
    this.instance?.release();
    await windowLifecycle()?.endProcesses();
    if (this.relaunchCommand) {
      const { execPath, args } = this.relaunchCommand;
      spawn(execPath, args, { detached: true, stdio: 'ignore' }).unref();
    }
    process.exit(code);
  }

  exit(code = 0): void {
    this.quitting = true;
    void this.end(code);
  }

  relaunch(options: { args?: string[]; execPath?: string } = {}): void {
    const own = process.env.DESKTOP_LAUNCHER ? [process.env.DESKTOP_LAUNCHER] : [];
    this.relaunchCommand = {
      execPath: options.execPath ?? process.execPath,
      args: options.execPath ? (options.args ?? []) : [...own, ...(options.args ?? process.argv.slice(1))],
    };
  }

  requestSingleInstanceLock(additionalData: unknown = {}): boolean {
    this.instance ??= new SingleInstance(this.getPath('userData'));
    const onSecondLaunch = ({ argv, workingDirectory, additionalData: data }: SecondLaunch) =>
      this.emit('second-instance', {}, argv, workingDirectory, data);
    if (this.instance.request(onSecondLaunch)) return true;
    const launch = { argv: process.argv, workingDirectory: process.cwd(), additionalData };
    this.handingOver = this.instance.handOver(launch);
    return false;
  }

  hasSingleInstanceLock = (): boolean => this.instance?.isHeld ?? false;

  releaseSingleInstanceLock(): void {
    this.instance?.release();
    this.instance = null;
  }

  getPath = (name: string): string => this.paths.get(name);
  setPath = (name: string, path: string): void => this.paths.set(name, path);
  getAppPath = (): string => this.applicationFolder;
  getVersion = (): string => this.manifest.version ?? '0.0.0';
  getName = (): string => this.name || this.manifest.productName || this.manifest.name || 'application';
  setName(name: string): void {
    this.name = name;
  }

  getLocale = (): string => Intl.DateTimeFormat().resolvedOptions().locale;
  getSystemLocale = (): string => this.getLocale();
  getLocaleCountryCode = (): string => new Intl.Locale(this.getLocale()).maximize().region ?? '';
  getPreferredSystemLanguages = (): string[] => {
    const named = (process.env.LANGUAGE || process.env.LC_ALL || process.env.LANG || '').split(':');
    const languages = named
      .map((code) => code.replace(/\..*/, '').replace('_', '-'))
      .filter((code) => /^[a-z]/.test(code));
    return languages.length > 0 ? languages : [this.getLocale()];
  };

  private ownCommand(): string[] {
    return [
      process.execPath,
      ...(process.env.DESKTOP_LAUNCHER ? [process.env.DESKTOP_LAUNCHER] : []),
      this.applicationFolder,
    ];
  }

  setLoginItemSettings(settings: LoginItemSettings): void {
    writeLoginItem(this.getPath('appData'), this.getName(), settings, this.ownCommand());
  }

  getLoginItemSettings(): { openAtLogin: boolean; executableWillLaunchAtLogin: boolean; wasOpenedAtLogin: boolean } {
    const openAtLogin = hasLoginItem(this.getPath('appData'), this.getName());
    return { openAtLogin, executableWillLaunchAtLogin: openAtLogin, wasOpenedAtLogin: false };
  }

  isDefaultProtocolClient = (scheme: string): boolean => isLinkHandler(this.getName(), scheme);
  setAsDefaultProtocolClient = (scheme: string, path?: string, args: string[] = []): boolean =>
    becomeLinkHandler(this.getName(), scheme, path ? [path, ...args] : this.ownCommand());

  setBadgeCount(count = 0): boolean {
    this.badgeCount = count;
    return false;
  }
  getBadgeCount = (): number => this.badgeCount;

  disableHardwareAcceleration(): void {
    this.acceleration = false;
    this.commandLine.appendSwitch('disable-gpu');
  }
  getGPUFeatureStatus = (): Record<string, string> => {
    const status = this.acceleration ? 'enabled' : 'disabled_software';
    return { gpu_compositing: status, video_decode: status };
  };
  getGPUInfo = async (): Promise<object> => ({ auxAttributes: {}, gpuDevice: [] });
  getAppMetrics = (): object[] => [];

  // What only Windows or macOS shows.
  setAppUserModelId(_id: string): void {}
  setAboutPanelOptions(_options: object): void {}
  setUserTasks = (): boolean => false;
  enableSandbox(): void {}
  hide(): void {}
  show(): void {}
  focus(): void {}
  isHidden = (): boolean => false;
  isEmojiPanelSupported = (): boolean => false;
}

export const app = new Application();

/** Beside the launcher's own file, for tools that look for the installation's folder. */
export const executableFolder = (): string => dirname(process.execPath);
