/*
 * Stands in for a part of a note whose content isn't there yet. It shows an offline message, a
 * loading placeholder or an error with a retry button, depending on the connection and on whether
 * the store marks the note as incomplete.
 */
import { useDispatch, useSelector } from 'react-redux';
import { useRetryAfterOutage } from '../../foundation/session/useRetryAfterOutage';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { selectIsOnline } from '../../navigation/selectIsOnline';
import type { Id } from '../../server/endpoints/pathParts';
import { openMeeting } from '../opening/openMeeting';
import { FailedPlaceholder, GeneratingPlaceholder, OfflinePlaceholder } from './artifactPlaceholders';

interface UnloadedPartProps {
  meetingId: Id;
  /** Text for screen readers while this part of the note is being loaded. */
  loadingText?: string;
  offlineText: string;
}

/** Placeholder for a part of the note that is being loaded, or that couldn't be loaded. */
export function UnloadedPart({ meetingId, loadingText, offlineText }: UnloadedPartProps) {
  const dispatch: AppDispatch = useDispatch();
  // The notes are keyed by string, so the id is converted. A missing entry means that loading
  // hasn't failed.
  const hasFailed = useSelector(({ aiNotepad }: RootState) => aiNotepad.incompleteNotes[String(meetingId)] === true);
  const isOnline = useSelector(selectIsOnline);
  const sessionId = useSelector(({ auth }: RootState) => auth.sessionId);
  // Opens the whole meeting again, not just this part.
  const retry = () => void dispatch(openMeeting(sessionId ?? '', meetingId));
  // Registered only after a failure, so that a load still in progress isn't started a second time.
  useRetryAfterOutage(hasFailed ? retry : undefined);
  // Being offline takes precedence over an earlier failure, since retrying needs a connection.
  if (!isOnline) return <OfflinePlaceholder text={offlineText} />;
  if (!hasFailed) return <GeneratingPlaceholder text={loadingText ?? translator.__('please_wait')} />;
  const reason = translator.__('ai_notepad_part_unread');
  return (
    <FailedPlaceholder status={{ status: 'failed', reason, regenerating: false }} isOnline={isOnline} onRetry={retry} />
  );
}
