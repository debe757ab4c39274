import { Play } from 'lucide-react';
import { type SyntheticEvent, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useDispatch } from 'react-redux';
import { FileCard } from '../../composer/pieces/FileCard';
import { Icon } from '../../foundation/controls/Icon';
import type { AppDispatch } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { MultimediaMsgProps } from '../MultimediaMsgProps';
import { mediaBoxSize } from '../mediaBoxSize';
import { pauseOtherSound } from '../pauseOtherSound';
import { refreshFileAddresses } from '../refreshFileAddresses';
import styles from './attachments.module.css';
import { DownloadAction } from './DownloadAction';

type VideoEvent = SyntheticEvent<HTMLVideoElement>;

interface VideoAttachmentProps {
  file: MultimediaMsgProps;
  /** The addresses of the same video, in the order to try them. */
  sources: readonly string[];
  /**
   * Image that is shown until the user plays the video. If undefined, the first frame is shown. If empty, only a play
   * button is shown.
   */
  poster?: string;
  /** Called when the browser can't play a video that the server has not processed yet. */
  onUnreadable?: () => void;
}

const FIRST_VOLUME = 0.5;

/** Shows a video. If it has a poster, nothing else is loaded before the user plays it. */
export function VideoAttachment({ file, sources, poster, onUnreadable }: VideoAttachmentProps) {
  const [place, setPlace] = useState(0);
  /**
   * Address from which the video is playing. Kept even if the video gets a new address, because a change would
   * interrupt playback.
   */
  const [playing, setPlaying] = useState<string | null>(null);
  const [hasFailed, setFailed] = useState(false);
  /**
   * The video's addresses, if all of them have failed. When the message gets new addresses, the video is tried again.
   */
  const [refused, setRefused] = useState<string | null>(null);
  const [isRenewing, setRenewing] = useState(false);
  const dispatch = useDispatch<AppDispatch>();
  const volume = useRef(FIRST_VOLUME);
  /** Playback position in seconds at which an address has failed. The next address continues there. */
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
    await dispatch(refreshFileAddresses(file.fileId));
    setRenewing(false);
  };
  const onLoadedMetadata = ({ currentTarget: video }: VideoEvent) => {
    video.volume = volume.current;
    if (resumeAt.current > 0) video.currentTime = resumeAt.current;
    resumeAt.current = 0;
    if (video.videoWidth > 0) return;
    // The browser can play only the sound of this file. Another address may have a format that the browser can show.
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
          // biome-ignore lint/a11y/useMediaCaption: users send videos without captions
          <video
            src={source}
            controls
            controlsList="noplaybackrate nodownload"
            disablePictureInPicture
            preload="metadata"
            autoPlay={poster !== undefined}
            onPlay={({ currentTarget }) => {
              pauseOtherSound(currentTarget);
              setPlaying(source ?? null);
            }}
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
