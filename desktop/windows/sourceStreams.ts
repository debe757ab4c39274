import type { Rectangle } from 'electron';
import { createSystemAudioInput } from '../sound/createSystemAudioInput';
import { connectX11 } from '../x11/connectX11';
import { mirrorArea } from '../x11/mirrorArea';
import { screen } from '../x11/screen';
import type { XConnection } from '../x11/XConnection';
import { BrowserWindow } from './BrowserWindow';
import { PICKED_SOURCE } from './chromium/chromiumCommand';
import { hideSharingNotice } from './hideSharingNotice';
import { ipcMain } from './ipcMain';
import { sourceChannels } from './page/pageScripts';
import type { WebContents } from './WebContents';

/**
 * A screen or window that a page is about to capture. Chromium can't find a window by its ID, so the window gets the
 * title `PICKED_SOURCE` for a moment.
 */
interface Offer {
  isWindow: boolean;
  /** Called when the page has received the video stream, or has failed to get it. */
  release(isOpen: boolean): void;
  /** Called when the page no longer captures the screen or window. */
  end(): void;
}

interface Xinerama {
  QueryScreens(done: (error: Error | null | undefined, displays: Rectangle[]) => true): void;
}

const TITLE_PROPERTIES = ['_NET_WM_NAME', 'WM_NAME'];

/**
 * Milliseconds for a page to start capturing the screen or window that it has requested. The limit is needed because
 * the page may crash.
 */
const LONGEST_OFFER_MS = 30_000;

/** In the window property `WM_STATE`, this value means that the window is neither hidden nor minimised. */
const SHOWN = 1;

const nothing = () => {};
const offers = new Map<string, Offer>();

/**
 * Gives a window the title `PICKED_SOURCE`, so that Chromium captures this window. Returns a function that restores the
 * old title.
 */
async function entitle(connection: XConnection, window: number): Promise<() => void> {
  const titles = await Promise.all(
    TITLE_PROPERTIES.map(async (name) => ({ name, title: await connection.property(window, name) })),
  );
  const write = (name: string, text: Buffer) => connection.setProperty(window, name, 'UTF8_STRING', 8, text);
  for (const name of TITLE_PROPERTIES) write(name, Buffer.from(PICKED_SOURCE));
  return () => {
    for (const { name, title } of titles) write(name, title?.data ?? Buffer.alloc(0));
  };
}

async function offerWindow(connection: XConnection, window: number): Promise<Offer> {
  // A minimised or closed window sends no video, and Chromium would wait for it forever.
  const [state] = await connection.numbers(window, 'WM_STATE');
  if (state !== SHOWN) throw new Error('The window is closed or minimised.');
  return { isWindow: true, release: await entitle(connection, window), end: nothing };
}

/**
 * True when two displays have the same position and size. Allows a difference of one pixel, because the values in
 * points are rounded.
 */
const isSamePlace = (a: Rectangle, b: Rectangle): boolean =>
  (['x', 'y', 'width', 'height'] as const).every((side) => Math.abs(a[side] - b[side]) <= 1);

/**
 * Lets a page capture a display. Without asking the user, Chromium itself can only capture the first one. For any other
 * display, it captures a window with a live copy of this display.
 */
async function offerDisplay(connection: XConnection, id: number): Promise<Offer> {
  await connection.load('xinerama');
  const xinerama = connection.extension<Xinerama>('xinerama');
  const displays = xinerama && (await connection.ask<Rectangle[]>((_client, done) => xinerama.QueryScreens(done)));
  const [first, second] = displays ?? [];
  const wanted = screen.getAllDisplays().find((display) => display.id === id);
  const area = wanted && connection.toPixels(wanted.bounds);
  if (!first || !second || !area || isSamePlace(first, area)) {
    return { isWindow: false, release: nothing, end: nothing };
  }
  const mirror = await mirrorArea(connection, area);
  const takeTitle = await entitle(connection, mirror.window);
  const release = (isOpen: boolean) => {
    takeTitle();
    if (!isOpen) mirror.end();
  };
  return { isWindow: true, release, end: mirror.end };
}

async function offer(id: string): Promise<Offer | null> {
  const connection = await connectX11();
  const [, kind, number] = /^(window|screen):(\d+):/.exec(id) ?? [];
  if (!connection || !number) return null;
  return kind === 'window' ? offerWindow(connection, Number(number)) : offerDisplay(connection, Number(number));
}

function release(id: string, isOpen: boolean): void {
  offers.get(id)?.release(isOpen);
  offers.delete(id);
}

ipcMain.handle(sourceChannels.grant, async ({ sender }: { sender: WebContents }, wantsSound: boolean) => {
  const { video, audio } = await sender.session.grantDisplay(sender.mainFrame, sender.getURL(), wantsSound);
  const sound = audio === 'loopback' && wantsSound ? await createSystemAudioInput() : null;
  return { id: video?.id ?? null, sound };
});
ipcMain.handle(sourceChannels.offer, async ({ sender }: { sender: WebContents }, id: string) => {
  release(id, false);
  const offered = await offer(id);
  if (offered) {
    const timer = setTimeout(() => release(id, false), LONGEST_OFFER_MS);
    const taken = (isOpen: boolean) => {
      clearTimeout(timer);
      offered.release(isOpen);
    };
    offers.set(id, { ...offered, release: taken });
  }
  // Chromium's notice takes the keyboard focus from the page, which wouldn't get it back together with its window.
  const returnFocus = () => BrowserWindow.fromWebContents(sender)?.once('focus', () => sender.focus());
  void hideSharingNotice(sender.getURL(), returnFocus, () => offered?.end());
  // Chromium lets a page capture the screen only after a click in this page. The user may have clicked in another
  // window, so this simulates a click.
  await sender.executeJavaScript('0', true);
  return offered?.isWindow ?? false;
});
ipcMain.on(sourceChannels.release, (_event, id: string, isOpen: boolean) => release(id, isOpen));
