import { keptAccount } from '../../composer/kept/keptDb';
import { log } from '../../foundation/log/log';
import { forgetRecording, keepChunk, keepRecording, nameFilm } from './keptRecordings';
import { withDuration } from './withDuration';

const isDiskFull = (failure: unknown) => (failure as Error | null)?.name === 'QuotaExceededError';

/** Recordings that this page made: they are in its hands, whatever the disk says. */
export const ownRecordings = new Set<string>();

/** Brings the film to the disk while it grows, and holds in memory only what hasn't got there. */
export class RecordingKeeper {
  readonly #id = crypto.randomUUID();
  readonly #parts: Blob[] = [];
  readonly #onDiskFull: () => void;
  #writing: Promise<unknown>;
  #isFailing = false;

  constructor(mimeType: string, onDiskFull: () => void) {
    this.#onDiskFull = onDiskFull;
    ownRecordings.add(this.#id);
    this.#writing = keepRecording(this.#id, mimeType, keptAccount()).catch((failure) => this.#fail(failure));
  }

  /** The film in memory is as good as ever, so the recording goes on; it only isn't safe from a crash any more. */
  #fail(failure: unknown): void {
    log.error('[screencapture/RecordingKeeper] recording is held in memory from here on', failure);
    if (!this.#isFailing && isDiskFull(failure)) this.#onDiskFull();
    this.#isFailing = true;
  }

  /** `durationMs` is how long the film is with it. */
  add(chunk: Blob, durationMs: number): void {
    const index = this.#parts.push(chunk) - 1;
    this.#writing = this.#writing.then(async () => {
      if (this.#isFailing) return;
      try {
        this.#parts[index] = await keepChunk(this.#id, index, chunk, durationMs);
      } catch (failure) {
        this.#fail(failure);
      }
    });
  }

  get count(): number {
    return this.#parts.length;
  }

  async film(type: string, durationMs: number): Promise<Blob> {
    const film = await withDuration(new Blob(this.#parts, { type }), durationMs);
    nameFilm(film, this.#id, () => this.forget());
    return film;
  }

  /** Nobody needs the copy on the disk any more. */
  async forget(): Promise<void> {
    await this.#writing;
    await forgetRecording(this.#id).catch((failure) => log.warn('[screencapture/RecordingKeeper]', failure));
  }
}
