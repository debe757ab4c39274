import { Hourglass } from 'lucide-react';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { Icon } from '../../foundation/controls/Icon';
import { useRetryAfterOutage } from '../../foundation/session/useRetryAfterOutage';
import { translator } from '../../foundation/text/translator';
import { pauseOtherSound } from '../../media/pauseOtherSound';
import type { Recording } from '../service/recorderRecords';
import type { useCaptions } from './useCaptions';
import styles from './viewer.module.css';

interface RecordingStageProps {
  recording: Recording;
  captions: ReturnType<typeof useCaptions>;
  player: RefObject<HTMLVideoElement | null>;
  onDuration: (seconds: number) => void;
  onPosition: (seconds: number) => void;
  /** Called when the video is paused or has ended. */
  onStop: () => void;
  /** Called when the video can't be played any more, usually because its URL has expired. */
  onLost: () => void;
}

/** Shows the video or the screenshot. If it can't be shown, shows the reason. */
export function RecordingStage(props: RecordingStageProps) {
  const { recording, captions, player, onDuration, onPosition, onStop, onLost } = props;
  const { width, height } = recording;
  const [shape, setShape] = useState(width && height ? `${width} / ${height}` : '16 / 9');
  const { status, kind, title, url, thumbnail_url: poster } = recording;
  // Where the video stopped because of an error. It continues there when the recording has been loaded with a new URL.
  const lost = useRef({ at: -1, wasPlaying: false, isReloading: false });
  // The recording can't be loaded again during the outage that has stopped the video.
  useRetryAfterOutage(() => lost.current.isReloading && onLost());
  // If the URL hasn't expired, it is the same as before, so the browser doesn't load the video again by itself.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when the recording has been loaded again
  useEffect(() => {
    if (lost.current.isReloading && player.current?.error) player.current.load();
  }, [player, recording]);
  const tracks = captions.languages.filter(({ trackUrl }) => trackUrl);
  // Shows only the captions in the chosen language. Otherwise, the player would also show captions that were chosen
  // before.
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new track must be turned on or off as well
  useEffect(() => {
    for (const track of player.current?.textTracks ?? []) {
      track.mode = track.language === captions.chosen ? 'showing' : 'disabled';
    }
  }, [player, captions.chosen, tracks.length]);

  if (status !== 'ready') {
    const reason = recording.error_message || translator.__('recorder_status_failed');
    return (
      <div className={styles.waiting}>
        <Icon icon={Hourglass} size={32} strokeWidth={1.5} />
        <p role="status">{status === 'failed' ? reason : translator.__('recorder_processing')}</p>
      </div>
    );
  }
  if (kind === 'screenshot') {
    return <img className={styles.stage} src={url ?? poster ?? undefined} alt={title} />;
  }
  return (
    // biome-ignore lint/a11y/useMediaCaption: each language has its track below, once the user has chosen it
    <video
      ref={player}
      className={styles.stage}
      style={{ aspectRatio: shape }}
      src={url ?? undefined}
      poster={poster ?? undefined}
      preload="metadata"
      controls
      controlsList="nodownload noplaybackrate noremoteplayback"
      disablePictureInPicture
      disableRemotePlayback
      playsInline
      onLoadedMetadata={({ currentTarget: video }) => {
        if (video.videoWidth > 0) setShape(`${video.videoWidth} / ${video.videoHeight}`);
        if (Number.isFinite(video.duration) && video.duration > 0) onDuration(video.duration);
        const { at, wasPlaying, isReloading } = lost.current;
        lost.current.isReloading = false;
        if (!isReloading) return;
        video.currentTime = at;
        if (wasPlaying) void video.play().catch(() => {});
      }}
      onError={({ currentTarget }) => {
        const at = currentTarget.currentTime;
        // Only once at the same position. Otherwise, a damaged video would be loaded again and again.
        if (lost.current.isReloading || Math.abs(at - lost.current.at) < 1) return;
        lost.current = { at, wasPlaying: !currentTarget.paused, isReloading: true };
        onLost();
      }}
      onTimeUpdate={({ currentTarget }) => onPosition(currentTarget.currentTime)}
      onPlay={({ currentTarget }) => pauseOtherSound(currentTarget)}
      onPause={onStop}
      onEnded={onStop}
    >
      {tracks.map(({ language, label, trackUrl }) => (
        <track
          key={language}
          kind="subtitles"
          src={trackUrl}
          srcLang={language}
          label={label}
          default={language === captions.chosen}
        />
      ))}
    </video>
  );
}
