import x11 from 'x11';
import { connectX11, type XConnection } from './connectX11';
import type { NativeWindow } from './NativeWindow';
import { X11Window } from './X11Window';

const RESCAN_MS = 15;

/** All top-level windows: below the root, or one frame of a window manager deeper. */
async function topLevelWindows(connection: XConnection): Promise<number[]> {
  const childrenOf = async (window: number) =>
    (await connection.ask<{ children: number[] }>((client, done) => client.QueryTree(window, done)))?.children ?? [];
  const outer = await childrenOf(connection.root);
  const inner = await Promise.all(outer.map(childrenOf));
  return [...outer, ...inner.flat()];
}

async function findByTitle(connection: XConnection, mark: string): Promise<number | undefined> {
  const windows = await topLevelWindows(connection);
  const titles = await Promise.all(windows.map((window) => connection.property(window, '_NET_WM_NAME')));
  return windows[titles.findIndex((title) => title?.data.toString().includes(mark))];
}

/** The window whose title holds `titleMark`, as soon as it shows up; null without an X server or after the time-out. */
export async function findNativeWindow(titleMark: string, timeoutMs = 5000): Promise<NativeWindow | null> {
  const connection = await connectX11();
  if (!connection) return null;
  const { SubstructureNotify = 0, PropertyChange = 0 } = x11.eventMask as Record<string, number>;
  connection.client.ChangeWindowAttributes(connection.root, { eventMask: SubstructureNotify | PropertyChange });
  const giveUpAt = Date.now() + timeoutMs;
  do {
    const id = await findByTitle(connection, titleMark);
    if (id) return X11Window.attach(connection, id);
    // A title set after the window was made is told to nobody but the window's own listeners: look again soon.
    await new Promise((resolve) => setTimeout(resolve, RESCAN_MS));
  } while (Date.now() < giveUpAt);
  return null;
}
