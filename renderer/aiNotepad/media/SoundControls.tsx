/*
 * Draws the play button, seek slider, time and mute button for one sound. All state comes from the
 * `useSound` result that the parent passes in. Pausing and muting act on that sound directly,
 * whereas a new slider position goes only to `onSeek`, so the parent has to move the sound and
 * update the position.
 */
import { Pause, Play, Volume2, VolumeX } from 'lucide-react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { positionAfterKey } from '../../media/AudioPlayer';
import { clockDuration, spokenDuration } from './durations';
import styles from './media.module.css';
import type { useSound } from './useSound';

interface SoundControlsProps {
  sound: ReturnType<typeof useSound>;
  /** Last part of the translation keys, for example of `ai_notepad_play_recording`. */
  name: 'recording' | 'audio_overview';
  /** Step of the slider in seconds. */
  step: number | 'any';
  onSeek: (seconds: number) => void;
  /**
   * Replaces `sound.play` when given. Pausing still goes to the sound itself.
   */
  onPlay?: () => void;
}

export function SoundControls({ sound, name, step, onSeek, onPlay = sound.play }: SoundControlsProps) {
  const { isPlaying, isMuted, position, length, pause, toggleMuted } = sound;
  // The label names what a click will do, not the current state, so it changes together with the
  // icon.
  const playLabel = translator.__(`ai_notepad_${isPlaying ? 'pause' : 'play'}_${name}`);
  const muteLabel = translator.__(`ai_notepad_${isMuted ? 'unmute' : 'mute'}_${name}`);
  // A slider with whole steps can't stop at a fraction. A length of 61.7 seconds gives a maximum
  // of 61 there, but 61.7 with the step "any".
  const max = step === 'any' ? length : Math.floor(length);
  return (
    <>
      <button
        type="button"
        className={styles.play}
        title={playLabel}
        aria-label={playLabel}
        onClick={isPlaying ? pause : onPlay}
      >
        <Icon icon={isPlaying ? Pause : Play} fill="currentColor" size={16} />
      </button>
      <input
        type="range"
        className={styles.seek}
        style={{ '--played': `${length ? Math.min(100, (position / length) * 100) : 0}%` } as React.CSSProperties}
        min={0}
        max={max}
        step={step}
        value={Math.min(position, max)}
        aria-label={translator.__(`ai_notepad_seek_${name}`)}
        aria-valuetext={translateFormat('ai_notepad_aria_time_of', {
          current: spokenDuration(position),
          total: spokenDuration(length),
        })}
        onChange={({ currentTarget }) => onSeek(Number(currentTarget.value))}
        onKeyDown={(event) => {
          // With the step "any", browsers move by 1 % of the length for an arrow key: 36 seconds in an hour.
          const seconds = step === 'any' ? positionAfterKey(event.key, position, max) : undefined;
          // Keys without a position of their own, such as Tab, keep their normal effect. With a
          // numeric step this applies to every key, and the browser moves the slider itself.
          if (seconds === undefined) return;
          // Otherwise the browser would also move the slider for the same key and cause a second
          // seek through `onChange`.
          event.preventDefault();
          // Keeps the target within the recording: an arrow key at 3600 of 3600 seconds stays at
          // 3600.
          onSeek(Math.min(Math.max(seconds, 0), max));
        }}
      />
      <span className={styles.time}>{`${clockDuration(position)} / ${clockDuration(length)}`}</span>
      <button
        type="button"
        className={`${controls.iconButton} ${controls.small}`}
        title={muteLabel}
        aria-label={muteLabel}
        aria-pressed={isMuted}
        onClick={toggleMuted}
      >
        <Icon icon={isMuted ? VolumeX : Volume2} size={16} />
      </button>
    </>
  );
}
