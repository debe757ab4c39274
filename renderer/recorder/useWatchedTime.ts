import { useEffect, useRef } from 'react';
import { closeWatchedRanges, trackWatchedTime, type WatchedRange } from './watchedTime';

/**
 * Gathers which stretches of a recording are played. They are reported when playing stops, and when the player goes away
 * or turns to another recording.
 */
export function useWatchedTime(recordingId: number | null, report: (ranges: WatchedRange[], id: number) => void) {
  const ranges = useRef<WatchedRange[]>([]);
  const latest = useRef(report);
  latest.current = report;

  const flush = () => {
    const watched = closeWatchedRanges(ranges.current);
    if (watched.length === 0 || recordingId === null) return;
    ranges.current = [];
    latest.current(watched, recordingId);
  };
  const flushNow = useRef(flush);
  flushNow.current = flush;

  // biome-ignore lint/correctness/useExhaustiveDependencies: what was watched belongs to the recording shown until now
  useEffect(() => {
    const flushOwn = flushNow.current;
    return () => {
      flushOwn();
      ranges.current = [];
    };
  }, [recordingId]);

  return { track: (position: number) => trackWatchedTime(ranges.current, position), flush };
}
