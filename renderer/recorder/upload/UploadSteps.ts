import type { UploadRun } from '../captureUploadRuns';
import type { UploadFailure } from '../recorderSlice';

/** Thrown to end an upload with an error that the user sees. */
export class UploadFailedError extends Error {
  constructor(
    readonly reason: UploadFailure,
    override readonly cause?: unknown,
    /** The server's error message, if `cause` doesn't contain it. */
    readonly serverMessage?: string,
  ) {
    super(`upload failed: ${reason}`);
  }
}

/** Thrown to end a cancelled upload without an error message. */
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

/** Runs and times the steps of an upload. After each step, checks whether the upload was cancelled. */
export class UploadSteps {
  private readonly startedAt = Date.now();
  private stepStartedAt = this.startedAt;
  private lastCompletedPhase: UploadStep | 'start' = 'start';
  private readonly phaseMs: Partial<Record<UploadStep, number>> = {};

  /** Domain to which the file is uploaded. Used only for the log. */
  putHost: string | undefined;

  constructor(private readonly run: UploadRun) {}

  get elapsedMs(): number {
    return Date.now() - this.startedAt;
  }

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
