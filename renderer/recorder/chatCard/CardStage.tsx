/*
 * Chooses what fills the top of a recording's chat card. The video comes first, then a screenshot,
 * and otherwise the preview image with a play button or a badge. The parent decides about playing
 * and owns the player's ref and events, while this component only remembers which image failed to
 * load.
 */
import { Play } from 'lucide-react';
import { type RefObject, useState, type VideoHTMLAttributes } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import type { Recording } from '../service/recorderRecords';
import styles from './RecorderChatCard.module.css';

interface CardStageProps {
  recording: Recording | null;
  title: string;
  isPlaying: boolean;
  player: RefObject<HTMLVideoElement | null>;
  playerEvents: VideoHTMLAttributes<HTMLVideoElement>;
  /** Called when the user clicks the play button. Missing while the recording can't be played. */
  onPlay?: () => void;
  /**
   * Called when a screenshot can't be loaded. Errors of the video reach the parent through
   * `playerEvents`.
   */
  onMediaError: () => void;
}

/** Shows a screenshot, a playing video, or else the preview image. */
export function CardStage(props: CardStageProps) {
  const { recording, title, isPlaying, player, playerEvents, onPlay, onMediaError } = props;
  // Holds the URL that failed instead of a flag, so a reloaded recording with a new URL is tried
  // again.
  const [failed, setFailed] = useState<string | null>(null);
  const { url, thumbnail_url: poster, status, kind } = recording ?? {};

  if (isPlaying && url) {
    return (
      <video
        ref={player}
        className={styles.stage}
        src={url}
        poster={poster ?? undefined}
        preload="metadata"
        controls
        controlsList="nodownload"
        autoPlay
        playsInline
        {...playerEvents}
      />
    );
  }
  if (kind === 'screenshot' && url && failed !== url) {
    const onError = () => {
      setFailed(url);
      onMediaError();
    };
    return <img className={styles.stage} src={url} alt={title} loading="lazy" onError={onError} />;
  }
  // A preview image that fails is just hidden, without `onMediaError`. A screenshot that has
  // failed ends up here too.
  return (
    <div className={styles.stage}>
      {poster && failed !== poster && <img src={poster} alt="" loading="lazy" onError={() => setFailed(poster)} />}
      {onPlay && (
        <button
          type="button"
          className={styles.play}
          aria-label={translator.__('recorder_play_in_chat')}
          onClick={onPlay}
        >
          <Icon icon={Play} size={26} fill="currentcolor" />
        </button>
      )}
      {recording && status !== 'ready' && (
        <span className={styles.badge}>{translator.__('recorder_card_processing')}</span>
      )}
    </div>
  );
}
