import { type MouseEvent, type ReactNode, useEffect, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectSessionId } from '../../auth/authSelectors';
import type { OpenUrl } from '../../conversation/body/linkify';
import { useIsNear } from '../../foundation/controls/useIsNear';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { selectRecorderChatCard, selectRecorderEnabled } from '../recorderSelectors';
import { recorderService } from '../service/recorderService';
import { loadRecorderChatCardAsync } from './loadRecorderChatCardAsync';
import { RecorderChatCardView } from './RecorderChatCardView';

const READ_AGAIN_MS = 15_000;

interface RecorderChatCardProps {
  recordingId: number;
  /** Address of the recording's page. Empty when the message has no link. */
  url: string;
  title?: string | null;
  durationLabel?: string | null;
  note?: ReactNode;
  /** Shown instead of the card, for example when the recording was deleted. */
  fallback?: ReactNode;
  onOpen: OpenUrl;
}

/**
 * The card of a recording in a message. Loads the recording when the user scrolls near the card, and reloads it until
 * it can be played.
 */
export function RecorderChatCard(props: RecorderChatCardProps) {
  const { recordingId, url, title = null, durationLabel = null, note, fallback = null, onOpen } = props;
  const dispatch = useDispatch<AppDispatch>();
  const isEnabled = useSelector(selectRecorderEnabled);
  const token = useSelector(selectSessionId);
  const card = useSelector((state: RootState) => selectRecorderChatCard(state, recordingId));
  const holder = useRef<HTMLDivElement>(null);
  const isNear = useIsNear(holder);
  const hasMediaFailed = useRef(false);

  const isWanted = isEnabled && isNear;
  const isSettled = card?.status === 'none' || card?.recording?.status === 'ready';
  useEffect(() => {
    if (isWanted) void dispatch(loadRecorderChatCardAsync(recordingId));
  }, [isWanted, recordingId, dispatch]);
  useEffect(() => {
    if (!isWanted || isSettled) return undefined;
    const readAgain = () => void dispatch(loadRecorderChatCardAsync(recordingId, { force: true }));
    const timer = setInterval(readAgain, READ_AGAIN_MS);
    return () => clearInterval(timer);
  }, [isWanted, isSettled, recordingId, dispatch]);

  // Usually, an image or video can't be loaded because its signed URL has expired. Loading the recording again returns
  // new URLs.
  const onMediaError = () => {
    if (hasMediaFailed.current) return;
    hasMediaFailed.current = true;
    void dispatch(loadRecorderChatCardAsync(recordingId, { force: true }));
  };
  const isShown = isEnabled && card?.status !== 'none' && Boolean(card?.recording || title);
  const page = url || card?.recording?.web_url;
  return (
    <div ref={holder}>
      {isShown ? (
        <RecorderChatCardView
          recordingId={recordingId}
          recording={card?.recording ?? null}
          title={title}
          durationLabel={durationLabel}
          note={note}
          openUrl={onOpen}
          onOpenInRecorder={page ? (event: MouseEvent<HTMLElement>) => onOpen(page, event) : undefined}
          onMediaError={onMediaError}
          onWatched={(ranges) => void recorderService.reportWatch(token, recordingId, ranges)}
        />
      ) : (
        fallback
      )}
    </div>
  );
}
