import { currentAccountKey } from '../../composer/unsent/composerDb';
import { log } from '../../foundation/log/log';
import { deleteStoredRecording, keepRecording, readChunks, saveChunk, setStoredCopy } from './unsavedRecordings';
import { withDuration } from './withDuration';

/** When the disk is full, browsers throw errors with different names. */
const isDiskFull = (failure: unknown) => /QuotaExceeded|IO ?error|NO_SPACE/i.test(String(failure));

/** IDs of the recordings that this page has made. `recoverRecordings` must ignore them, because they aren't lost. */
export const ownRecordings = new Set<string>();

/** Writes a recording to disk while it is being made. Keeps in memory only what has not been written yet. */
export class RecordingWriter {
  readonly #id = crypto.randomUUID();
  readonly #parts: Blob[] = [];
  readonly #onDiskFull: () => void;
  #writing: Promise<unknown>;
  #isFailing = false;
  #isOnDisk = false;

  constructor(mimeType: string, onDiskFull: () => void) {
    this.#onDiskFull = onDiskFull;
    ownRecordings.add(this.#id);
    this.#writing = keepRecording(this.#id, mimeType, currentAccountKey()).catch((failure) => this.#fail(failure));
  }

  /**
   * Called when writing to disk fails. The rest of the recording stays in memory, so a crash would lose it. If the disk
   * is full, the recording ends.
   */
  #fail(failure: unknown): void {
    log.error('[screencapture/RecordingWriter] recording is held in memory from here on', failure);
    if (!this.#isFailing && isDiskFull(failure)) this.#onDiskFull();
    this.#isFailing = true;
  }

  /** `durationMs` is the recording's length including this chunk. */
  add(chunk: Blob, durationMs: number): void {
    const index = this.#parts.push(chunk) - 1;
    this.#writing = this.#writing.then(async () => {
      if (this.#isFailing) return;
      try {
        this.#parts[index] = await saveChunk(this.#id, index, chunk, durationMs);
        this.#isOnDisk = true;
      } catch (failure) {
        this.#fail(failure);
      }
    });
  }

  get count(): number {
    return this.#parts.length;
  }

  toVideo(type: string, durationMs: number): Blob {
    const video = new Blob(this.#parts, { type });
    const read = () => this.#read(type, durationMs);
    setStoredCopy(video, { recordingId: this.#id, forget: () => this.forget(), read });
    return video;
  }

  /**
   * Returns the whole recording. A full disk makes the browser close the database, and parts that were loaded earlier
   * then become unreadable. So all saved parts are loaded again.
   */
  async #read(type: string, durationMs: number): Promise<Blob> {
    await this.#writing;
    const kept = this.#isOnDisk ? await readChunks(this.#id) : [];
    const parts = this.#parts.map((part, index) => kept[index] ?? part);
    return withDuration(new Blob(parts, { type }), durationMs);
  }

  /** Deletes the recording's copy on disk. */
  async forget(): Promise<void> {
    await this.#writing;
    await deleteStoredRecording(this.#id).catch((failure) => log.warn('[screencapture/RecordingWriter]', failure));
  }
}
