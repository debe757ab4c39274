import { connectX11 } from './connectX11';
import type { NativeWindow } from './NativeWindow';
import { X11Window } from './X11Window';
import type { XConnection } from './XConnection';

const TITLE = '_NET_WM_NAME';
/** Longer than a busy machine takes: nobody could show a window that was not found. */
const LONGEST_SEARCH_MS = 30_000;
/** On the root window: what the window manager has taken on. */
const MANAGED = '_NET_CLIENT_LIST';

/** All windows that may be top-level ones: below the root, or one frame of a window manager deeper. */
async function outerWindows(connection: XConnection): Promise<number[]> {
  const childrenOf = async (window: number) =>
    (await connection.ask<{ children: number[] }>((client, done) => client.QueryTree(window, done)))?.children ?? [];
  const outer = await childrenOf(connection.root);
  const inner = await Promise.all(outer.map(childrenOf));
  return [...outer, ...inner.flat()];
}

/** Resolves as soon as a shown window has the title: it may be there already, or come or be named later. */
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
      // Before its program has shown it, a window could not be hidden. On another desktop it is never mapped.
      if (attributes?.mapState || managed.includes(window)) finish(window);
      else if (named !== window) {
        named = window;
        // The window manager may have taken it on while the answers were on their way.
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

/** The window whose title holds `titleMark`, as soon as it shows up; null without an X server or after the time-out. */
export async function findNativeWindow(titleMark: string): Promise<NativeWindow | null> {
  const connection = await connectX11();
  if (!connection?.isOpen) return null;
  const id = await findByTitle(connection, titleMark);
  return id ? X11Window.attach(connection, id) : null;
}
