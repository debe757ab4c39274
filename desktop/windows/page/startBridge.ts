import type { createIpcRenderer } from './createIpcRenderer';
import type { createMessageCodec } from './createMessageCodec';
import type { createMessageOrder } from './createMessageOrder';
import type { PageNotice } from './createPageNotification';
import type { createWorldLink } from './createWorldLink';
import type { openLongMessageSocket } from './openLongMessageSocket';
import type { PageReport, watchPage } from './watchPage';

export interface BridgeConfig {
  /** The name of Chromium's function that sends a text to the host. */
  binding: string;
  /** The name of our function that receives texts from the host. */
  receiver: string;
  meetingName: string;
  askAddress: string;
  /**
   * Proves that a synchronous request comes from the bridge. A page's own script can see `askAddress`, but not this
   * token.
   */
  askToken: string;
  /**
   * The protocol, domain and port of the address that the host has opened last. Only documents with the same protocol,
   * domain and port get a bridge script.
   */
  home: string;
  keysWatched: boolean;
  sourceChannels: { grant: string; offer: string; release: string };
  /** Number of characters. Texts of this length or more are sent through the WebSocket for long messages. */
  longText: number;
  longMessageAddress: string;
  process: object;
}

interface BridgeParts {
  createWorldLink: typeof createWorldLink;
  createMessageCodec: typeof createMessageCodec;
  createMessageOrder: typeof createMessageOrder;
  createIpcRenderer: typeof createIpcRenderer;
  openLongMessageSocket: typeof openLongMessageSocket;
  watchPage: typeof watchPage;
}

type BridgeScript = (
  require: (name: string) => object,
  process: object,
  exports: object,
  module: { exports: object },
) => void;

/**
 * Runs at the start of every document, isolated from the page's own scripts, and reports events to the host. Runs the
 * window's bridge script only in the main frame, and only if the address matches `home`. This function is passed to the
 * page as a string, so it can't use imports or closures.
 */
export function startBridge(parts: BridgeParts, config: BridgeConfig, script: BridgeScript | null): void {
  const world = globalThis as unknown as Record<string, unknown>;
  const post = world[config.binding] as (text: string) => void;
  delete world[config.binding];
  if (!post) return;

  const ask = (text: string): string => {
    const request = new XMLHttpRequest();
    request.open('POST', config.askAddress, false);
    request.send(config.askToken + text);
    return request.responseText;
  };
  const report = (content: PageReport): void => post(`report:${JSON.stringify(content)}`);
  const watch = parts.watchPage(
    report,
    (input) => {
      try {
        return ask(`key:${JSON.stringify(input)}`) !== 'refused';
      } catch {
        return true;
      }
    },
    config.keysWatched,
  );

  const node = document.createComment('');
  const link = parts.createWorldLink(node, 'bridge:', 'page:');
  link.entries.openWindow = (url: string) => report({ kind: 'openWindow', url });
  link.entries.closeWindow = () => report({ kind: 'closeWanted' });
  link.entries.showNotice = (notice: PageNotice) => {
    if (Notification.permission === 'granted') report({ kind: 'notice', notice });
    else setTimeout(() => link.call('noticeEvent', [notice.id, 'error']));
  };
  link.entries.closeNotice = (id: string) => report({ kind: 'noticeClosed', id });
  window.dispatchEvent(new MouseEvent(config.meetingName, { relatedTarget: node }));

  const isMainFrame = window === window.top;
  if (!isMainFrame) return;
  const codec = parts.createMessageCodec({
    toText: (bytes) => (bytes as unknown as { toBase64(): string }).toBase64(),
    fromText: (text) =>
      (Uint8Array as unknown as { fromBase64(text: string): Uint8Array<ArrayBuffer> }).fromBase64(text),
  });
  const order = parts.createMessageOrder<{ text: string; bytes: Uint8Array[] }, null>(({ text, bytes }) =>
    receive(text, bytes),
  );
  const longMessages = parts.openLongMessageSocket(config.longMessageAddress, (id, text, bytes) =>
    order.fillPlace(id, { text, bytes }),
  );
  const { ipcRenderer, receive } = parts.createIpcRenderer(codec, {
    post(text, bytes) {
      if (bytes.length === 0 && text.length < config.longText) post(text);
      else post(`long:${longMessages.send(text, bytes)}`);
    },
    ask,
  });
  link.entries.grantSource = (audio: boolean) => ipcRenderer.invoke(config.sourceChannels.grant, audio);
  link.entries.offerSource = async (id: string) => {
    const isWindow = await ipcRenderer.invoke(config.sourceChannels.offer, id);
    return { isWindow, release: (isOpen: boolean) => ipcRenderer.send(config.sourceChannels.release, id, isOpen) };
  };
  const commands: Record<string, () => void> = {
    release: watch.release,
    watchKeys: () => watch.setKeysWatched(true),
    ignoreKeys: () => watch.setKeysWatched(false),
    hideFocus: () => {
      watch.setFocusHidden(true);
      link.call('hideFocus', [true]);
    },
    showFocus: () => {
      link.call('hideFocus', [false]);
      watch.setFocusHidden(false);
    },
    putOutOfReach: () => watch.setOutOfReach(true),
    putWithinReach: () => watch.setOutOfReach(false),
  };
  const take = (text: string): void => {
    const [, id, type] = /^notice:(\S+) (\w+)$/.exec(text.slice(0, 100)) ?? [];
    const [, longId] = /^long (\S+)$/.exec(text.slice(0, 100)) ?? [];
    if (id) link.call('noticeEvent', [id, type]);
    else if (longId) {
      order.holdPlace(longId, null);
      longMessages.want(longId);
    } else if (commands[text]) commands[text]();
    else order.take({ text, bytes: [] }, null);
  };
  // A message can arrive while the debugger pauses a script. Events don't reach the page during this pause, so the
  // message is handled after the script has finished.
  Object.defineProperty(world, config.receiver, { value: (text: string) => queueMicrotask(() => take(text)) });

  const isHome = `${location.protocol}//${location.host}` === config.home;
  post(`${isHome ? 'home' : 'foreign'}:${location.href}`);
  if (!isHome || !script) return;

  /**
   * Returns the paths of files. Pages can't find out these paths, so the host writes them into `found` while the script
   * is paused here.
   */
  function readPathsOfFiles(files: File[]): string[] {
    const found = { files, paths: files.map(() => '') };
    // biome-ignore lint/suspicious/noDebugger: the host can only read the paths while the script is paused
    debugger;
    return found.paths;
  }
  const electron = Object.freeze({
    contextBridge: Object.freeze({
      exposeInMainWorld: (name: string, api: unknown) => link.call('expose', [name, api]),
    }),
    ipcRenderer,
    webUtils: Object.freeze({
      getPathForFile: (file: File) => readPathsOfFiles([file])[0],
      // This function doesn't exist in Electron. It pauses the script only once for all files, because users may drop
      // thousands of them, and each pause takes time.
      getPathsForFiles: readPathsOfFiles,
    }),
  });
  const requireModule = (name: string): object => {
    if (name === 'electron') return electron;
    throw new Error(`module not found: ${name}`);
  };
  const module = { exports: {} };
  try {
    script(requireModule, config.process, module.exports, module);
  } catch (error) {
    const { message, stack } = error instanceof Error ? error : new Error(String(error));
    post(`scriptFailed:${JSON.stringify({ message, stack })}`);
  }
}
