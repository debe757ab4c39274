import { Play } from 'lucide-react';
import { type SyntheticEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useDispatch } from 'react-redux';
import { FileCard } from '../../composer/pieces/FileCard';
import { Icon } from '../../foundation/controls/Icon';
import type { AppDispatch } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { MultimediaMsgProps } from '../MultimediaMsgProps';
import { mediaBoxSize } from '../mediaBoxSize';
import { renewFile } from '../renewFile';
import { DownloadAction } from './DownloadAction';
import styles from './faces.module.css';

type VideoEvent = SyntheticEvent<HTMLVideoElement>;

interface VideoFaceProps {
  file: MultimediaMsgProps;
  /** In the order in which they are tried. */
  sources: readonly string[];
  /** Shown until somebody plays it; without one the video shows its own start. */
  poster?: string;
  /** The server hasn't looked at the video yet: hears when it can't be shown here. */
  onUnreadable?: () => void;
}

const FIRST_VOLUME = 0.5;

/** Nothing of a video but its poster is loaded before somebody plays it, and then no more than is watched. */
export function VideoFace({ file, sources, poster, onUnreadable }: VideoFaceProps) {
  const [place, setPlace] = useState(0);
  /** Storage addresses are renewed now and then, which must not interrupt who is watching. */
  const [playing, setPlaying] = useState<string | null>(null);
  const [hasFailed, setFailed] = useState(false);
  /** The addresses of which none played: others are tried as soon as the message has them. */
  const [refused, setRefused] = useState<string | null>(null);
  const [isRenewing, setRenewing] = useState(false);
  const dispatch = useDispatch<AppDispatch>();
  const volume = useRef(FIRST_VOLUME);
  /** Where it stopped when its address ran out. */
  const resumeAt = useRef(0);
  const { name = '', size, downloadProgress } = file;
  const { width, height } = mediaBoxSize(file.widthPx, file.heightPx);

  const play = (at: number) => {
    setPlace(at);
    setPlaying(sources[at] ?? null);
    setFailed(sources[at] === undefined);
  };
  const given = sources.join(' ');
  const playAgain = useEffectEvent(() => play(0));
  useEffect(() => {
    if (refused === null || refused === given) return;
    setRefused(null);
    playAgain();
  }, [refused, given]);
  const onError = async ({ currentTarget: video }: VideoEvent) => {
    if (onUnreadable) return onUnreadable();
    resumeAt.current = video.currentTime || resumeAt.current;
    play(place + 1);
    if (place + 1 < sources.length) return;
    setRefused(given);
    setRenewing(true);
    await dispatch(renewFile(file.fileId));
    setRenewing(false);
  };
  const onLoadedMetadata = ({ currentTarget: video }: VideoEvent) => {
    video.volume = volume.current;
    if (resumeAt.current > 0) video.currentTime = resumeAt.current;
    resumeAt.current = 0;
    if (video.videoWidth > 0) return;
    // This machine knows its sound alone: another address may have a film that it can show.
    if (onUnreadable) onUnreadable();
    else if (place + 1 < sources.length) play(place + 1);
    else setFailed(true);
  };

  const source = playing ?? sources[0];
  return (
    <div className={styles.withCaption}>
      <div className={styles.media} style={{ width, aspectRatio: `${width} / ${height}` }}>
        {poster !== undefined && !playing ? (
          <button
            type="button"
            className={styles.poster}
            title={translator.__('media_play_video')}
            aria-label={`${translator.__('media_play_video')}: ${name}`}
            onClick={() => play(0)}
          >
            {poster && <img src={poster} alt="" draggable={false} />}
            <span className={styles.play}>
              <Icon icon={Play} size={24} fill="currentColor" />
            </span>
          </button>
        ) : (
          // biome-ignore lint/a11y/useMediaCaption: people send videos without any
          <video
            src={source}
            controls
            controlsList="noplaybackrate nodownload"
            disablePictureInPicture
            preload="metadata"
            autoPlay={poster !== undefined}
            onPlay={() => setPlaying(source ?? null)}
            onEnded={() => setPlaying(null)}
            onLoadedMetadata={onLoadedMetadata}
            onVolumeChange={({ currentTarget }) => {
              volume.current = currentTarget.volume;
            }}
            onError={onError}
          />
        )}
        <DownloadAction file={file} isOverMedia />
      </div>
      {hasFailed && !isRenewing && (
        <p className={styles.failed} role="alert">
          {translator.__('media_video_failed')}
        </p>
      )}
      <FileCard isCaption name={name} size={size} downloadProgress={downloadProgress} />
    </div>
  );
}
