/*
 * Changes action items on the server and in the store. Ticking an item updates the store first and
 * corrects it when the server has answered. Creating, editing and deleting wait for the server,
 * and go through `change`, which turns a failure into a toast and the result false. A response
 * that arrives after the session has ended no longer touches the store in these three.
 */
import { DAY_MS } from '../../../common/durations';
import { log } from '../../foundation/log/log';
import { nameRank } from '../../foundation/searching/nameRank';
import { atSessionEnd, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { trackAnalyticsEvent } from '../../foundation/trackAnalyticsEvent';
import { showToast } from '../../foundation/utils/showToast';
import { refreshHomePart } from '../../home/loadHomePart';
import { selectOwnProfile } from '../../people/ownProfile/selectOwnProfile';
import type { Id } from '../../server/endpoints/pathParts';
import { isMissing } from '../../server/isMissingOrForbidden';
import { actionItemRemoved, actionItemToggled, actionItemToggleReverted, actionItemUpserted } from '../aiNotepadSlice';
import { analyticsMeetingId } from '../analyticsMeetingId';
import { selectMeetingActionItems } from '../notepadSelectors';
import type { ActionItemChanges, NotepadActionItem } from '../records/actionItemRecords';
import type { ShareCandidate } from '../records/sharingRecords';
import { aiNotepadService } from '../service/aiNotepadService';
import { sendOnce } from '../service/sendOnce';
import { loadActionItemsAsync } from './loadActionItems';

/**
 * The note's ID goes through `analyticsMeetingId` before it is sent.
 */
const track = (event: string, meetingId: Id, fields: object = {}) =>
  trackAnalyticsEvent({ event, ...fields }, { meeting_id: analyticsMeetingId(meetingId) });

/**
 * A missing or unreadable date gives NaN and therefore 0. A date in the future, for example
 * because two clocks differ, also gives 0. An age of 36 hours gives 1.
 */
function ageInDays(createdAt: string | undefined): number {
  const age = Date.now() - Date.parse(createdAt ?? '');
  return Number.isNaN(age) ? 0 : Math.max(0, Math.floor(age / DAY_MS));
}

/** The server's state of items whose checkbox the user has just clicked. Keyed by item ID. */
const ticking = new Map<string, { isDone: boolean; underWay: number }>();
// A request that is still running then no longer finds its entry in the map, and ends without a
// dispatch.
atSessionEnd(() => ticking.clear());

/** Shows the user's change at once. If the request fails, the item shows the server's state again. */
export const toggleActionItemDoneAsync =
  (meetingId: Id, itemId: Id, done: boolean): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const items = selectMeetingActionItems(getState(), meetingId);
    // IDs can be numbers or strings, so they are compared as text. The item is only needed for its
    // age in the analytics event.
    const item = items.find(({ id }) => String(id) === String(itemId));
    const key = String(itemId);
    // For the first click, the server's state must be the opposite of what the user asks for. A
    // further click during the request reuses the entry and so keeps the state that the server
    // last confirmed.
    const ticks = ticking.get(key) ?? { isDone: !done, underWay: 0 };
    ticking.set(key, ticks);
    ticks.underWay += 1;
    dispatch(actionItemToggled({ meetingId, actionItemId: itemId, done }));
    try {
      await aiNotepadService.updateActionItem(getState().auth.sessionId, itemId, { done });
      // Only a successful response changes the known state. After a failure it keeps its value,
      // which is what the item goes back to.
      ticks.isDone = done;
      track('action_item_toggled', meetingId, { done, age_days: ageInDays(item?.created_at) });
    } catch (failure) {
      log.error('[aiNotepad/toggleDone]', failure);
      if (stillSignedIn()) showToast('ai_notepad_action_item_toggle_failed', 'error');
    }
    ticks.underWay -= 1;
    // Only the last open request settles the item, otherwise an early response would undo a newer
    // click. The second check ends requests whose entry was cleared at the end of the session.
    if (ticks.underWay > 0 || ticking.get(key) !== ticks) return;
    ticking.delete(key);
    // Example: the user ticks an open item and unticks it at once. The first request succeeds, so
    // `isDone` is true. The second fails with `done` false. The values differ, so the item is
    // reverted to done.
    const settled = ticks.isDone === done ? actionItemToggled : actionItemToggleReverted;
    dispatch(settled({ meetingId, actionItemId: itemId, done: ticks.isDone }));
    // The Today page lists the same item.
    dispatch(refreshHomePart('actions'));
  };

/** Runs a request that changes a note's items, and shows a toast if it fails. Returns true on success. */
const change =
  (tag: string, failedText: string, run: (isWanted: () => boolean) => Promise<void>): AppThunk<Promise<boolean>> =>
  async (_dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      // `run` gets the session check, so that it can skip store updates after a sign-out.
      await run(stillSignedIn);
      return true;
    } catch (failure) {
      log.error(`[aiNotepad/${tag}]`, failure);
      if (stillSignedIn()) showToast(failedText, 'error');
      return false;
    }
  };

/** Throws if the response has no item, because the app then doesn't know what the server has stored. */
function stored(item: NotepadActionItem, operation: string): NotepadActionItem {
  if (!item.id) throw new Error(`${operation} returned no action item`);
  return item;
}

export const createActionItem =
  (meetingId: Id, fields: ActionItemChanges): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const title = fields.title?.trim();
    // A blank title ends here, without a request or a toast.
    if (!title) return false;
    return dispatch(
      change('createActionItem', 'ai_notepad_action_item_save_failed', async (isWanted) => {
        const { sessionId } = getState().auth;
        const sent = { ...fields, title };
        // The note and the exact fields identify this creation. The idempotency key goes along
        // with the request, so that a repeated attempt can be recognized as the same one.
        const item = await sendOnce(['item', String(meetingId), sent], (idempotencyKey) =>
          aiNotepadService.createActionItem(sessionId, meetingId, sent, { idempotencyKey }),
        );
        // `stored` runs only for a session that still exists. Its error is handled by `change`
        // like a failed request.
        if (isWanted()) dispatch(actionItemUpserted({ meetingId, item: stored(item, 'create') }));
        // Analytics learns only whether the fields are set, not the person or the date.
        const has = { has_assignee: Boolean(fields.assignee_user_id), has_due: Boolean(fields.due_date) };
        track('action_item_created', meetingId, has);
      }),
    );
  };

export const editActionItem =
  (meetingId: Id, itemId: Id, patch: ActionItemChanges): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const title = patch.title?.trim();
    // An undefined title means that the title isn't being changed, which is allowed. Only a title
    // that is blank after trimming is refused.
    if (title === '') return false;
    return dispatch(
      change('editActionItem', 'ai_notepad_action_item_save_failed', async (isWanted) => {
        // Replaces the title by the trimmed one, but adds no title if the patch has none: { title:
        // ' Call ', due_date: null } becomes { title: 'Call', due_date: null }.
        const sent = { ...patch, ...(title && { title }) };
        const { sessionId } = getState().auth;
        const item = await aiNotepadService.updateActionItem(sessionId, itemId, sent).catch(async (failure) => {
          // If somebody else has deleted the item, reloads the list. The item's form then says that the item no longer
          // exists.
          if (isMissing(failure) && isWanted()) await dispatch(loadActionItemsAsync(sessionId, meetingId));
          // Passed on even after the reload, so that `change` reports the failure and returns
          // false.
          throw failure;
        });
        if (isWanted()) dispatch(actionItemUpserted({ meetingId, item: stored(item, 'update') }));
        track('action_item_edited', meetingId, { fields: Object.keys(patch) });
      }),
    );
  };

export const deleteActionItem =
  (meetingId: Id, itemId: Id): AppThunk<Promise<boolean>> =>
  (dispatch, getState) =>
    dispatch(
      change('deleteActionItem', 'ai_notepad_action_item_delete_failed', async (isWanted) => {
        await aiNotepadService.deleteActionItem(getState().auth.sessionId, itemId);
        if (isWanted()) dispatch(actionItemRemoved({ meetingId, itemId }));
        track('action_item_deleted', meetingId);
      }),
    );

/** Searches for people to whom an action item can be assigned. Adds the user, whom the server doesn't find. */
export const findAssignees =
  (query: string): AppThunk<Promise<readonly ShareCandidate[]>> =>
  async (_dispatch, getState) => {
    const people = await aiNotepadService.searchShareCandidates(getState().auth.sessionId, query);
    const { id, name, photo } = selectOwnProfile(getState()) ?? {};
    // A profile without an ID or name can't be offered. The rank is compared with null, so a rank
    // of 0 still counts as a match. The last check prevents a duplicate if the server did return
    // the user.
    const isLeftOut =
      id && name && nameRank(name, query) !== null && !people.some((each) => each.user_id === String(id));
    return isLeftOut ? [...people, { user_id: String(id), name, ...(photo && { avatar_url: photo }) }] : people;
  };
