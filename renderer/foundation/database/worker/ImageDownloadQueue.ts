import { workerLog } from './workerLog';

export interface PictureRequest {
  key: string;
  url: string;
  type: 'attachment' | 'profile';
  sessionId?: string | null;
  /** On the tenant's own host, which alone may see the session token. */
  sameOrigin?: boolean;
  /** Somebody looks at its place: the person's own picture, or the one that fills the window. */
  priority?: boolean;
}

/** The picture can't be had by asking again. */
export class PermanentDownloadFailure extends Error {}

const MAX_RETRIES = 3;
const RETRY_SPREAD_MS = 15_000;

/** Starts one download a tick and tries a failed one again, without ever asking for the same picture twice at once. */
export class ImageDownloadQueue {
  private readonly queue: PictureRequest[] = [];
  private readonly retryCount = new Map<string, number>();
  private readonly downloading = new Set<string>();
  /** The profile pictures that can't be had, each with the session that asked: every message of their person wants them. */
  private readonly refused = new Map<string, PictureRequest['sessionId']>();
  private timerId: ReturnType<typeof setInterval> | null = null;

  constructor(
    private readonly intervalTime: number,
    private readonly download: (request: PictureRequest, isRetry: boolean) => Promise<void>,
    private readonly giveUp: (request: PictureRequest) => void = () => {},
  ) {}

  enqueue(request: PictureRequest): void {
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

  private async processImage(request: PictureRequest): Promise<void> {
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

  private handleProcessImageError(request: PictureRequest): void {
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
