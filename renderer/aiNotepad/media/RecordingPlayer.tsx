import { AudioLines, Ellipsis } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { RetryButton } from '../detail/artifactPlaceholders';
import styles from './media.module.css';
import { SoundControls } from './SoundControls';
import { useSound } from './useSound';

interface RecordingPlayerProps {
  audioUrl: string | null;
  /** True when the server no longer has the recording, for example because of the company's retention rules. */
  isPurged: boolean;
  loadFailed?: boolean;
  isOnline?: boolean;
  onRetry?: () => void;
  /** Position in seconds to which the player should jump, for example after a click in the transcript. */
  seekTarget: number | null;
  fallbackDurationSec?: number | null;
  onTimeUpdate: (seconds: number) => void;
  onSeekTo: (seconds: number) => void;
  onSeekTargetConsumed: () => void;
  /** Shows the player in one line above the text. */
  slim?: boolean;
}

const Head = () => (
  <h3 className={styles.head}>
    <Icon icon={AudioLines} size={16} />
    {translator.__('ai_notepad_recording_label')}
  </h3>
);

/**
 * Player for the recording of a meeting. Clicks in the transcript change its position, and the transcript follows the
 * playback.
 */
export function RecordingPlayer(props: RecordingPlayerProps) {
  const { audioUrl, isPurged, loadFailed = false, isOnline = true, slim = false, onRetry } = props;
  const { seekTarget, fallbackDurationSec, onTimeUpdate, onSeekTo, onSeekTargetConsumed } = props;
  const sound = useSound({ url: audioUrl, knownLength: fallbackDurationSec, onTime: onTimeUpdate });
  const goTo = useRef(sound.seek);
  goTo.current = sound.seek;
  // biome-ignore lint/correctness/useExhaustiveDependencies: jumps only once to each target
  useEffect(() => {
    if (seekTarget === null) return;
    goTo.current(seekTarget);
    onSeekTargetConsumed();
  }, [seekTarget]);

  const frame = (content: ReactNode, hasSound = false) => (
    <section
      className={`${styles.card} ${slim ? styles.slim : ''}`}
      aria-label={hasSound ? translator.__('ai_notepad_recording_player_label') : undefined}
      data-testid="notepad-recording"
    >
      <Head />
      {content}
    </section>
  );
  if (isPurged)
    return frame(
      <p className={styles.notice} role="status">
        {translator.__('ai_notepad_recording_unavailable')}
      </p>,
    );
  if (loadFailed || sound.hasFailed) {
    const retry = () => {
      sound.forgetFailure();
      onRetry?.();
    };
    return frame(
      <div className={styles.notice} role="alert">
        {translator.__('ai_notepad_recording_load_failed')}
        {onRetry && <RetryButton isOnline={isOnline} onRetry={retry} />}
      </div>,
    );
  }
  const options = translator.__('ai_notepad_recording_options');
  return frame(
    <div className={styles.controls}>
      <audio {...sound.elementProps}>
        <track kind="captions" label={translator.__('ai_notepad_captions')} />
      </audio>
      <SoundControls
        sound={sound}
        name="recording"
        step="any"
        onSeek={(seconds) => {
          sound.showPosition(seconds);
          onSeekTo(seconds);
        }}
      />
      {!slim && (
        <button
          type="button"
          className={`${controls.iconButton} ${controls.small}`}
          title={translator.__('ai_notepad_more_options_coming_soon')}
          aria-label={options}
          disabled
        >
          <Icon icon={Ellipsis} size={16} />
        </button>
      )}
    </div>,
    true,
  );
}
