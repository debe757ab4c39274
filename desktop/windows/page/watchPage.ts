import type { PageNotice } from './createPageNotification';

/** The events that every document reports to the host. */
export type PageReport =
  | { kind: 'contextMenu'; params: object; word: string }
  | { kind: 'openWindow' | 'openAddress'; url: string }
  | { kind: 'key'; input: object }
  | { kind: 'title'; title: string }
  | { kind: 'drag'; x: number; y: number }
  | { kind: 'notice'; notice: PageNotice }
  | { kind: 'noticeClosed'; id: string }
  | { kind: 'painted' | 'closeAsked' | 'closeWanted' | 'titleBarDoubleClicked' };

interface PageWatch {
  /** With `on` set to true, key presses are reported to the host, which can block shortcuts. */
  setKeysWatched(on: boolean): void;
  /** Lets the document close without asking the host. */
  release(): void;
  /**
   * With `on` set to true, the page believes that it has no focus. This is for hidden pages, which Chromium treats as
   * focused to keep them running.
   */
  setFocusHidden(on: boolean): void;
  /** With `on` set to true, the page ignores the pointer, for example while its window is hidden. */
  setOutOfReach(on: boolean): void;
}

/**
 * Turns off browser features that an app's window must not have: Chromium's own menus, shortcuts, tabs and zoom. Also
 * reports events to the host. This function is passed to the page as a string, so it can't use imports or closures.
 */
export function watchPage(
  report: (report: PageReport) => void,
  mayPass: (input: object) => boolean,
  keysWatchedAtFirst: boolean,
): PageWatch {
  const isMainFrame = window === window.top;
  let keysWatched = keysWatchedAtFirst;
  const isErrorPage = location.protocol === 'chrome-error:';
  let leavesForPage = false;
  let isFocusHidden = false;

  function elementAt(event: Event, selector: string): Element | null {
    const start = event.composedPath()[0];
    const element = start instanceof Element ? start : start instanceof Node ? start.parentElement : null;
    return element?.closest(selector) ?? null;
  }

  function addressOf(link: Element | null): string {
    if (link instanceof HTMLAnchorElement || link instanceof HTMLAreaElement) return link.href;
    const href = link?.getAttribute('href') ?? link?.getAttribute('xlink:href');
    return href ? new URL(href, document.baseURI).href : '';
  }

  function selectedText(element: Element | null): string {
    if (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) {
      return element.value.slice(element.selectionStart ?? 0, element.selectionEnd ?? 0);
    }
    return String(getSelection() ?? '');
  }

  /** Returns the word under the pointer, also inside a text field. */
  function wordAt({ clientX, clientY }: MouseEvent): string {
    const { offsetNode: node, offset = 0 } = document.caretPositionFromPoint(clientX, clientY) ?? {};
    const isField = node instanceof HTMLInputElement || node instanceof HTMLTextAreaElement;
    const text = (isField ? node.value : node?.nodeValue) ?? '';
    const [before = ''] = /[\p{L}\p{M}'’]*$/u.exec(text.slice(0, offset)) ?? [];
    const [after = ''] = /^[\p{L}\p{M}'’]*/u.exec(text.slice(offset)) ?? [];
    return before + after;
  }

  function onContextMenu(event: MouseEvent): void {
    if (event.defaultPrevented) return;
    event.preventDefault();
    const field = elementAt(event, 'input, textarea, [contenteditable]:not([contenteditable="false"])');
    const isEditable = field !== null && !(field as HTMLInputElement).readOnly && !(field as HTMLInputElement).disabled;
    report({
      kind: 'contextMenu',
      word: isEditable && (field as HTMLElement).spellcheck ? wordAt(event) : '',
      params: {
        isEditable,
        selectionText: selectedText(field),
        misspelledWord: '',
        dictionarySuggestions: [],
        formControlType: field instanceof HTMLInputElement ? `input-${field.type}` : 'none',
      },
    });
  }

  function onLink(event: MouseEvent): void {
    if (event.defaultPrevented || event.button > 1) return;
    const link = elementAt(event, 'a[href], area[href]');
    const url = addressOf(link);
    if (!link || !url || /^javascript:/i.test(url) || link.hasAttribute('download')) return;
    // As in Chromium, a click on a link in an editable text only moves the cursor there.
    if ((link as HTMLElement).isContentEditable) return;
    const target = link.getAttribute('target') ?? document.querySelector('base[target]')?.getAttribute('target') ?? '';
    const isHere =
      /^(|_self|_parent|_top)$/i.test(target) ||
      document.querySelector(`iframe[name="${CSS.escape(target)}"]`) !== null;
    const isNewWindow = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
    if (isHere && !isNewWindow) return;
    event.preventDefault();
    report({ kind: 'openWindow', url });
  }

  function inputOf(event: KeyboardEvent): object {
    return {
      type: event.type === 'keydown' ? 'keyDown' : 'keyUp',
      key: event.key,
      code: event.code,
      isAutoRepeat: event.repeat,
      isComposing: event.isComposing,
      shift: event.shiftKey,
      control: event.ctrlKey,
      alt: event.altKey,
      meta: event.metaKey,
      location: event.location,
      modifiers: [],
    };
  }

  /** True for shortcuts. Only they wait until the host allows them, because normal typing must not be delayed. */
  function isCommand(event: KeyboardEvent): boolean {
    if (event.getModifierState('AltGraph')) return false;
    return event.ctrlKey || event.metaKey || event.altKey || /^F\d+$/.test(event.key);
  }

  function onKeyFirst(event: KeyboardEvent): void {
    if (!keysWatched || !event.isTrusted) return;
    if (event.type !== 'keydown' || !isCommand(event)) report({ kind: 'key', input: inputOf(event) });
    else if (!mayPass(inputOf(event))) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  }

  /**
   * Blocks Chromium's own shortcuts, except for editing. Does nothing if the page has already handled the key press.
   */
  function onKeyLast(event: KeyboardEvent): void {
    if (event.defaultPrevented || !isCommand(event)) return;
    // On a keyboard without Latin letters, for example a Greek one, the position of the key counts.
    const letter = /^[a-z]$/i.test(event.key) ? event.key : event.code.replace('Key', '');
    const isEditing =
      /^(Arrow\w+|Backspace|Delete|Insert|Home|End|Enter|Control|Shift|Alt|Meta)$/.test(event.key) ||
      (!event.altKey && /^[acvxyz]$/i.test(letter)) ||
      (!event.altKey && /^[biu]$/i.test(letter) && elementAt(event, '[contenteditable]') !== null);
    const isHistory = event.altKey && /^(ArrowLeft|ArrowRight|Home)$/.test(event.key);
    if (!isEditing || isHistory) event.preventDefault();
  }

  /** Moves our listener behind the page's listeners, so that the page can handle the key first. */
  function standLast(): void {
    window.removeEventListener('keydown', onKeyLast);
    window.addEventListener('keydown', onKeyLast);
  }

  /**
   * Prevents zooming by Control and the mouse wheel. Listens to the wheel only while Control is pressed, because such a
   * listener slows down scrolling.
   */
  function keepZoom(event: KeyboardEvent): void {
    if (event.key !== 'Control') return;
    if (event.type === 'keydown') window.addEventListener('wheel', refuseZoom, { passive: false });
    else window.removeEventListener('wheel', refuseZoom);
  }
  const refuseZoom = (event: Event): void => {
    if ((event as WheelEvent).ctrlKey) event.preventDefault();
  };

  function onBeforeUnload(event: BeforeUnloadEvent): void {
    if (leavesForPage) return;
    // Usually, this event means that the user has clicked the window's close button. The page stays open until the host
    // has decided whether to close the window.
    event.preventDefault();
    report({ kind: 'closeAsked' });
  }

  function onNavigate(event: Event): void {
    const { destination, downloadRequest } = event as unknown as {
      destination: { url: string; sameDocument: boolean };
      downloadRequest: string | null;
    };
    const { url, sameDocument } = destination;
    if (sameDocument) return;
    // For an `about:` or `blob:` address, Chromium sends no request that the host could block. So the host is asked
    // here.
    const isOwn = isMainFrame && downloadRequest === null && /^(about|blob):/i.test(url);
    if (isOwn || !/^(https?|file|blob|data|about|filesystem|javascript):/i.test(url)) {
      // The host decides what to do with this address. For an address such as `mailto:`, Chromium would otherwise ask
      // the user whether to open another program.
      event.preventDefault();
      report({ kind: 'openAddress', url });
      return;
    }
    leavesForPage = true;
    setTimeout(() => {
      leavesForPage = false;
    }, 1000);
  }

  /**
   * True when a mouse event is on a title bar that the page draws itself. Dragging this title bar must move the window.
   */
  function isTitleBar(event: Event): boolean {
    for (const element of event.composedPath()) {
      if (!(element instanceof Element)) continue;
      const region = getComputedStyle(element).getPropertyValue('-webkit-app-region');
      if (region === 'drag' || region === 'no-drag') return region === 'drag';
    }
    return false;
  }

  function onMouseDown(start: MouseEvent): void {
    if (start.button !== 0 || !isTitleBar(start)) return;
    // Keeps the keyboard focus where it is, as a native title bar does.
    start.preventDefault();
    if (start.detail === 2) {
      report({ kind: 'titleBarDoubleClicked' });
      return;
    }
    const [left, top] = [window.screenX, window.screenY];
    const move = ({ screenX, screenY }: MouseEvent): void =>
      report({ kind: 'drag', x: left + screenX - start.screenX, y: top + screenY - start.screenY });
    window.addEventListener('mousemove', move);
    window.addEventListener('mouseup', () => window.removeEventListener('mousemove', move), { once: true });
  }

  /** Reports each change of the page's title. Watches the whole head, because scripts may replace the title element. */
  function watchTitle(): void {
    let told = '';
    const tell = (): void => {
      if (document.title === told) return;
      told = document.title;
      report({ kind: 'title', title: told });
    };
    tell();
    new MutationObserver(tell).observe(document.head, { childList: true, subtree: true, characterData: true });
  }

  function reportPaint(): void {
    let isReported = false;
    const painted = (): void => {
      if (!isReported) report({ kind: 'painted' });
      isReported = true;
    };
    new PerformanceObserver((entries) => {
      if (entries.getEntriesByName('first-contentful-paint').length > 0) painted();
    }).observe({ type: 'paint', buffered: true });
    // Chromium reports no paint for a page without text and images, so this page counts as painted soon after loading.
    // A page with a module script gets more time, because the script may still fill the page.
    const onLoad = (): void => {
      const patienceMs = document.querySelector('script[type="module"]') ? 1500 : 0;
      setTimeout(() => requestAnimationFrame(() => requestAnimationFrame(painted)), patienceMs);
    };
    window.addEventListener('load', onLoad, { once: true });
  }

  window.addEventListener('contextmenu', onContextMenu);
  (window as unknown as { navigation: EventTarget }).navigation.addEventListener('navigate', onNavigate);
  window.addEventListener('click', onLink);
  window.addEventListener('auxclick', onLink);
  for (const type of ['keydown', 'keyup'] as const) {
    window.addEventListener(type, onKeyFirst, { capture: true });
    window.addEventListener(type, keepZoom, { capture: true });
  }
  window.addEventListener('keydown', standLast, { capture: true });
  for (const type of ['focus', 'blur']) {
    window.addEventListener(type, (event) => isFocusHidden && event.stopImmediatePropagation(), { capture: true });
  }
  if (isMainFrame) {
    if (!isErrorPage) window.addEventListener('beforeunload', onBeforeUnload);
    reportPaint();
    window.addEventListener('mousedown', onMouseDown);
    window.addEventListener('DOMContentLoaded', () => document.head && watchTitle(), { once: true });
  }
  if (isErrorPage) {
    // Removes the content of Chromium's error page, so that the window stays empty.
    new MutationObserver(() => document.body?.replaceChildren()).observe(document, { childList: true, subtree: true });
  }

  const outOfReach = new CSSStyleSheet();
  // Makes a hidden page ignore the pointer, and stops the text cursor from blinking. For a blinking cursor, Chromium
  // would redraw the hidden page 60 times a second.
  outOfReach.replaceSync('html { pointer-events: none !important } * { caret-animation: manual !important }');

  return {
    setKeysWatched: (on) => {
      keysWatched = on;
    },
    // Removes our `beforeunload` listener. Otherwise, Chromium would ask whether the document may close, and might not
    // load the next address.
    release: () => window.removeEventListener('beforeunload', onBeforeUnload),
    setFocusHidden: (on) => {
      const isChange = on !== isFocusHidden && document.hasFocus();
      if (isChange && on) window.dispatchEvent(new FocusEvent('blur'));
      isFocusHidden = on;
      if (isChange && !on) window.dispatchEvent(new FocusEvent('focus'));
    },
    setOutOfReach: (on) => {
      const others = document.adoptedStyleSheets.filter((sheet) => sheet !== outOfReach);
      document.adoptedStyleSheets = on ? [...others, outOfReach] : others;
    },
  };
}
