/*
 * Plays one audio file with a play button, a seek bar, the elapsed time and a volume slider.
 * `usePlayback` supplies the audio element, the position and the length, together with the
 * functions that seek and toggle, and the components here draw that state. The seek bar turns
 * clicks and keys into a position in seconds and hands it to `seek`. The volume slider bypasses
 * the hook and writes directly to the audio element. Both stop the keys they use from bubbling to
 * surrounding elements.
 */
import { Pause, Play, Volume1, Volume2, VolumeX } from 'lucide-react';
import { type KeyboardEvent, type MouseEvent, useState } from 'react';
import { Icon } from '../foundation/controls/Icon';
import { fillTemplate } from '../foundation/text/fillTemplate';
import { translator } from '../foundation/text/translator';
import styles from './AudioPlayer.module.css';
import { formatPlaybackTime } from './formatPlaybackTime';
import type { SoundOf } from './OngoingSounds';
import { usePlayback } from './usePlayback';

interface AudioPlayerProps {
  src: string;
  /**
   * Length in milliseconds, if it is known. Shown instead of the length in the file, because some files don't contain
   * it.
   */
  durationMs?: number | null;
  /** True for a voice note. The button labels then say "voice note". */
  voiceNote?: boolean;
  /** Identifies the audio file, so that it keeps playing while its message is scrolled out of view. */
  soundOf?: SoundOf;
  /** Called when the file can't be loaded, for example because its address has expired. */
  onRefused?: () => void;
}

const STEP_SECONDS = 5;

const textKeys = {
  voiceNote: { play: 'chat_play_voice_note', pause: 'chat_pause_voice_note', seek: 'chat_seek_voice_note' },
  recording: {
    play: 'ai_notepad_play_recording',
    pause: 'ai_notepad_pause_recording',
    seek: 'ai_notepad_seek_recording',
  },
};

/** Returns the playback position in seconds after a key press. Undefined for keys that don't seek. */
export function positionAfterKey(key: string, current: number, length: number): number | undefined {
  // The result is not limited to the file: at second 2, ArrowLeft gives -3.
  if (key === 'ArrowLeft' || key === 'ArrowDown') return current - STEP_SECONDS;
  if (key === 'ArrowRight' || key === 'ArrowUp') return current + STEP_SECONDS;
  if (key === 'Home') return 0;
  return key === 'End' ? length : undefined;
}

interface SeekBarProps {
  label: string;
  current: number;
  length: number;
  onSeek: (seconds: number) => void;
  onToggle: () => void;
}

function SeekBar({ label, current, length, onSeek, onToggle }: SeekBarProps) {
  // The length can be 0, NaN or infinite, and dividing by it would give a useless width, so the
  // bar then stays empty. Second 30 of 120 gives 25 percent. The cap matters when playback runs
  // past the given length.
  const share = length > 0 && Number.isFinite(length) ? Math.min(100, (current / length) * 100) : 0;
  const onClick = ({ clientX, currentTarget }: MouseEvent) => {
    const bar = currentTarget.getBoundingClientRect();
    // `currentTarget` is the whole slider, even if the click hit the line inside it. A click 50
    // pixels into a bar 200 pixels wide, with a length of 120 seconds, seeks to second 30.
    onSeek(((clientX - bar.left) / bar.width) * length);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    const time = positionAfterKey(event.key, current, length);
    const isSpace = event.key === ' ';
    // Compares with undefined because Home returns 0, which is a valid position but falsy. Other
    // keys, such as Tab, keep their normal effect.
    if (time === undefined && !isSpace) return;
    // Without this, arrows, Home, End and Space would also scroll the page.
    event.preventDefault();
    event.stopPropagation();
    // A held Space key sends repeated events, which would switch between playing and pausing. Held
    // arrow keys may repeat and keep seeking.
    if (time !== undefined) onSeek(time);
    else if (!event.repeat) onToggle();
  };
  return (
    <div
      role="slider"
      tabIndex={0}
      className={styles.seek}
      data-testid="audio-seek"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={Math.round(length)}
      aria-valuenow={Math.min(Math.round(current), Math.round(length))}
      aria-valuetext={fillTemplate('ai_notepad_aria_time_of', {
        current: formatPlaybackTime(current),
        total: formatPlaybackTime(length),
      })}
      onClick={onClick}
      onKeyDown={onKeyDown}
    >
      <div className={styles.line}>
        <div className={styles.done} style={{ width: `${share}%` }} />
      </div>
    </div>
  );
}

/**
 * Keys that the browser's range input handles itself. The slider only stops them from bubbling and
 * doesn't prevent their default action, so they still change the volume.
 */
const sliderKeys = /^(?:Arrow|Home$|End$)/;

function Volume({ audio }: { audio: HTMLAudioElement }) {
  // Starts with the element's own volume, because the element can be older than this component
  // when it comes from `OngoingSounds`.
  const [volume, setVolume] = useState(audio.volume);
  const label = translator.__('chat_audio_volume');
  const louder = volume < 0.5 ? Volume1 : Volume2;
  return (
    <span className={styles.volume}>
      <span data-testid="audio-volume-icon">
        <Icon icon={volume === 0 ? VolumeX : louder} size={16} />
      </span>
      <input
        type="range"
        min={0}
        max={1}
        step={0.01}
        value={volume}
        data-testid="audio-volume"
        title={label}
        aria-label={label}
        aria-valuetext={`${Math.round(volume * 100)}%`}
        onKeyDown={(event) => sliderKeys.test(event.key) && event.stopPropagation()}
        onChange={({ target }) => {
          audio.volume = Number(target.value);
          // Reads the value back from the element, so that the slider and icon show the volume
          // that is really set.
          setVolume(audio.volume);
        }}
      />
    </span>
  );
}

export function AudioPlayer({ src, voiceNote = false, ...options }: AudioPlayerProps) {
  // `options` carries `durationMs`, `soundOf` and `onRefused` to the hook unchanged.
  const { audio, isPlaying, hasFailed, current, length, seek, toggle } = usePlayback(src, options);
  const keys = voiceNote ? textKeys.voiceNote : textKeys.recording;
  const label = translator.__(isPlaying ? keys.pause : keys.play);
  return (
    <div className={styles.player}>
      <button
        type="button"
        className={styles.play}
        data-testid="audio-play"
        title={label}
        aria-label={label}
        onClick={toggle}
      >
        <Icon icon={isPlaying ? Pause : Play} fill="currentColor" size={16} />
      </button>
      <SeekBar label={translator.__(keys.seek)} current={current} length={length} onSeek={seek} onToggle={toggle} />
      <span className={styles.time}>
        {formatPlaybackTime(current)} / {formatPlaybackTime(length)}
      </span>
      <Volume audio={audio} />
      {hasFailed && (
        <p className={styles.failed} role="alert">
          {translator.__('media_audio_failed')}
        </p>
      )}
    </div>
  );
}
