import { keptAccount } from '../../composer/kept/keptDb';
import { log } from '../../foundation/log/log';
import { forgetRecording, keepChunk, keepRecording, nameFilm, readChunks } from './keptRecordings';
import { withDuration } from './withDuration';

/** The browser has no one name for it. */
const isDiskFull = (failure: unknown) => /QuotaExceeded|IO ?error|NO_SPACE/i.test(String(failure));

/** Recordings that this page made: they are in its hands, whatever the disk says. */
export const ownRecordings = new Set<string>();

/** Brings the film to the disk while it grows, and holds in memory only what hasn't got there. */
export class RecordingKeeper {
  readonly #id = crypto.randomUUID();
  readonly #parts: Blob[] = [];
  readonly #onDiskFull: () => void;
  #writing: Promise<unknown>;
  #isFailing = false;
  #isOnDisk = false;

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
        this.#isOnDisk = true;
      } catch (failure) {
        this.#fail(failure);
      }
    });
  }

  get count(): number {
    return this.#parts.length;
  }

  film(type: string, durationMs: number): Blob {
    const film = new Blob(this.#parts, { type });
    const read = () => this.#read(type, durationMs);
    nameFilm(film, { recordingId: this.#id, forget: () => this.forget(), read });
    return film;
  }

  /** A full disk closes the database, and what it gave until then can't be read any more: it must be asked again. */
  async #read(type: string, durationMs: number): Promise<Blob> {
    await this.#writing;
    const kept = this.#isOnDisk ? await readChunks(this.#id) : [];
    const parts = this.#parts.map((part, index) => kept[index] ?? part);
    return withDuration(new Blob(parts, { type }), durationMs);
  }

  /** Nobody needs the copy on the disk any more. */
  async forget(): Promise<void> {
    await this.#writing;
    await forgetRecording(this.#id).catch((failure) => log.warn('[screencapture/RecordingKeeper]', failure));
  }
}
