import type { addSourceStreams } from './addSourceStreams';
import type { createPageNotification } from './createPageNotification';
import type { createWorldLink } from './createWorldLink';

/**
 * The page's part of the bridge. Gives the page the API that the bridge script exposes, and lets the host open new
 * windows. This function is passed to the page as a string, so it can't use imports or closures.
 */
export function startPageBridge(
  link: typeof createWorldLink,
  makeNotification: typeof createPageNotification,
  addStreams: typeof addSourceStreams,
  meetingName: string,
): void {
  function freeze(value: unknown): void {
    if (value === null || (typeof value !== 'object' && typeof value !== 'function') || Object.isFrozen(value)) return;
    if (ArrayBuffer.isView(value)) return;
    Object.freeze(value);
    for (const member of Object.values(value)) freeze(member);
  }

  function opensHere(name: string): boolean {
    if (/^_(self|parent|top)$/i.test(name)) return true;
    return name !== '' && document.querySelector(`iframe[name="${CSS.escape(name)}"]`) !== null;
  }

  function meet(event: Event): void {
    event.stopImmediatePropagation();
    const { call, entries } = link((event as MouseEvent).relatedTarget as EventTarget, 'page:', 'bridge:');

    entries.expose = (name: string, api: unknown) => {
      if (name in window) throw new Error('Cannot bind an API on top of an existing property on the window object');
      freeze(api);
      Object.defineProperty(window, name, { value: api, enumerable: true, writable: false, configurable: false });
    };

    entries.hideFocus = (on: boolean) => {
      if (on) document.hasFocus = () => false;
      else Reflect.deleteProperty(document, 'hasFocus');
    };

    if (window === window.top) addStreams(call);

    // Frames get no messages from the host, and insecure pages have no notifications. So neither of them gets our
    // `Notification` class.
    if (window === window.top && 'Notification' in window) {
      const { PageNotification, onEvent } = makeNotification(call);
      entries.noticeEvent = onEvent;
      Object.defineProperty(PageNotification, 'name', { value: 'Notification' });
      Object.defineProperty(window, 'Notification', { value: PageNotification, configurable: true, writable: true });
    }

    // Chromium would refuse to close a window that no page has opened, so the host closes it.
    if (window === window.top) window.close = () => call('closeWindow', []);

    const openOriginal = window.open;
    window.open = function open(address: string | URL = '', name = '', features = '') {
      if (opensHere(String(name))) return openOriginal.call(window, address, name, features);
      const url = address === '' ? 'about:blank' : new URL(String(address), document.baseURI).href;
      call('openWindow', [url]);
      return null;
    };
  }

  window.addEventListener(meetingName, meet, { once: true, capture: true });
}
