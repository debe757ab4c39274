import { once } from 'node:events';
import { setTimeout as delay } from 'node:timers/promises';
import type { OpenedWindow } from '../chromium/WindowPool';
import { createEvent } from '../createEvent';
import type { WebContents } from '../WebContents';
import { waitAtMost } from './waitAtMost';

/**
 * Milliseconds for a page to close or to refuse this. If it does neither, for example because it hangs, it is closed by
 * force.
 */
const LONGEST_GOODBYE = 3000;
const LONGEST_REPORT = 500;
/**
 * Milliseconds to wait for `close-asked`, which means that the user has clicked the window's close button. This event
 * can arrive a little later than Chromium's `beforeunload` dialog.
 */
const LONGEST_DELAY = 300;

/**
 * Closes a page, unless its `beforeunload` prevents this. Chromium doesn't tell the host when the user clicks the
 * window's close button, so the bridge keeps the page open and asks the host first.
 */
export class PageClosing {
  isUnderWay = false;
  result: Promise<boolean> = Promise.resolve(true);
  private isAskedByPerson = false;
  /**
   * True while the page reloads. Chromium then asks whether the page may close, just as after a click on the window's
   * close button. This value tells the two cases apart.
   */
  private isReloading = false;

  constructor(
    private readonly contents: WebContents,
    private readonly opened: Promise<OpenedWindow>,
    private readonly closeWindow: () => void,
  ) {
    contents.on('close-asked', () => {
      this.isAskedByPerson = true;
    });
    opened
      .then(({ session: page }) => {
        page.on('Page.frameStartedNavigating', ({ navigationType }) => {
          this.isReloading = navigationType.startsWith('reload');
        });
        page.on('Page.frameNavigated', () => {
          this.isReloading = false;
        });
        page.on('Page.javascriptDialogOpening', ({ type }) => {
          if (type === 'beforeunload') void this.answerDialog();
          else if (!process.env.DISPLAY) page.tell('Page.handleJavaScriptDialog', { accept: true });
        });
      })
      .catch(() => {});
  }

  private async answerDialog(): Promise<void> {
    const { session: page } = await this.opened;
    if (!this.isUnderWay && !this.isAskedByPerson) await waitAtMost(LONGEST_DELAY, once(this.contents, 'close-asked'));
    if (this.isAskedByPerson) {
      this.isAskedByPerson = false;
      if (this.contents.isSentAway || this.isReloading)
        return page.tell('Page.handleJavaScriptDialog', { accept: true });
      await page.send('Page.handleJavaScriptDialog', { accept: false }).catch(() => {});
      this.closeWindow();
      return;
    }
    const event = createEvent();
    this.contents.emit('will-prevent-unload', event);
    page.tell('Page.handleJavaScriptDialog', { accept: event.defaultPrevented });
    if (!event.defaultPrevented) this.contents.emit('unload-refused');
  }

  /** Closes the page. Resolves with false when the page prevents this. */
  close(): Promise<boolean> {
    this.isUnderWay = true;
    this.result = this.run().finally(() => {
      this.isUnderWay = false;
    });
    return this.result;
  }

  private async run(): Promise<boolean> {
    // If the browser couldn't open the window, it can't close the window either. The page then counts as closed, so
    // that the app can quit.
    const opened = await Promise.race([this.opened, delay(LONGEST_GOODBYE, null, { ref: false })]);
    if (!opened || this.contents.isCrashed()) return this.closeAtOnce();
    const { session: page } = opened;
    await this.contents.releaseDocument();
    return new Promise((resolve) => {
      const timer = setTimeout(() => {
        this.closeAtOnce();
        // If the browser hangs, it never reports that the page has closed. So after a moment, the page counts as
        // closed.
        setTimeout(() => settle(true), LONGEST_REPORT);
      }, LONGEST_GOODBYE);
      const settle = (hasClosed: boolean) => {
        clearTimeout(timer);
        resolve(hasClosed);
      };
      this.contents.once('destroyed', () => settle(true));
      this.contents.once('unload-refused', () => settle(false));
      page.tell('Page.close');
    });
  }

  closeAtOnce(): true {
    this.opened.then(({ browser, targetId }) => browser.tell('Target.closeTarget', { targetId })).catch(() => {});
    return true;
  }
}
