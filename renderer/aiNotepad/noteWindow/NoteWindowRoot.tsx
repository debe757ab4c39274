/*
 * Runs a window that holds one note, from loading it to closing the window. The note ID goes to
 * `openNoteWindow`, which fills the store, and the component then renders whatever meeting the
 * store marks as shown. Separate effects keep the theme, the document title and the note's
 * contents up to date. Without a session the page shows only the signed-out message.
 */
import { useEffect, useRef } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { log } from '../../foundation/log/log';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { applyStoredAppearance, followSystemScheme } from '../../foundation/theme/applyStoredAppearance';
import { themeApply } from '../../foundation/theme/themeApply';
import { getTheme } from '../../server/brandingService';
import { refreshActionItems } from '../actionItems/refreshActionItems';
import { reloadArtifacts } from '../artifacts/loadArtifacts';
import { MeetingDetailContainer } from '../detail/MeetingDetailContainer';
import { reloadNote } from '../realtime/followOtherWindows';
import { selectShownMeeting } from '../selectors/meetingSelectors';
import { NoteWindowFrame } from './NoteWindowFrame';
import { openNoteWindow } from './openNoteWindow';

/** Applies the same theme as in the main window. */
function useLook(): void {
  const sessionId = useSelector(({ auth }: RootState) => auth.sessionId);
  useEffect(() => {
    if (!sessionId) return;
    // A failure is only logged, so the window keeps the look it already has.
    getTheme(sessionId)
      .then(themeApply)
      .catch((failure) => log.warn('[NoteWindow/theme] server', failure));
  }, [sessionId]);
  useEffect(() => {
    const follow = ({ key }: StorageEvent) => {
      // Storage events reach the other windows of the same origin, not the one that made the
      // change. The key is null when the whole storage was cleared.
      if (key === 'appearance' || key === null) applyStoredAppearance();
    };
    addEventListener('storage', follow);
    const unfollow = followSystemScheme(applyStoredAppearance);
    return () => {
      removeEventListener('storage', follow);
      unfollow();
    };
  }, []);
}

/** Page of a window that shows a single note. Closes the window when the note is deleted. */
export function NoteWindowRoot({ noteId }: { noteId: string }) {
  const dispatch: AppDispatch = useDispatch();
  const sessionId = useSelector(({ auth }: RootState) => auth.sessionId);
  const isSignedIn = Boolean(sessionId);
  const meeting = useSelector(selectShownMeeting);
  const isShown = meeting !== null;
  const wasShown = useRef(false);
  useLook();

  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again when another user has signed in
  useEffect(() => {
    // The thunk returns early without a session, so it has to run again once `isSignedIn` turns
    // true.
    void dispatch(openNoteWindow(noteId));
  }, [dispatch, noteId, isSignedIn]);

  // Only the main window receives push events, and it may have missed some. So a note window also reloads its note when
  // it gets the focus.
  const isWrittenUp = meeting?.has_ai_lifecycle !== false && meeting?.status === 'completed';
  useEffect(() => {
    const reread = () => {
      // The note itself is reloaded in any state. Action items and artifacts follow only for a
      // completed note whose `has_ai_lifecycle` isn't false.
      dispatch(reloadNote(noteId));
      if (!isWrittenUp || !sessionId) return;
      void dispatch(refreshActionItems(noteId));
      void dispatch(reloadArtifacts(sessionId, noteId));
    };
    addEventListener('focus', reread);
    return () => removeEventListener('focus', reread);
  }, [dispatch, noteId, sessionId, isWrittenUp]);

  const title = meeting?.title?.trim();
  useEffect(() => {
    if (isShown) document.title = title || translator.__('ai_notepad_untitled_note');
  }, [isShown, title]);

  useEffect(() => {
    // Closes only on the change from shown to not shown. While the note is still loading,
    // `wasShown` is false and the window stays open. The comparison must come before the ref is
    // overwritten.
    if (wasShown.current && !isShown) window.close();
    wasShown.current = isShown;
  }, [isShown]);

  // This return has to stay below the hooks, because React needs the same hooks to run in each
  // render.
  if (!isSignedIn) return <NoteWindowFrame signedOut />;
  return (
    <NoteWindowFrame>{isShown ? <MeetingDetailContainer /> : <ListPlaceholder state="loading" />}</NoteWindowFrame>
  );
}
