import { useEffect, useRef } from 'react';
import { closeWatchedRanges, trackWatchedTime, type WatchedRange } from './watchedTime';

/**
 * Collects which parts of a recording the user has watched. Reports them when the video stops, and when the viewer
 * closes or shows another recording.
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

  // biome-ignore lint/correctness/useExhaustiveDependencies: the collected ranges belong to the previous recording
  useEffect(() => {
    const flushOwn = flushNow.current;
    return () => {
      flushOwn();
      ranges.current = [];
    };
  }, [recordingId]);

  return { track: (position: number) => trackWatchedTime(ranges.current, position), flush };
}
