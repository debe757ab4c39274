import type { NativeImage } from 'electron';
import { readAtMost } from '../../../common/readAtMost';
import { nativeImage } from '../../app/nativeImage';
import { Notification } from '../../menus/Notification';
import { net } from '../net';
import type { PageNotice } from '../page/createPageNotification';

const LONGEST_FETCH_MS = 2000;
const MOST_BYTES = 10 * 1024 * 1024;
const MOST_KEPT = 50;

async function imageOf(address: string): Promise<NativeImage | undefined> {
  if (!/^(https?|data):/.test(address)) return undefined;
  try {
    const get = address.startsWith('data:') ? fetch : net.fetch;
    const response = await get(address, { signal: AbortSignal.timeout(LONGEST_FETCH_MS) });
    const content = response.ok ? await readAtMost(response, MOST_BYTES) : null;
    return content ? (nativeImage.createFromBuffer(Buffer.from(content)) as unknown as NativeImage) : undefined;
  } catch {
    // If the image can't be loaded, the notification is shown without it.
    return undefined;
  }
}

/**
 * Images of recent notifications, keyed by address, so that they are not downloaded again. The image that was used last
 * is at the end.
 */
const images = new Map<string, Promise<NativeImage | undefined>>();

function cachedImageOf(address: string): Promise<NativeImage | undefined> {
  const image = images.get(address) ?? imageOf(address);
  images.delete(address);
  images.set(address, image);
  const [oldest] = images.keys();
  if (images.size > MOST_KEPT && oldest !== undefined) images.delete(oldest);
  void image.then((found) => found ?? images.delete(address));
  return image;
}

/** Shows notifications that a page has created. To the user, they look like the app's own. */
export class PageNotices {
  private readonly shown = new Map<string, Notification>();

  constructor(private readonly tell: (id: string, event: 'show' | 'click' | 'close' | 'error') => void) {}

  async show({ id, title, body, icon, silent, staysOpen }: PageNotice): Promise<void> {
    const notification = new Notification({ title, body, silent, timeoutType: staysOpen ? 'never' : 'default' });
    this.shown.set(id, notification);
    notification.on('show', () => this.tell(id, 'show'));
    notification.on('click', () => this.tell(id, 'click'));
    notification.on('close', () => this.end(id, 'close'));
    notification.on('failed', () => this.end(id, 'error'));
    notification.icon = await cachedImageOf(icon);
    if (this.shown.has(id)) notification.show();
    else this.tell(id, 'close');
  }

  /** Closes a notification. If its image is still loading, the notification is never shown. */
  close(id: string): void {
    this.shown.get(id)?.close();
    this.shown.delete(id);
  }

  private end(id: string, event: 'close' | 'error'): void {
    this.shown.delete(id);
    this.tell(id, event);
  }
}
