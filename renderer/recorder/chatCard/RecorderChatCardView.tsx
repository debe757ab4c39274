/*
 * Draws a recording's chat card, with its title, facts, summary and chapters, and plays the video
 * in place. The play button and the chapters both lead to the `video` element in `CardStage`,
 * whose events come back here through `playerEvents`. Time updates go to `playback`, which the
 * chapters pane reads, and to `watched`, which reports the ranges through `onWatched`. `startAt`
 * carries a position over to a video that hasn't loaded yet or must load again.
 */
import { type MouseEvent, type ReactNode, type SyntheticEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { OpenUrl } from '../../conversation/body/linkify';
import { MarkdownBody } from '../../conversation/body/markdown/MarkdownBody';
import { currentDomain } from '../../foundation/addresses';
import controls from '../../foundation/controls/controls.module.css';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { pauseOtherSound } from '../../media/pauseOtherSound';
import type { Recording } from '../service/recorderRecords';
import { useWatchedTime } from '../useWatchedTime';
import { ChaptersPane } from '../viewer/ChaptersPane';
import { Playback } from '../viewer/Playback';
import { formatRecordingTime, type WatchedRange } from '../watchedTime';
import { CardStage } from './CardStage';
import styles from './RecorderChatCard.module.css';

interface RecorderChatCardViewProps {
  recordingId: number;
  /** Null until the recording is loaded. */
  recording: Recording | null;
  /** Title in the chat message, shown until the recording is loaded. */
  title: string | null;
  /**
   * Duration from the chat message, shown while the recording itself gives no positive duration.
   */
  durationLabel: string | null;
  note?: ReactNode;
  openUrl: OpenUrl;
  onOpenInRecorder?: (event: MouseEvent<HTMLElement>) => void;
  onMediaError: () => void;
  onWatched: (ranges: WatchedRange[]) => void;
}

type Panel = 'summary' | 'chapters';

/**
 * Joins the known facts. Without a recording, the label '1:05' is the whole result. A viewer count
 * of 0 is still shown, because the check is for a number and not for a positive one.
 */
function factsOf(recording: Recording | null, durationLabel: string | null): string {
  const seconds = recording?.duration_seconds ?? 0;
  const viewers = recording?.unique_viewers_count;
  return [
    seconds > 0 ? formatRecordingTime(seconds) : durationLabel,
    typeof viewers === 'number' && translateFormat('recorder_seen_by', { count: viewers }),
  ]
    .filter(Boolean)
    .join(' · ');
}

export function RecorderChatCardView(props: RecorderChatCardViewProps) {
  const { recordingId, recording, note, openUrl, onOpenInRecorder, onMediaError, onWatched } = props;
  const [panel, setPanel] = useState<Panel | null>(null);
  const [isPlaying, setPlaying] = useState(false);
  // Created once per card, so the position survives each new rendering.
  const [playback] = useState(() => new Playback());
  const player = useRef<HTMLVideoElement>(null);
  // Position in seconds where the video starts once its metadata is loaded. 0 means no wish. It's
  // a ref, because changing it needn't render the card again.
  const startAt = useRef(0);
  const watched = useWatchedTime(recordingId, onWatched);

  const title = recording?.title || props.title || '';
  const summary = recording?.summary_markdown;
  const hasChapters = Boolean(recording?.chapters?.length);
  // If a reload makes this false, the stage goes back to the preview, but `isPlaying` keeps its
  // value. The video therefore returns when it can be played again.
  const canPlay = recording?.kind === 'video' && recording.status === 'ready' && Boolean(recording.url);

  // Jumps to a chapter. If the video is already shown, it's moved and played directly. Otherwise,
  // `flushSync` renders it at once, so that `player.current` is set when the focus is moved below.
  // For a chapter at 90 seconds, `startAt` is 90 until `onLoadedMetadata` moves the new video
  // there.
  const playFrom = (seconds: number) => {
    startAt.current = seconds;
    if (player.current) {
      player.current.currentTime = seconds;
      // If the video can't be played, for example because its URL has expired, `onError` handles this. So the error is
      // ignored here.
      void player.current.play().catch(() => {});
    } else flushSync(() => setPlaying(true));
    // After a click, the space bar then pauses the video. Otherwise, it would press the chapter again, and the video
    // would jump back.
    if (!document.activeElement?.matches(':focus-visible')) player.current?.focus({ preventScroll: true });
  };
  const playerEvents = {
    onPlay: ({ currentTarget }: SyntheticEvent<HTMLVideoElement>) => pauseOtherSound(currentTarget),
    onLoadedMetadata({ currentTarget }: SyntheticEvent<HTMLVideoElement>) {
      if (startAt.current > 0) currentTarget.currentTime = startAt.current;
      // The position has been used. If it stayed, a later load of the metadata would jump back to
      // it.
      startAt.current = 0;
    },
    onTimeUpdate({ currentTarget }: SyntheticEvent<HTMLVideoElement>) {
      playback.moveTo(currentTarget.currentTime);
      watched.track(currentTarget.currentTime);
    },
    onPause: watched.flush,
    onEnded: watched.flush,
    onError({ currentTarget }: SyntheticEvent<HTMLVideoElement>) {
      // The video's URL has probably expired. When the recording has been loaded again with new URLs, the video
      // continues at the same position, or at the chapter that the user has chosen.
      startAt.current = currentTarget.currentTime || startAt.current;
      // Asks the parent to load the recording again. If the video failed at 42 seconds, `startAt`
      // is now 42. A new URL makes the element load its metadata again, and `onLoadedMetadata`
      // then returns to 42. If the video failed at 0, the chosen chapter is kept.
      onMediaError();
    },
  };
  // One state value holds the open panel, so opening the chapters closes the summary. Clicking the
  // open panel's button sets null and closes it.
  const toggle = (name: Panel, key: string) => (
    <button
      type="button"
      className={styles.toggle}
      aria-expanded={panel === name}
      onClick={() => setPanel(panel === name ? null : name)}
    >
      {translator.__(key)}
    </button>
  );
  return (
    <section className={styles.card} aria-label={title}>
      <CardStage
        recording={recording}
        title={title}
        player={player}
        playerEvents={playerEvents}
        onMediaError={onMediaError}
        isPlaying={isPlaying && canPlay}
        onPlay={canPlay ? () => setPlaying(true) : undefined}
      />
      <div className={styles.words}>
        <span className={styles.title} dir="auto" title={title}>
          {title}
        </span>
        <span className={styles.line}>
          <span className={styles.facts}>{factsOf(recording, props.durationLabel)}</span>
          {onOpenInRecorder && (
            <button type="button" className={controls.link} onClick={onOpenInRecorder}>
              {translator.__('recorder_open_in_recorder')}
            </button>
          )}
        </span>
        {(summary || hasChapters) && (
          <span className={styles.toggles}>
            {summary && toggle('summary', 'recorder_tab_summary')}
            {hasChapters && toggle('chapters', 'recorder_tab_chapters')}
          </span>
        )}
        {panel === 'summary' && summary && (
          <div className={styles.panel}>
            <MarkdownBody text={summary} domain={currentDomain()} openUrl={openUrl} />
          </div>
        )}
        {panel === 'chapters' && recording && (
          <div className={styles.panel}>
            <ChaptersPane recording={recording} playback={playback} onSeek={canPlay ? playFrom : undefined} />
          </div>
        )}
        {note && <div className={styles.note}>{note}</div>}
      </div>
    </section>
  );
}
