import type { Protocol } from 'devtools-protocol';
import { app } from '../../app/app';
import { ChromiumProcess } from '../chromium/ChromiumProcess';
import type { DevToolsSession } from '../chromium/DevToolsConnection';
import { type OpenedWindow, WindowPool } from '../chromium/WindowPool';
import { createEvent } from '../createEvent';

interface Running {
  chromium: ChromiumProcess;
  windows: WindowPool;
}

interface BrowserParts {
  profileFolder: string;
  /**
   * True for the default session, whose browser runs as long as the app. The browsers of other sessions run only while
   * they are needed.
   */
  isDefault: boolean;
  spellingLanguages(): readonly string[];
  /** Called when the browser has started, but before its first window opens. */
  onStarted(browser: DevToolsSession, chromium: ChromiumProcess): Promise<unknown>;
}

const IDLE_TIME = 60_000;

/**
 * Starts the Chromium of a session when it is needed. Ends it when it is no longer used, except for the default
 * session.
 */
export class SessionBrowser {
  private running: Promise<Running> | null = null;
  private openWindows = 0;
  /**
   * Chromium deletes session cookies when it ends, but they must last until the app quits. So they are kept here while
   * Chromium isn't running.
   */
  private sessionCookies: Protocol.Network.Cookie[] = [];

  constructor(private readonly parts: BrowserParts) {}

  get isRunning(): boolean {
    return this.running !== null;
  }

  start(): Promise<Running> {
    if (!this.running) {
      const running = this.launch();
      this.running = running;
      running.catch(() => {
        this.running = null;
      });
    }
    return this.running;
  }

  private async launch(): Promise<Running> {
    const { profileFolder, isDefault, spellingLanguages, onStarted } = this.parts;
    const switches = app.commandLine.toArguments();
    const options = {
      profileFolder,
      dumpFolder: app.getPath('crashDumps'),
      isHeadless: process.platform === 'linux' && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY,
      windowClass: app.getName(),
      // Chromium listens on the port of `--remote-debugging-port`. Two browsers can't share a port, so only the default
      // session's browser gets this switch.
      switches: switches.filter((each) => isDefault || !each.startsWith('--remote-debugging-port')),
    };
    const chromium = await ChromiumProcess.start(options, spellingLanguages());
    chromium.once('exit', (exitCode, isExpected) => {
      this.running = null;
      const details = { type: 'Browser', reason: 'crashed', exitCode: exitCode ?? -1 };
      if (!isExpected) app.emit('child-process-gone', createEvent(), details);
    });
    await onStarted(chromium.browser, chromium);
    if (this.sessionCookies.length > 0) {
      const cookies = this.sessionCookies.splice(0).map(({ expires: _never, ...cookie }) => cookie);
      await chromium.browser.send('Storage.setCookies', { cookies });
    }
    return { chromium, windows: new WindowPool(chromium, isDefault) };
  }

  async browser(): Promise<DevToolsSession> {
    return (await this.start()).chromium.browser;
  }

  async openWindow(): Promise<OpenedWindow> {
    this.openWindows++;
    const window = await (await this.start()).windows.take();
    window.session.once('disconnected', () => {
      this.openWindows--;
      if (!this.parts.isDefault) setTimeout(() => void this.rest().catch(() => {}), IDLE_TIME).unref();
    });
    return window;
  }

  /**
   * Returns the page of the hidden spare window. Some DevTools commands concern the whole browser, but can only be sent
   * to a page.
   */
  async anyPage(): Promise<DevToolsSession> {
    return (await (await this.start()).windows.peek()).session;
  }

  /** Ends the browser, so that the session's files can be deleted. Returns false if a window is still open. */
  async stopUnused(): Promise<boolean> {
    if (this.openWindows > 0) return false;
    await this.stop();
    return true;
  }

  private async rest(): Promise<void> {
    if (this.openWindows > 0 || !this.running) return;
    const { cookies } = await (await this.browser()).send('Storage.getCookies', {});
    this.sessionCookies = cookies.filter(({ session }) => session);
    await this.stop();
  }

  /**
   * Called when the session's data is deleted. Otherwise, the cookies in `sessionCookies` would return when the browser
   * starts again.
   */
  forgetCookies(): void {
    this.sessionCookies = [];
  }

  async stop(): Promise<void> {
    const running = await this.running?.catch(() => null);
    await running?.chromium.stop();
  }
}
