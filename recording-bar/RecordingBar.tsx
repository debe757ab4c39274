/*
 * Draws the bar that pauses, resumes, stops or discards a recording, and passes each of these
 * commands to the host through `bridge`. `isRunning` is the shared state: the pause button, the
 * space key and the host change it, and the clock, the meter and the labels follow it. Cancelling
 * takes two steps, because the host is told only after the question has been confirmed. While the
 * question is open, the bar stays visible to React but is inert, so its clock and meter keep their
 * state.
 */
import { Pause, Play, Square, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { detectPlatform, formatAcceleratorLabel, normalizeAccelerator } from '../common/accelerators';
import { defaultShortcutBindings } from '../common/shortcutDefinitions';
import type { SideWindowBridges } from '../common/sideWindowBridges';
import { Icon } from '../renderer/foundation/controls/Icon';
import { translator } from '../renderer/foundation/text/translator';
import { DiscardQuestion } from './DiscardQuestion';
import { MicrophoneMeter } from './MicrophoneMeter';
import styles from './RecordingBar.module.css';
import { formatSeconds, useElapsedTime } from './useElapsedTime';

interface RecordingBarProps {
  bridge: SideWindowBridges['recordingBar'];
}

/**
 * Controls that handle the space key themselves. While one of them has the keyboard focus, the space key doesn't pause
 * the recording.
 */
const takesSpace = 'button, input, textarea, [contenteditable]:not([contenteditable="false"])';

/**
 * Builds the shortcut label for the tooltip from the default bindings of the platform. A platform
 * without a binding for this action yields an empty accelerator.
 */
const shortcutHint = (): string => {
  const platform = detectPlatform();
  const accelerator = defaultShortcutBindings(platform)['clips.recordPause'] ?? '';
  return formatAcceleratorLabel(normalizeAccelerator(accelerator), platform);
};

export function RecordingBar({ bridge }: RecordingBarProps) {
  // Assumes that the recording is already running when the bar appears. The host corrects this
  // through `onStateChange`.
  const [isRunning, setRunning] = useState(true);
  const [isAsking, setAsking] = useState(false);
  // The function itself is passed, not its result, so React calls it only for the first drawing.
  const [hint] = useState(shortcutHint);
  const seconds = useElapsedTime(isRunning);
  const text = (key: string) => translator.__(key);

  useEffect(() => {
    document.title = translator.__('recording_bar_controls');
  }, []);
  // The recording can also be paused elsewhere, for example by a shortcut. The bar must then show the pause too.
  useEffect(() => bridge.onStateChange(setRunning), [bridge]);

  const toggle = () => {
    setRunning(!isRunning);
    // `isRunning` still has the value from before the click here, because `setRunning` takes
    // effect with the next drawing. A running recording is therefore paused.
    if (isRunning) bridge.sendPause();
    else bridge.sendResume();
  };
  // The key listener below outlives many drawings. If it called `toggle` directly, it would keep
  // the old `isRunning` and could send the same command twice in a row. The ref always leads to
  // the latest `toggle`.
  const onSpace = useRef(toggle);
  onSpace.current = toggle;
  useEffect(() => {
    // While the question is open there is no listener, so the space key can press the focused
    // button without also pausing the recording.
    if (isAsking) return;
    const onKey = (event: KeyboardEvent) => {
      // `event.repeat` is true while the key is held down. Without this check, a long press would
      // switch between pause and resume many times.
      if (event.code !== 'Space' || event.repeat || document.activeElement?.matches(takesSpace)) return;
      event.preventDefault();
      onSpace.current();
    };
    addEventListener('keydown', onKey);
    return () => removeEventListener('keydown', onKey);
  }, [isAsking]);

  const toggleLabel = text(isRunning ? 'recording_bar_pause' : 'recording_bar_resume');
  return (
    <>
      <div className={styles.bar} role="toolbar" aria-label={text('recording_bar_controls')} inert={isAsking}>
        <span className={`${styles.state} ${isRunning ? '' : styles.paused}`}>
          <span className={styles.dot} />
          {text(isRunning ? 'recording_bar_running' : 'recording_bar_paused')}
        </span>
        <span className={styles.time} role="timer">
          {formatSeconds(seconds)}
        </span>
        <MicrophoneMeter onMicLevel={bridge.onMicLevel} isRunning={isRunning} />
        <span className={styles.space} />
        <button
          type="button"
          title={`${toggleLabel} (${hint})`}
          aria-label={text(isRunning ? 'recording_bar_pause_recording' : 'recording_bar_resume_recording')}
          onClick={toggle}
        >
          <Icon icon={isRunning ? Pause : Play} />
          <span>{toggleLabel}</span>
        </button>
        <button
          type="button"
          className={styles.danger}
          title={text('recording_bar_stop_tip')}
          aria-label={text('recording_bar_stop_recording')}
          onClick={bridge.sendStop}
        >
          <Icon icon={Square} fill="currentColor" size={14} />
          <span>{text('recording_bar_stop')}</span>
        </button>
        <button
          type="button"
          title={text('recording_bar_cancel_tip')}
          aria-label={text('recording_bar_cancel_recording')}
          onClick={() => setAsking(true)}
        >
          <Icon icon={X} />
          <span>{text('recording_bar_cancel')}</span>
        </button>
      </div>
      {isAsking && (
        <DiscardQuestion
          onKeep={() => setAsking(false)}
          onDiscard={() => {
            // The question is closed first, so the bar is usable again even if the window stays
            // open after the discard.
            setAsking(false);
            bridge.sendCancelConfirmed();
          }}
        />
      )}
    </>
  );
}
