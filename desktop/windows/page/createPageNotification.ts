/** What a page's notification shows, and the name by which the page knows it. */
export interface PageNotice {
  id: string;
  title: string;
  body: string;
  icon: string;
  silent: boolean;
  staysOpen: boolean;
}

/**
 * The `Notification` of a page. The host shows it: Chromium would in its own name, with a button for its own settings.
 * The source text of this function runs in pages: it may use nothing from outside itself.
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
