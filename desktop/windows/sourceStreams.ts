import type { Rectangle } from 'electron';
import { offerSystemSound } from '../sound/offerSystemSound';
import { connectX11 } from '../x11/connectX11';
import { mirrorArea } from '../x11/mirrorArea';
import { screen } from '../x11/screen';
import type { XConnection } from '../x11/XConnection';
import { PICKED_SOURCE } from './chromium/chromiumCommand';
import { hideSharingNotice } from './hideSharingNotice';
import { ipcMain } from './ipcMain';
import { sourceChannels } from './page/pageScripts';
import type { WebContents } from './WebContents';

/**
 * Chromium opens no source by its id, but a window by its title. What a page asks for gets that title for the moment in
 * which the page asks.
 */
interface Offer {
  isWindow: boolean;
  /** Once the page has its stream, or can't have it. */
  release(isOpen: boolean): void;
  /** Once nobody looks at the stream any more. */
  end(): void;
}

interface Xinerama {
  QueryScreens(done: (error: Error | null | undefined, displays: Rectangle[]) => true): void;
}

const TITLE_PROPERTIES = ['_NET_WM_NAME', 'WM_NAME'];

/** Pages open a stream within a moment. One that was lost meanwhile gives nothing back by itself. */
const LONGEST_OFFER_MS = 30_000;

/** In WM_STATE, as window managers write it. */
const SHOWN = 1;

const nothing = () => {};
const offers = new Map<string, Offer>();

/** Gives the window the title that Chromium picks, until the returned function is called. */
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
  // Chromium would wait for ever for a window that it doesn't see.
  const [state] = await connection.numbers(window, 'WM_STATE');
  if (state !== SHOWN) throw new Error('The window is closed or minimised.');
  return { isWindow: true, release: await entitle(connection, window), end: nothing };
}

/** Places in points are rounded. */
const isSamePlace = (a: Rectangle, b: Rectangle): boolean =>
  (['x', 'y', 'width', 'height'] as const).every((side) => Math.abs(a[side] - b[side]) <= 1);

/** Chromium takes the first display unasked; every other one is shown to it as a window, which costs more. */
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
  const sound = audio === 'loopback' && wantsSound ? await offerSystemSound() : null;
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
  void hideSharingNotice(sender.getURL(), () => offered?.end());
  // Chromium gives a stream only to a page that the person has just touched; the command may have come from elsewhere.
  await sender.executeJavaScript('0', true);
  return offered?.isWindow ?? false;
});
ipcMain.on(sourceChannels.release, (_event, id: string, isOpen: boolean) => release(id, isOpen));
