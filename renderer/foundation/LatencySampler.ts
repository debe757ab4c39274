/*
 * Gathers samples in memory until a flush sorts them, empties the collection and reports the
 * result. A flush without samples sends nothing.
 */
import { log } from './log/log';
import { trackAnalyticsEvent } from './trackAnalyticsEvent';

/** Collects latencies in milliseconds, and sends their median and 95th percentile as one analytics event. */
export class LatencySampler {
  private samples: number[] = [];

  get size(): number {
    return this.samples.length;
  }

  record(value: number): void {
    // NaN would make the sort order unreliable.
    if (Number.isFinite(value)) this.samples.push(value);
  }

  flush(meetingId: unknown, meetingStatus: unknown): void {
    const n = this.samples.length;
    if (n === 0) return;
    // Sorts by number, because the default order compares text. Both indexes below stay under n,
    // so a single sample serves as both values.
    const sorted = this.samples.sort((a, b) => a - b);
    this.samples = [];
    log.info('[utils.analytics]', 'flushing transcript_partial_latency', { n });
    const event = {
      event: 'transcript_partial_latency',
      p50_ms: sorted[Math.floor(n * 0.5)],
      p95_ms: sorted[Math.floor(n * 0.95)],
      n,
    };
    trackAnalyticsEvent(event, { meeting_id: meetingId, meeting_status: meetingStatus });
  }
}
