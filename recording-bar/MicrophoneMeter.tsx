import { useEffect, useState } from 'react';
import { meterHeights, meterPeak } from '../common/microphoneMeter';
import type { SideWindowBridges } from '../common/sideWindowBridges';
import { translator } from '../renderer/foundation/text/translator';
import styles from './RecordingBar.module.css';

interface MicrophoneMeterProps {
  onMicLevel: SideWindowBridges['recordingBar']['onMicLevel'];
  isRunning: boolean;
}

/**
 * Shows the level of the microphone. Hidden until the first level arrives, and greyed out when there is no microphone.
 */
export function MicrophoneMeter({ onMicLevel, isRunning }: MicrophoneMeterProps) {
  const [shown, setShown] = useState<{ hasMic: boolean; peak: number } | null>(null);
  useEffect(
    () =>
      onMicLevel(({ level, hasMic }) =>
        setShown((before) => ({ hasMic, peak: hasMic ? meterPeak(level, before?.peak ?? 0) : 0 })),
      ),
    [onMicLevel],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: resets the meter when the recording is paused or resumed
  useEffect(() => setShown((before) => before && { ...before, peak: 0 }), [isRunning]);

  if (!shown) return null;
  const look = shown.hasMic ? (isRunning ? '' : styles.resting) : styles.absent;
  return (
    <span
      className={`${styles.meter} ${look}`}
      title={translator.__(shown.hasMic ? 'capture_microphone_level' : 'capture_no_microphone')}
    >
      {meterHeights(isRunning ? shown.peak : 0).map((height, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the bars are always the same nine
        <i key={index} style={{ height }} />
      ))}
    </span>
  );
}
