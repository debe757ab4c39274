/** Measures the duration of a recording without its pauses. */
export class RecordingClock {
  readonly #startedAt: number;
  readonly #now: () => number;
  #pausedMs = 0;
  #pausedAt: number | null = null;

  constructor(now: () => number = Date.now) {
    this.#now = now;
    this.#startedAt = now();
  }

  pause(): void {
    this.#pausedAt ??= this.#now();
  }

  resume(): void {
    this.#pausedMs += this.#openPause();
    this.#pausedAt = null;
  }

  #openPause(): number {
    return this.#pausedAt === null ? 0 : Math.max(0, this.#now() - this.#pausedAt);
  }

  /** Milliseconds since the start, including pauses. */
  elapsedMs(): number {
    return this.#now() - this.#startedAt;
  }

  recordedMs(): number {
    return Math.max(0, this.elapsedMs() - this.#pausedMs - this.#openPause());
  }
}
