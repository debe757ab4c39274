/*
 * Decides whether finished notes deserve a desktop notification, and shows it with the number of
 * the user's own open action items. The conditions about the meeting and the user are checked
 * first, then the items are requested, and after that wait the session, the meeting and the
 * notification settings are checked. The time of each attempt is kept per meeting, because several
 * push events can report the same completion. A click on the notification opens the notepad at
 * that meeting.
 */
import { isWithin } from '../../../common/isWithin';
import { isWindowFocused } from '../../foundation/isWindowFocused';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk, RootState } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { decideSystemNotification } from '../../notifications/decideChatNotification';
import { showWebNotification } from '../../notifications/showWebNotification';
import type { Id } from '../../server/endpoints/pathParts';
import { actionItemsLoaded, meetingSelected } from '../aiNotepadSlice';
import { showNotesList } from '../list/showNotesList';
import { selectMeetingById } from '../notepadSelectors';
import type { NotepadActionItem } from '../records/actionItemRecords';
import { aiNotepadService } from '../service/aiNotepadService';

const TAG = '[aiNotepad/notesReady]';
/**
 * Two minutes. Further calls for the same meeting within this time show nothing.
 */
const LEAST_GAP_MS = 120_000;
const SHOWN_MS = 600_000;

/** Time of the last notification, in milliseconds since the epoch. Keyed by meeting ID. */
const notifiedAt = new Map<string, number>();
// The map lives as long as the window, not the session. Without this, an attempt from one session
// could suppress a notification in the next.
atSessionEnd(() => notifiedAt.clear());

/**
 * True when the user must be notified: they own the meeting, aren't looking at the notepad, and haven't just been
 * notified about it.
 */
function shouldNotify(state: RootState, meetingId: Id): boolean {
  const meeting = selectMeetingById(state, meetingId);
  const userId = state.auth.currentUserId;
  // The creator counts as the owner only if the meeting names no owner. IDs are compared as
  // strings below, because one side can be the number 7 and the other the string "7".
  const ownerId = meeting?.owner_user_id ?? meeting?.created_by?.id;
  if (!meeting || meeting.has_ai_lifecycle === false) return false;
  if (!userId || ownerId == null || String(ownerId) !== String(userId)) return false;
  if (state.navigation.showNotepadPanel && isWindowFocused()) return false;
  // A meeting without an entry counts as notified infinitely long ago, so its first notification
  // is never held back.
  return !isWithin(LEAST_GAP_MS, notifiedAt.get(String(meetingId)) ?? Number.NEGATIVE_INFINITY);
}

/**
 * An item without an assignee yields an empty string, which matches no user ID. Either the status
 * or the done flag is enough to close an item.
 */
const isOpenItemOf =
  (userId: Id) =>
  ({ assignee, status, done }: NotepadActionItem): boolean =>
    String(assignee?.user_id ?? assignee?.id ?? '') === String(userId) && status !== 'completed' && !done;

/** Returns the number of the meeting's open action items that are assigned to the user. */
const countOwnItems =
  (meetingId: Id): AppThunk<Promise<number>> =>
  async (dispatch, getState) => {
    const { sessionId, currentUserId } = getState().auth;
    const stillSignedIn = whileSignedIn(getState);
    try {
      const items = await aiNotepadService.listActionItems(sessionId, meetingId);
      if (!items || !stillSignedIn()) return 0;
      // The whole list is stored, not just the user's items, so the meeting's action items are up
      // to date when the user clicks the notification.
      dispatch(actionItemsLoaded({ meetingId, items }));
      return items.filter(isOpenItemOf(currentUserId)).length;
    } catch (failure) {
      log.error(`${TAG} action items`, failure);
      // A failed request doesn't prevent the notification. Its text is then the one for zero
      // items.
      return 0;
    }
  };

function bodyText(count: number): string {
  if (count === 0) return translator.__('ai_notepad_ready_body_none');
  if (count === 1) return translator.__('ai_notepad_ready_body_one');
  return fillTemplate('ai_notepad_ready_body_many', { count });
}

const openMeetingOfNotice =
  (meetingId: Id): AppThunk =>
  (dispatch) => {
    dispatch(navigationSliceActions.toggleNotepadPanel(true));
    dispatch(showNotesList());
    dispatch(meetingSelected({ meetingId, outsideList: true }));
    try {
      platform.ipc.send('focus-main-window', 'ai-notepad:notes-ready');
    } catch (failure) {
      log.error(TAG, failure);
    }
  };

/**
 * Shows a desktop notification when the AI has finished the notes of the user's meeting. Returns true if it was shown.
 */
export const notesReady =
  (meetingId: Id): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    if (!shouldNotify(getState(), meetingId)) return false;
    const stillSignedIn = whileSignedIn(getState);
    // Must be set before the first await. A second event that arrives while the items are loading
    // would otherwise pass the check too, and the user would see two notifications. The time stays
    // even if nothing is shown in the end.
    notifiedAt.set(String(meetingId), Date.now());
    const count = await dispatch(countOwnItems(meetingId));
    // Read again, because the meeting may have been removed or renamed while the items were
    // loading.
    const meeting = selectMeetingById(getState(), meetingId);
    if (!stillSignedIn() || !meeting) return false;
    const { showToaster, playSound } = decideSystemNotification(getState());
    if (!showToaster) return false;
    const title = meeting.title?.trim() || translator.__('ai_notepad_untitled_note');
    const open = () => {
      // The notification can outlive the session, so a late click must not open the meeting for
      // whoever is signed in then.
      if (stillSignedIn()) dispatch(openMeetingOfNotice(meetingId));
    };
    try {
      const headline = fillTemplate('ai_notepad_notes_ready_title', { title });
      await showWebNotification(headline, bodyText(count), '', open, SHOWN_MS, !playSound);
      return true;
    } catch (failure) {
      log.error(`${TAG} notification failed`, failure);
      return false;
    }
  };
