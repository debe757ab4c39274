import { useRef } from 'react';
import type { MicrophoneLevel } from '../common/captureRecords';
import { meterHeights, meterPeak } from '../common/microphoneMeter';
import { translator } from '../renderer/foundation/text/translator';
import styles from './RecordingBar.module.css';

interface MicrophoneMeterProps {
  /** A new record for each message. */
  level: MicrophoneLevel;
  isRunning: boolean;
}

export function MicrophoneMeter({ level, isRunning }: MicrophoneMeterProps) {
  const drawn = useRef({ level, peak: 0 });
  const isLive = isRunning && level.hasMic;
  if (!isLive) drawn.current = { level, peak: 0 };
  else if (drawn.current.level !== level) {
    drawn.current = { level, peak: meterPeak(level.level, drawn.current.peak) };
  }
  const look = level.hasMic ? (isRunning ? '' : styles.resting) : styles.absent;
  return (
    <span
      className={`${styles.meter} ${look}`}
      title={translator.__(level.hasMic ? 'capture_microphone_level' : 'capture_no_microphone')}
    >
      {meterHeights(drawn.current.peak).map((height, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the bars are always the same nine
        <i key={index} style={{ height }} />
      ))}
    </span>
  );
}
