import { nativeTheme } from '../../app/nativeTheme';
import type { OpenedWindow } from '../../windows/chromium/WindowPool';
import { session } from '../../windows/session';
import type { NativeWindow } from '../../x11/NativeWindow';
import { type PageLink, startPageLink } from './startPageLink';

export interface PageSource {
  title: string;
  style: string;
  body: string;
  /** Starts the page. This function is passed to the page as a string, so it can't use imports or closures. */
  start: (link: PageLink) => void;
}

/** Functions of the host that the page can call. */
export type HostFunctions = Record<string, (...values: never[]) => unknown>;

const BINDING = 'postToHost';

function documentOf({ title, style, body, start }: PageSource): string {
  const script = `const link = (${startPageLink})(); (${start})(link); link.ask('ready');`;
  const safeTitle = title.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
  return `<!doctype html><meta charset="utf-8"><title>${safeTitle}</title><style>${style}</style>${body}<script>${script}</script>`;
}

/**
 * A window for the app's own menus and dialogs. It isn't a `BrowserWindow`, so it doesn't keep the app running. It
 * stays hidden until `native.show` is called.
 */
export class ShellPage {
  private constructor(private readonly window: OpenedWindow) {}

  static async open(source: PageSource, hostFunctions: HostFunctions = {}): Promise<ShellPage> {
    const page = new ShellPage(await session.defaultSession.openWindow());
    await page.load(source, hostFunctions);
    return page;
  }

  get native(): NativeWindow {
    return this.window.native;
  }

  private async load(source: PageSource, hostFunctions: HostFunctions): Promise<void> {
    const { session: page } = this.window;
    const isReady = new Promise<void>((resolve, reject) => {
      page.on('Runtime.bindingCalled', ({ name, payload }) => {
        if (name === BINDING) void this.handleRequest({ ...hostFunctions, ready: resolve }, payload);
      });
      page.once('disconnected', () => reject(new Error('The window was closed.')));
    });
    this.followTheme();
    // Waits until Chromium has confirmed both commands. `Page.navigate` can start a new process for the page, and
    // commands that are still pending would be lost.
    await Promise.all([page.send('Runtime.enable'), page.send('Runtime.addBinding', { name: BINDING })]);
    const text = Buffer.from(documentOf(source)).toString('base64');
    page.tell('Page.navigate', { url: `data:text/html;charset=utf-8;base64,${text}` });
    await isReady;
  }

  private async handleRequest(hostFunctions: HostFunctions, request: string): Promise<void> {
    const [id, name, values] = JSON.parse(request) as [number, string, never[]];
    const result = await Promise.resolve()
      .then(() => hostFunctions[name]?.(...values))
      .then(
        (value) => [id, value ?? null],
        (error: Error) => [id, null, error.message],
      );
    this.tell(`respondToPage(...${JSON.stringify(result)})`);
  }

  private tell(expression: string): void {
    this.window.session.tell('Runtime.evaluate', { expression, silent: true });
  }

  private followTheme(): void {
    const apply = () => {
      const value = nativeTheme.shouldUseDarkColors ? 'dark' : 'light';
      this.window.session.tell('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-color-scheme', value }] });
    };
    apply();
    nativeTheme.on('updated', apply);
    this.onClosed(() => nativeTheme.off('updated', apply));
  }

  async call<Result = void>(name: string, ...values: unknown[]): Promise<Result> {
    const { result } = await this.window.session.send('Runtime.evaluate', {
      expression: `callPage(${JSON.stringify(name)}, ${JSON.stringify(values)})`,
      awaitPromise: true,
      returnByValue: true,
      silent: true,
    });
    return result.value as Result;
  }

  get isOpen(): boolean {
    return this.window.session.isConnected;
  }

  onClosed(listener: () => void): void {
    if (this.isOpen) this.window.session.once('disconnected', listener);
    else listener();
  }

  close(): void {
    this.window.browser.tell('Target.closeTarget', { targetId: this.window.targetId });
  }
}
