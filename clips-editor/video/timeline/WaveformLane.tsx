/*
 * Draws the volume as a single SVG path, and lays a button over each quiet part that is in view.
 * The peaks cover the whole video, so `view` and `duration` are needed to find the bars for the
 * visible range, from which the path is made.
 */
import { memo, useMemo } from 'react';
import { fillTemplate } from '../../../renderer/foundation/text/fillTemplate';
import type { ClipSegment } from '../segments/clipSegments';
import { formatTimecode } from '../segments/formatTimecode';
import styles from './TrimTimeline.module.css';
import { spanInView, spanStyle } from './timelinePositions';
import { waveformBars, waveformPath } from './waveformBars';

interface WaveformLaneProps {
  peaks: number[];
  quietSpans: ClipSegment[];
  view: ClipSegment;
  duration: number;
  fps: number;
  width: number;
  disabled: boolean;
  onSelectQuietSpan: (span: ClipSegment) => void;
}

/** Waveform of the audio. Clicking a quiet part selects it. */
export const WaveformLane = memo((props: WaveformLaneProps) => {
  const { peaks, quietSpans, view, duration, fps, width, disabled, onSelectQuietSpan } = props;
  // The number of bars is also the width of the `viewBox`, which is stretched to fill the lane.
  const bars = useMemo(() => waveformBars(peaks, view, duration, width), [peaks, view, duration, width]);
  const path = useMemo(() => waveformPath(bars), [bars]);
  return (
    <div className={styles.waveform}>
      <svg viewBox={`0 0 ${bars.length} 100`} preserveAspectRatio="none" aria-hidden="true">
        <path d={path} />
      </svg>
      {quietSpans.map((span, index) => {
        // Only the button is limited to the visible range. Its texts and the click use the whole
        // quiet part, and its number counts hidden parts too.
        const shown = spanInView(span, view);
        const start = formatTimecode(span.start, fps);
        const end = formatTimecode(span.end, fps);
        return (
          shown && (
            <button
              key={span.start}
              type="button"
              className={styles.quiet}
              style={spanStyle(shown, view)}
              title={fillTemplate('clips_editor_quiet_hint', { start, end })}
              aria-label={fillTemplate('clips_editor_quiet_select', { number: index + 1, count: quietSpans.length })}
              disabled={disabled}
              onClick={() => onSelectQuietSpan(span)}
            />
          )
        );
      })}
    </div>
  );
});
