import { useEffect, useEffectEvent, useMemo, useState } from 'react';
import { readRecordedSound } from './export/readRecordedSound';
import type { ClipSegment } from './segments/clipSegments';
import { computeAudioPeaks } from './timeline/audioPeaks';
import { extractThumbnails, type LaneSize } from './timeline/extractThumbnails';
import { findQuietSpans, fitQuietSpansToSegments } from './timeline/quietSpans';
import { recordedPeaks } from './timeline/recordedPeaks';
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
/**
 * In pixels. The thumbnails are reloaded only when the width of the timeline changes by about this much. Otherwise,
 * resizing the window would constantly reload them.
 */
const LANE_STEP = 48;

/**
 * In seconds. The audio of some formats can only be decoded all at once. For a longer video, this would need too much
 * memory, so there is no waveform.
 */
const LONGEST_WHOLE_VIDEO = 30 * 60;

async function readPeaks(address: string, duration: number, signal: AbortSignal): Promise<number[] | null> {
  const video = await (await fetch(address, { signal })).blob();
  const recorded = await readRecordedSound(video);
  if (recorded) return recordedPeaks(recorded, signal);
  const isSilent = recorded === null;
  if (isSilent || signal.aborted || duration > LONGEST_WHOLE_VIDEO) return null;
  return computeAudioPeaks(new Uint8Array(await video.arrayBuffer()));
}

export const roundLaneWidth = ({ width, height }: LaneSize): LaneSize => ({
  width: Math.round(width / LANE_STEP) * LANE_STEP,
  height,
});

export function useTimelineData({ isTrimming, address, duration, segments, zoom, lane }: TimelineDataOptions) {
  const [peaks, setPeaks] = useState<number[] | null>(null);
  const [thumbnails, setThumbnails] = useState<string[]>([]);

  const needsPeaks = isTrimming && duration > 0 && peaks === null;
  const startReading = useEffectEvent((signal: AbortSignal) => readPeaks(address, duration, signal));
  useEffect(() => {
    if (!needsPeaks) return;
    const request = new AbortController();
    startReading(request.signal).then(
      (found) => found && !request.signal.aborted && setPeaks(found),
      // If the audio can't be read, the timeline is shown without a waveform.
      () => {},
    );
    return () => request.abort();
  }, [needsPeaks]);

  const { width, height } = lane;
  useEffect(() => {
    if (duration <= 0) return;
    const request = new AbortController();
    const { signal } = request;
    const { start, end } = zoomWindow(zoom, duration);
    const load = () =>
      extractThumbnails(address, start, end, { width, height }, signal).then(
        (images) => signal.aborted || setThumbnails(images),
        // If the thumbnails can't be loaded, the timeline is shown without them.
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
