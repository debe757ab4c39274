import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import type { ClipSegment } from './segments/clipSegments';
import { computeAudioPeaks } from './timeline/audioPeaks';
import { extractThumbnails, type LaneSize } from './timeline/extractThumbnails';
import { findQuietSpans, fitQuietSpansToSegments } from './timeline/quietSpans';
import { zoomWindow } from './timeline/zoomWindow';

interface TimelineDataOptions {
  isTrimming: boolean;
  address: string;
  duration: number;
  segments: ClipSegment[];
  zoom: ClipSegment | null;
  lane: LaneSize;
}

const THUMBNAIL_DELAY = 250;
/** Resizing a window must not ask for other pictures all the time. */
const LANE_STEP = 48;

/** Sound is decoded whole: that of a longer film would fill the memory, and its lane stays empty. */
const LARGEST_FILM = 1024 * 1024 * 1024;

async function readSound(address: string): Promise<number[] | null> {
  const film = await (await fetch(address)).blob();
  return film.size > LARGEST_FILM ? null : computeAudioPeaks(new Uint8Array(await film.arrayBuffer()));
}

export const roundLane = ({ width, height }: LaneSize): LaneSize => ({
  width: Math.round(width / LANE_STEP) * LANE_STEP,
  height,
});

/** What the timeline shows of the clip itself: its sound, its quiet stretches and its pictures. */
export function useTimelineData({ isTrimming, address, duration, segments, zoom, lane }: TimelineDataOptions) {
  const [peaks, setPeaks] = useState<number[] | null>(null);
  const [thumbnails, setThumbnails] = useState<string[]>([]);

  const needsPeaks = isTrimming && peaks === null;
  const readPeaks = useEffectEvent(() => readSound(address));
  useEffect(() => {
    if (!needsPeaks) return;
    let isWanted = true;
    readPeaks().then((found) => isWanted && found && setPeaks(found));
    return () => {
      isWanted = false;
    };
  }, [needsPeaks]);

  const { width, height } = lane;
  useEffect(() => {
    if (duration <= 0) return;
    const request = new AbortController();
    const { signal } = request;
    const { start, end } = zoomWindow(zoom, duration);
    const load = () =>
      extractThumbnails(address, start, end, { width, height }, signal).then(
        (pictures) => signal.aborted || setThumbnails(pictures),
        // The lane does without them.
        () => {},
      );
    const timer = setTimeout(load, !zoom && width === 0 ? 0 : THUMBNAIL_DELAY);
    return () => {
      clearTimeout(timer);
      request.abort();
    };
  }, [address, duration, zoom, width, height]);

  const quiet = useMemo(() => (peaks && duration > 0 ? findQuietSpans(peaks, duration) : []), [peaks, duration]);
  const quietSpans = useMemo(() => fitQuietSpansToSegments(quiet, segments), [quiet, segments]);
  return { peaks, thumbnails, quietSpans };
}
