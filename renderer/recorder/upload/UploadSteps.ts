import type { UploadRun } from '../captureUploadRuns';
import type { UploadFailure } from '../recorderSlice';

/** Ends an upload that failed for a reason that people are told. */
export class UploadFailedError extends Error {
  constructor(
    readonly reason: UploadFailure,
    override readonly cause?: unknown,
    /** The server's own words, where no error brought them. */
    readonly serverMessage?: string,
  ) {
    super(`upload failed: ${reason}`);
  }
}

/** Ends an upload that somebody stopped: nothing more is to be said of it. */
export class UploadStoppedError extends Error {}

type UploadStep =
  | 'describeMs'
  | 'createMs'
  | 'initMs'
  | 'putMs'
  | 'posterMs'
  | 'completeMs'
  | 'annotationsMs'
  | 'processingMs'
  | 'sidecarMs';

/** Takes an upload through its steps: after each it looks whether the upload is still wanted, and notes the time. */
export class UploadSteps {
  private readonly startedAt = Date.now();
  private stepStartedAt = this.startedAt;
  private lastCompletedPhase: UploadStep | 'start' = 'start';
  private readonly phaseMs: Partial<Record<UploadStep, number>> = {};

  /** Where the file went, once that is known. */
  putHost: string | undefined;

  constructor(private readonly run: UploadRun) {}

  get elapsedMs(): number {
    return Date.now() - this.startedAt;
  }

  /** For the log. */
  get timing() {
    return { putHost: this.putHost, totalMs: this.elapsedMs, phaseMs: this.phaseMs };
  }

  get failureTiming() {
    const { lastCompletedPhase } = this;
    return { ...this.timing, lastCompletedPhase, failedPhaseMs: Date.now() - this.stepStartedAt };
  }

  async take<Result>(step: UploadStep, work: () => Promise<Result>): Promise<Result> {
    this.stepStartedAt = Date.now();
    try {
      const result = await work();
      this.assertWanted();
      this.phaseMs[step] = Date.now() - this.stepStartedAt;
      this.lastCompletedPhase = step;
      return result;
    } catch (failure) {
      this.assertWanted();
      throw failure;
    }
  }

  private assertWanted(): void {
    if (this.run.cancelled) throw new UploadStoppedError();
  }
}
