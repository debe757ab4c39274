/** The content of a page's notification. `id` identifies it in the page. */
export interface PageNotice {
  id: string;
  title: string;
  body: string;
  icon: string;
  silent: boolean;
  staysOpen: boolean;
}

/**
 * Creates the `Notification` class of a page. The host shows the notifications, because Chromium would add its own name
 * and a button for its settings. This function is passed to the page as a string, so it can't use imports or closures.
 */
export function createPageNotification(tell: (entry: 'showNotice' | 'closeNotice', args: unknown[]) => unknown) {
  const { Notification: Original } = window;
  const shown = new Map<string, EventTarget>();
  type Listener = ((event: Event) => unknown) | null;

  class PageNotification extends EventTarget {
    static readonly maxActions = 0;
    static get permission(): NotificationPermission {
      return Original.permission;
    }
    static requestPermission = (): Promise<NotificationPermission> => Original.requestPermission();

    onclick: Listener = null;
    onclose: Listener = null;
    onerror: Listener = null;
    onshow: Listener = null;
    readonly title: string;
    readonly body: string;
    readonly icon: string;
    readonly tag: string;
    readonly data: unknown;
    private readonly id = crypto.randomUUID();

    constructor(title: string, options: NotificationOptions = {}) {
      super();
      this.title = String(title);
      this.body = String(options.body ?? '');
      this.icon = options.icon ? new URL(options.icon, document.baseURI).href : '';
      this.tag = options.tag ?? '';
      this.data = options.data ?? null;
      for (const type of ['click', 'close', 'error', 'show'] as const) {
        this.addEventListener(type, (event) => this[`on${type}`]?.(event));
      }
      const { id, body, icon } = this;
      shown.set(id, this);
      const [silent, staysOpen] = [options.silent === true, options.requireInteraction === true];
      tell('showNotice', [{ id, title: this.title, body, icon, silent, staysOpen }]);
    }

    close(): void {
      tell('closeNotice', [this.id]);
    }
  }

  return {
    PageNotification,
    onEvent(id: string, type: string): void {
      shown.get(id)?.dispatchEvent(new Event(type));
      if (type === 'close' || type === 'error') shown.delete(id);
    },
  };
}
