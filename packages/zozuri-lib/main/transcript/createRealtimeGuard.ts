import type { SoundSource } from '../../../../common/zozuri/zozuriRecords';
import type { LibraryLog } from '../libraryLog';

/** Audio has 16,000 samples per second, one channel and 16 bits. */
const BYTES_PER_SECOND = 32_000;
const MAX_REALTIME_RATIO = 1.5;
const BURST_SECONDS = 10;
const REPORT_EVERY_MS = 30_000;

const MOST_TOKENS = BYTES_PER_SECOND * BURST_SECONDS;
const TOKENS_PER_MS = (BYTES_PER_SECOND * MAX_REALTIME_RATIO) / 1000;

interface Flow {
  /**
   * Number of bytes that can be accepted right now. Each accepted chunk reduces this number, which then grows again
   * with time.
   */
  tokens: number;
  lastAt: number;
  admitted: number;
  dropped: number;
  reportedAt: number | null;
  unreported: number;
}

const secondsOf = (bytes: number) => (bytes / BYTES_PER_SECOND).toFixed(1);

/**
 * Accepts audio only up to 1.5 times faster than real time, except for a short burst. If a source sends too much audio
 * by mistake, the transcription could otherwise never catch up.
 */
export function createRealtimeGuard(log: LibraryLog = console) {
  const flows = new Map<SoundSource, Flow>();

  function reportDrop(source: SoundSource, flow: Flow, bytes: number, now: number): void {
    flow.dropped += bytes;
    flow.unreported += bytes;
    const rate = `${MAX_REALTIME_RATIO}× real time`;
    if (flow.reportedAt === null) {
      log.warn(
        `[zozuri] [diag] ${source} audio is arriving faster than ${rate} — dropping the excess (${secondsOf(bytes)}s in this chunk)`,
      );
    } else {
      const since = now - flow.reportedAt;
      if (since < REPORT_EVERY_MS) return;
      log.warn(
        `[zozuri] [diag] ${source} audio over ${rate}: dropped ${secondsOf(flow.unreported)}s in the last ${Math.round(since / 1000)}s (${secondsOf(flow.dropped)}s this capture)`,
      );
    }
    flow.reportedAt = now;
    flow.unreported = 0;
  }

  return {
    /** Returns the accepted part of an audio chunk: all of it, only its beginning, or null. */
    admit(source: SoundSource, chunk: Uint8Array): Uint8Array | null {
      const now = Date.now();
      const fresh = { tokens: MOST_TOKENS, lastAt: now, admitted: 0, dropped: 0, reportedAt: null, unreported: 0 };
      const flow: Flow = flows.get(source) ?? fresh;
      flows.set(source, flow);
      flow.tokens = Math.min(MOST_TOKENS, flow.tokens + Math.max(now - flow.lastAt, 0) * TOKENS_PER_MS);
      flow.lastAt = now;
      // A sample has two bytes, and only complete samples may be dropped.
      const excess = Math.ceil((chunk.length - flow.tokens) / 2) * 2;
      const passing = excess > 0 ? Math.max(chunk.length - excess, 0) : chunk.length;
      flow.tokens -= passing;
      flow.admitted += passing;
      if (passing < chunk.length) reportDrop(source, flow, chunk.length - passing, now);
      return passing > 0 ? chunk.subarray(0, passing) : null;
    },

    /** Returns how many seconds of each source's audio were accepted and dropped, with one decimal. */
    stats(): Partial<Record<SoundSource, { admittedSec: number; droppedSec: number }>> {
      const rows = [...flows].map(([source, { admitted, dropped }]) => [
        source,
        { admittedSec: Number(secondsOf(admitted)), droppedSec: Number(secondsOf(dropped)) },
      ]);
      return Object.fromEntries(rows);
    },
  };
}
