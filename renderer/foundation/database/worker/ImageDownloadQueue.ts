import { workerLog } from './workerLog';

export interface ImageRequest {
  key: string;
  url: string;
  type: 'attachment' | 'profile';
  sessionId?: string | null;
  /** True for images on the tenant's own host. Only that host may receive the session token. */
  sameOrigin?: boolean;
  /** True for an image that the user is waiting for, such as their own photo or one that fills the window. */
  priority?: boolean;
}

/** Thrown when a retry wouldn't help, for example because the image was deleted. */
export class PermanentDownloadFailure extends Error {}

const MAX_RETRIES = 3;
const RETRY_SPREAD_MS = 15_000;

/**
 * Starts one download per interval, but images with `priority` immediately. Retries failed downloads. Never downloads
 * the same image twice at the same time.
 */
export class ImageDownloadQueue {
  private readonly queue: ImageRequest[] = [];
  private readonly retryCount = new Map<string, number>();
  private readonly downloading = new Set<string>();
  /**
   * The ID of the session in which a profile photo was last unavailable, keyed by the photo's URL. The photo is
   * requested again only in another session.
   */
  private readonly refused = new Map<string, ImageRequest['sessionId']>();
  private timerId: ReturnType<typeof setInterval> | null = null;

  constructor(
    private readonly intervalTime: number,
    private readonly download: (request: ImageRequest, isRetry: boolean) => Promise<void>,
    private readonly giveUp: (request: ImageRequest) => void = () => {},
  ) {}

  enqueue(request: ImageRequest): void {
    const { url, sessionId } = request;
    const isRefused = this.refused.has(url) && this.refused.get(url) === sessionId;
    if (isRefused || this.downloading.has(request.key)) return;
    const place = this.queue.findIndex(({ key }) => key === request.key);
    if (place >= 0 && !request.priority) return;
    if (place >= 0) this.queue.splice(place, 1);
    if (request.priority) this.queue.unshift(request);
    else this.queue.push(request);
    this.timerId ??= setInterval(() => this.processQueue(), this.intervalTime);
    if (request.priority) this.processQueue();
  }

  private processQueue(): void {
    const request = this.queue.shift();
    if (request) {
      this.downloading.add(request.key);
      void this.processImage(request);
    } else if (this.timerId) {
      clearInterval(this.timerId);
      this.timerId = null;
    }
  }

  private async processImage(request: ImageRequest): Promise<void> {
    try {
      await this.download(request, this.retryCount.has(request.key));
      this.forget(request.key);
    } catch (failure) {
      workerLog.error('[ImageCache/processImage]', failure);
      if (!(failure instanceof PermanentDownloadFailure)) return this.handleProcessImageError(request);
      this.forget(request.key);
      if (request.type === 'profile') this.refused.set(request.url, request.sessionId);
      this.giveUp(request);
    }
  }

  private handleProcessImageError(request: ImageRequest): void {
    const { key } = request;
    const attempts = (this.retryCount.get(key) ?? 0) + 1;
    const tag = '[ImageCache/handleProcessImageError]';
    if (attempts > MAX_RETRIES) {
      this.forget(key);
      workerLog.error(tag, `Max retries reached for image: ${key}. Skipping.`);
      this.giveUp(request);
      return;
    }
    this.retryCount.set(key, attempts);
    const wait = attempts * Math.random() * RETRY_SPREAD_MS;
    const seconds = Math.floor(wait / 1000);
    workerLog.error(tag, `Error downloading image: ${key}. Retry attempt ${attempts} in ${seconds}s`);
    setTimeout(() => this.processImage(request), wait);
  }

  private forget(key: string): void {
    this.retryCount.delete(key);
    this.downloading.delete(key);
  }
}
