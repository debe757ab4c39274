/*
 * Draws the playback bar below the video: a play button, a slider with the current and total time,
 * and a trim button. The position belongs to the parent: the slider shows `time` and reports a new
 * one through `onSeek`, so it depends on the parent to pass the new value back.
 */
import { Pause, Play, Scissors } from 'lucide-react';
import { Icon } from '../../renderer/foundation/controls/Icon';
import { translator } from '../../renderer/foundation/text/translator';
import { ActionButton } from '../controls/ActionButton';
import controls from '../controls/controls.module.css';
import { Range } from '../controls/Range';
import { ToolButton } from '../controls/ToolButton';
import { frameDuration } from './segments/clipSegments';
import { formatTimecode } from './segments/formatTimecode';
import styles from './VideoEditor.module.css';

interface SeekBarProps {
  isPlaying: boolean;
  isSaving: boolean;
  /**
   * Enables the trim button, but only while no save is running.
   */
  canTrim: boolean;
  /** Current position, in seconds of the edited video. Removed parts don't count. */
  time: number;
  /**
   * In the same seconds as `time`, because it is the slider's maximum.
   */
  length: number;
  onTogglePlay: () => void;
  onSeek: (time: number) => void;
  onTrim: () => void;
}

/**
 * A running save disables all three controls, so the user can't play, seek or trim from this bar
 * meanwhile. The slider moves in steps of `frameDuration()`, and its value text gives screen
 * readers the timecode instead of a bare number of seconds.
 */
export function SeekBar(props: SeekBarProps) {
  const { isPlaying, isSaving, canTrim, time, length, onTogglePlay, onSeek, onTrim } = props;
  return (
    <footer className={styles.seekBar}>
      <ToolButton
        tipKey="video-play"
        label={translator.__(isPlaying ? 'clips_editor_pause' : 'clips_editor_play')}
        className={controls.tool}
        disabled={isSaving}
        onClick={onTogglePlay}
      >
        <Icon icon={isPlaying ? Pause : Play} />
      </ToolButton>
      <Range
        aria-label={translator.__('clips_editor_seek')}
        aria-valuetext={formatTimecode(time)}
        minimum={0}
        maximum={length}
        step={frameDuration()}
        value={time}
        disabled={isSaving}
        onChange={onSeek}
      />
      <span className={styles.time}>
        {formatTimecode(time)} / {formatTimecode(length)}
      </span>
      <ActionButton
        icon={Scissors}
        text={translator.__('clips_editor_trim')}
        tip={translator.__('clips_editor_trim_tip')}
        disabled={isSaving || !canTrim}
        onClick={onTrim}
      />
    </footer>
  );
}
