/*
 * Answers the page's image messages inside the worker. A download request goes to the queue for
 * its image type, and the queue calls back into this code to fetch the image and post the result
 * under the request's `key`. Profile images pass through `imageCacheStore` as data addresses, so a
 * stored one needs no fetch. Attachments skip the store and reach the page as object URLs, which
 * stay valid until the page asks to revoke them.
 */
import { withParameter } from '../../utils/withParameter';
import { imageCacheMessageTypes as types } from '../historyMessageTypes';
import type { CachedFile } from '../messengerDb';
import { ImageDownloadQueue, type ImageRequest, PermanentDownloadFailure } from './ImageDownloadQueue';
import { workerDb } from './workerDb';
import { toPage, workerLog } from './workerLog';

/**
 * Applied when the page sends `IMAGE_CLEAR_DATA`. Between those messages, the store may hold more.
 */
const KEPT_IMAGES = 200;
/**
 * These statuses end the download at once. Others, such as 500, are retried by the queue.
 */
const GONE = [403, 404];

const respond = (key: string, value: string) => toPage({ type: types.IMAGE_DATA, payload: { key, value } });
const isImage = (value: unknown): value is string => typeof value === 'string' && value.startsWith('data:image');

/** Changes the address for a retry, because the browser may have cached the failed response. */
const addressOf = (url: string, isRetry: boolean): string => (isRetry ? withParameter(url, `tsp=${Date.now()}`) : url);

/**
 * The session token is sent only if there is one and `sameOrigin` is true.
 */
async function fetchImage(request: ImageRequest, isRetry: boolean, name: string): Promise<Blob> {
  const { url, sessionId, sameOrigin } = request;
  const response = await fetch(addressOf(url, isRetry), {
    credentials: 'omit',
    headers: {
      Accept: 'application/json',
      ...(sessionId && sameOrigin ? { Authorization: `Bearer ${sessionId}` } : {}),
    },
  });
  // `fetch` doesn't reject on an error status, so the failure must be raised here for the queue to
  // see it.
  if (response.ok) return response.blob();
  const message = `${name} fetch failed: ${response.status}`;
  throw GONE.includes(response.status) ? new PermanentDownloadFailure(message) : new Error(message);
}

async function downloadAttachmentImage(request: ImageRequest, isRetry: boolean): Promise<void> {
  // An object URL keeps its blob in memory until it is revoked.
  respond(request.key, URL.createObjectURL(await fetchImage(request, isRetry, 'attachment')));
}

async function toDataAddress(image: Blob): Promise<string> {
  const bytes = new Uint8Array(await image.arrayBuffer());
  // `btoa` needs one character per byte. For 20,000 bytes, the loop appends 8192, 8192 and 3616
  // characters.
  let text = '';
  // The image is converted in parts, because a call with every byte as an argument would overflow the stack.
  for (let at = 0; at < bytes.length; at += 8192) text += String.fromCharCode(...bytes.subarray(at, at + 8192));
  return `data:${image.type};base64,${btoa(text)}`;
}

/**
 * A database failure counts as a missing image, so the download still goes ahead.
 */
async function storedImage(key: string): Promise<string | undefined> {
  try {
    const value = (await (await workerDb()).get('imageCacheStore', key))?.value;
    return isImage(value) ? value : undefined;
  } catch (failure) {
    workerLog.error('[ImageCache/getValFromDB]', failure);
    return undefined;
  }
}

async function downloadProfileImage(request: ImageRequest, isRetry: boolean): Promise<void> {
  const { key } = request;
  const stored = await storedImage(key);
  if (stored) return respond(key, stored);
  const value = await toDataAddress(await fetchImage(request, isRetry, 'profile image'));
  // The blob's type comes from the response. An HTML page sent with status 200 is therefore
  // neither shown nor stored.
  if (!isImage(value)) return;
  // Answers before writing, so that the page doesn't wait for the database.
  respond(key, value);
  await (await workerDb()).put('imageCacheStore', { id: key, value, timeStamp: Date.now() });
}

const queues = {
  // When an attachment can't be loaded, the page receives an empty value. Otherwise, its placeholder would load
  // forever.
  attachment: new ImageDownloadQueue(200, downloadAttachmentImage, ({ key }) => respond(key, '')),
  profile: new ImageDownloadQueue(100, downloadProfileImage),
};

/**
 * An unreadable date gives 0 rather than NaN, which would upset the sorting. Such images count as
 * the oldest.
 */
const lastUse = ({ timeStamp, updated_at }: CachedFile) => timeStamp ?? (Date.parse(updated_at ?? '') || 0);

async function dropOldImages(): Promise<void> {
  const db = await workerDb();
  const files = await db.getAll('imageCacheStore');
  const newestFirst = files.sort((a, b) => lastUse(b) - lastUse(a));
  // With 203 images, this deletes the last three. With 200 or fewer, the slice is empty.
  for (const { id } of newestFirst.slice(KEPT_IMAGES)) await db.delete('imageCacheStore', id);
}

export async function handleImageCacheMessage({ type, payload }: { type: string; payload?: unknown }): Promise<void> {
  if (type === types.IMAGE_CACHE_SET_DATA) {
    const request = payload as ImageRequest;
    queues[request.type]?.enqueue(request);
  } else if (type === types.IMAGE_GET_ALL_DATA) {
    toPage({ type: types.IMAGE_ALL_DATA, payload: await (await workerDb()).getAll('imageCacheStore') });
  } else if (type === types.IMAGE_CLEAR_DATA) {
    await dropOldImages().catch((failure) => workerLog.error('[ImageCache/getAllImageCacheData]', failure));
  } else if (type === types.IMAGE_REVOKE_URLS) {
    const { urls } = payload as { urls: unknown[] };
    // Data addresses hold no object URL, so they are skipped.
    for (const url of urls) if (typeof url === 'string' && url.startsWith('blob:')) URL.revokeObjectURL(url);
  }
}
