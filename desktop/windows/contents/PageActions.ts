import { EventEmitter } from 'node:events';
import type { Protocol } from 'devtools-protocol';
import type { NativeImage } from 'electron';
import { nativeImage } from '../../app/nativeImage';
import type { DevToolsSession } from '../chromium/DevToolsConnection';
import { evaluate } from './evaluate';
import { showDevTools } from './showDevTools';

/**
 * Lets the host act in a page: run scripts, take screenshots, simulate input, edit, zoom and open the developer tools.
 */
export abstract class PageActions extends EventEmitter {
  /** Resolves when the window is open and its page can receive commands. */
  protected abstract readonly attached: Promise<DevToolsSession>;
  protected browser: DevToolsSession | null = null;
  protected targetId = '';
  protected zoomFactor = 1;
  private toolsId: string | null = null;

  /**
   * Calls `work` when the page can receive commands. Several calls keep their order. Does nothing if the page has
   * failed to open.
   */
  protected withPage(work: (page: DevToolsSession) => unknown): void {
    this.attached.then(work).catch(() => {});
  }

  protected tell: DevToolsSession['tell'] = (...command) => this.withPage((page) => page.tell(...command));

  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    return evaluate(await this.attached, code, userGesture);
  }

  async capturePage(area?: { x: number; y: number; width: number; height: number }): Promise<NativeImage> {
    const page = await this.attached;
    const clip = area ? { clip: { ...area, scale: 1 } } : {};
    const { data } = await page.send('Page.captureScreenshot', { format: 'png', ...clip });
    return nativeImage.createFromBuffer(Buffer.from(data, 'base64')) as unknown as NativeImage;
  }

  /** Ignores the user's clicks and keys, for example while a dialog is open. */
  ignoreInput(on: boolean): void {
    this.tell('Input.setIgnoreInputEvents', { ignore: on });
  }

  async insertText(text: string): Promise<void> {
    await (await this.attached).send('Input.insertText', { text });
  }

  /**
   * Runs one of Chromium's editing commands. Chromium accepts them only as a part of a key event, so this sends a key
   * event without a key.
   */
  private edit(command: string): void {
    this.tell('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] });
  }
  cut = (): void => this.edit('cut');
  copy = (): void => this.edit('copy');
  paste = (): void => this.edit('paste');
  pasteAndMatchStyle = (): void => this.edit('pasteAndMatchStyle');
  selectAll = (): void => this.edit('selectAll');
  replaceMisspelling(word: string): void {
    // Moves the cursor into the misspelled word. If the cursor stayed at the beginning of the word, the next command
    // would jump to the previous word.
    this.edit('moveForward');
    this.edit('moveWordBackward');
    this.edit('moveWordForwardAndModifySelection');
    void this.insertText(word);
  }

  setZoomFactor(factor: number): void {
    this.zoomFactor = factor;
    void this.executeJavaScript(`document.documentElement.style.zoom = ${Number(factor)}`).catch(() => {});
  }
  setZoomLevel = (level: number): void => this.setZoomFactor(1.2 ** level);
  getZoomLevel = (): number => Math.log(this.zoomFactor) / Math.log(1.2);

  setBackgroundColor(color: Protocol.DOM.RGBA | null): void {
    this.tell('Emulation.setDefaultBackgroundColorOverride', color ? { color } : {});
  }

  openDevTools(_options?: object): void {
    this.withPage(async () => {
      const { browser } = this;
      if (!browser) return;
      const isNew = !this.toolsId;
      const { targetId } = await browser.send('Target.openDevTools', { targetId: this.targetId });
      this.toolsId = targetId;
      if (isNew) await showDevTools(browser, targetId);
    });
  }
  toggleDevTools(): void {
    if (this.toolsId) this.browser?.tell('Target.closeTarget', { targetId: this.toolsId });
    else this.openDevTools();
  }
  protected onTargetDestroyed = ({ targetId }: { targetId: string }): void => {
    if (targetId === this.toolsId) this.toolsId = null;
  };
}
