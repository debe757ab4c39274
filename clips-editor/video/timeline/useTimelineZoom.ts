import { useEffect, useState } from 'react';
import { fillTemplate } from '../../../renderer/foundation/text/fillTemplate';
import { translator } from '../../../renderer/foundation/text/translator';
import type { ClipSegment } from '../segments/clipSegments';
import { formatTimecode } from '../segments/formatTimecode';
import type { TrimTimelineProps } from './TrimTimeline';
import { maxZoomSelection, zoomAround } from './zoomWindow';

/** Message that explains why the timeline can't zoom. */
interface Notice {
  text: string;
  /**
   * The React `key`: higher than that of the replaced message. Otherwise, screen readers would not read the same text
   * twice.
   */
  number: number;
}

const NOTICE_MS = 6000;

/** Zooms the timeline to the selection and back. `notice` tells the user why the timeline can't zoom. */
export function useTimelineZoom(props: TrimTimelineProps, view: ClipSegment) {
  const { duration, selection, fps, onZoomChange } = props;
  const [notice, setNotice] = useState<Notice | null>(null);
  const isZoomed = view.start > 0 || view.end < duration;

  useEffect(() => {
    if (!notice) return;
    const timer = setTimeout(() => setNotice(null), NOTICE_MS);
    return () => clearTimeout(timer);
  }, [notice]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the message is about the previous selection
  useEffect(() => setNotice(null), [selection.start, selection.end]);

  const tell = (text: string) => setNotice((last) => ({ text, number: (last?.number ?? 0) + 1 }));
  const toggleZoom = () => {
    const length = selection.end - selection.start;
    const maximum = maxZoomSelection(duration);
    if (!isZoomed && length <= 0) tell(translator.__('clips_editor_zoom_select_first'));
    else if (!isZoomed && length >= maximum) {
      tell(fillTemplate('clips_editor_zoom_too_long', { maximum: formatTimecode(maximum, fps) }));
    } else {
      setNotice(null);
      onZoomChange(isZoomed ? null : zoomAround(selection, duration));
    }
  };
  return { isZoomed, notice, toggleZoom };
}
