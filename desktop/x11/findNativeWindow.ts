import { connectX11 } from './connectX11';
import type { NativeWindow } from './NativeWindow';
import { X11Window } from './X11Window';
import type { XConnection } from './XConnection';

const TITLE = '_NET_WM_NAME';
/** Milliseconds to wait for a new window. This is very long, because a window that isn't found could never be shown. */
const LONGEST_SEARCH_MS = 30_000;
/** This property of the root window lists all windows that the window manager controls. */
const MANAGED = '_NET_CLIENT_LIST';

/**
 * Returns all windows that may belong to programs. Most window managers put a program's window inside a frame window,
 * so this also looks inside the frame windows.
 */
async function outerWindows(connection: XConnection): Promise<number[]> {
  const childrenOf = async (window: number) =>
    (await connection.ask<{ children: number[] }>((client, done) => client.QueryTree(window, done)))?.children ?? [];
  const outer = await childrenOf(connection.root);
  const inner = await Promise.all(outer.map(childrenOf));
  return [...outer, ...inner.flat()];
}

/** Waits until a window with this text in its title is shown, and returns the window's ID. Null after a timeout. */
function findByTitle(connection: XConnection, mark: string): Promise<number | null> {
  return new Promise((resolve) => {
    let named = 0;
    const finish = (window: number | null) => {
      clearTimeout(timer);
      for (const stop of stops.splice(0)) stop();
      resolve(window);
    };
    const check = async (window: number) => {
      const [title, managed, attributes] = await Promise.all([
        connection.property(window, TITLE),
        connection.numbers(connection.root, MANAGED),
        connection.ask<{ mapState: number }>((client, done) => client.GetWindowAttributes(window, done)),
      ]);
      if (!title?.data.toString().includes(mark)) return;
      // The window must be shown, because the host can't hide it earlier. Windows on other virtual desktops aren't
      // shown, so for them, the window manager's list is enough.
      if (attributes?.mapState || managed.includes(window)) finish(window);
      else if (named !== window) {
        named = window;
        // Checks the window again, because the window manager may have listed it too late for the first check.
        void check(window);
      }
    };
    const follow = (window: number) => {
      stops.push(connection.watch(window));
      void check(window);
    };
    const timer = setTimeout(() => finish(null), LONGEST_SEARCH_MS);
    const [titleAtom, managedAtom] = [connection.atom(TITLE), connection.atom(MANAGED)];
    const stops = [
      connection.watchNewWindows(),
      connection.onClosed(() => finish(null)),
      connection.onEvent(({ name, wid, atom }) => {
        if (name === 'CreateNotify') follow(wid);
        if (name === 'MapNotify' || atom === titleAtom) void check(wid);
        if (atom === managedAtom && named) void check(named);
      }),
    ];
    void outerWindows(connection).then((windows) => windows.forEach(follow));
  });
}

/**
 * Returns the window whose title contains `titleMark`, as soon as it is shown. Null after a timeout, or without an X
 * server.
 */
export async function findNativeWindow(titleMark: string): Promise<NativeWindow | null> {
  const connection = await connectX11();
  if (!connection?.isOpen) return null;
  const id = await findByTitle(connection, titleMark);
  return id ? X11Window.attach(connection, id) : null;
}
