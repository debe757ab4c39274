import { forwardResultLabel } from '../../chats/wording/sendResultLabel';
import { findPosted, type KnownMessages, newestKnown } from '../../composer/send/findPosted';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';
import { sortByNameMatch } from '../../people/picker/sortByNameMatch';
import { failureWords } from '../../server/chatAdapters/failures';
import type { Chat } from '../../server/chatAdapters/records';
import { toChat } from '../../server/chatAdapters/toChat';
import { eachOf, isPayload, type Payload, trimmedText } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { postOrFind } from '../../server/lostResponses/postOrFind';
import { requireResponse } from '../../server/requireResponse';
import { messageActionsActions as actions } from '../changes/messageActionsSlice';
import { FORWARD_TARGET_LIMIT, type ForwardSource, type ForwardTarget, type MessageSource } from './forwardState';
import { forwardTargetName } from './forwardTargetName';

const ROOMS_A_SEARCH = 20;

function blockedReasonOf({ sendRestriction, archived, canSendIM }: Chat): string | null {
  if (sendRestriction) return sendRestriction.message;
  if (archived) return translator.__('chat_forward_archived');
  return canSendIM ? null : translator.__('chat_forward_cannot_post');
}

/** Converts a room from the server to an entry in the list of possible recipients. Null when the value isn't a room. */
export function toForwardTarget(room: unknown): ForwardTarget | null {
  const chat = toChat(room);
  if (!chat?.teamId) return null;
  return {
    roomId: chat.teamId,
    name: chat.name ?? '',
    kind: chat.roomType ?? 'direct',
    isPublic: chat.isPublic === true,
    photo: chat.photo ?? '',
    look: chat.channelLook ?? null,
    blockedReason: blockedReasonOf(chat),
  };
}

export const searchForwardTargets =
  (query: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (!getState().messageActions.forward) return;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(actions.forwardQueryChanged(query));
    try {
      const options = { q: query, perPage: ROOMS_A_SEARCH, includeNoteToSelf: true };
      const response = requireResponse(await chatService.listRooms(getState().auth.sessionId, options));
      const results = sortByNameMatch(eachOf(response.rooms, toForwardTarget), query);
      if (stillSignedIn()) dispatch(actions.forwardResultsLoaded({ query, results }));
    } catch (failure) {
      log.warn('[messageActions/forward-search]', failure);
      const error = failureWords(failure);
      if (stillSignedIn()) dispatch(actions.forwardSearchFailed({ query, error }));
    }
  };

/**
 * Opens the dialog for forwarding a message. Until the user types a search text, the dialog lists the first rooms that
 * the server returns.
 */
export const openForwardDialog =
  (source: MessageSource): AppThunk =>
  (dispatch) => {
    if (!source.serverId || !source.roomId) return;
    dispatch(actions.forwardOpened(source));
    void dispatch(searchForwardTargets(''));
  };

export const closeForwardDialog = () => actions.forwardClosed();

/**
 * Closes the dialog after sending, or shows in it why nothing was sent. If the dialog of another source has opened
 * meanwhile, for example for a screenshot, it stays as it is, and a failure is shown as a toast.
 */
export const endForward =
  (source: ForwardSource, failure: string | null): AppThunk =>
  (dispatch, getState) => {
    if (getState().messageActions.forward?.source === source) {
      dispatch(failure === null ? actions.forwardClosed() : actions.forwardSendFailed(failure));
    } else if (failure !== null) showToast(failure, 'error');
  };

/** Returns the reasons why some conversations didn't get the message, for example "Ops: Only admins can write here." */
export const refusalsOf = (refused: unknown, targets: readonly ForwardTarget[]): string[] =>
  eachOf(refused, (each) => {
    const reason = isPayload(each) && trimmedText(each.reason);
    if (!reason) return null;
    const target = targets.find(({ roomId }) => roomId === Number(each.room_id));
    return target ? `${forwardTargetName(target)}: ${reason}` : reason;
  });

type Forwarded = NonNullable<Awaited<ReturnType<typeof chatService.forwardMessage>>>;

/**
 * Called when a message was forwarded, but the response was lost. Returns the rooms that have received the message.
 * Null when none has.
 */
const findForwarded =
  (
    source: MessageSource,
    roomIds: readonly number[],
    known: readonly KnownMessages[],
    note: string,
  ): AppThunk<Promise<Forwarded | null>> =>
  async (dispatch) => {
    const isIt = ({ forwarded_from: from }: Payload) =>
      isPayload(from) && Number(from.message_id) === source.serverId && trimmedText(from.note) === note.trim();
    const looks = roomIds.map((roomId, place) => dispatch(findPosted(roomId, known[place] as KnownMessages, isIt)));
    const found = await Promise.all(looks);
    const ofRooms = (isWanted: (place: number) => boolean) =>
      roomIds.filter((_id, place) => isWanted(place)).map((room_id) => ({ room_id }));
    const forwarded = ofRooms((place) => found[place] !== null);
    if (forwarded.length === 0) return null;
    const reason = translator.__('something_went_wrong');
    return { forwarded, refused: ofRooms((place) => found[place] === null).map((room) => ({ ...room, reason })) };
  };

/** Sends the message to the chosen rooms. If none of them accepts it, the dialog stays open and shows the reason. */
export const forwardMessageAsync = (): AppThunk<Promise<boolean>> => async (dispatch, getState) => {
  const { forward } = getState().messageActions;
  if (!forward || forward.sending || forward.selected.length === 0 || forward.source.kind) return false;
  const { source, selected, note } = forward;
  const roomIds = selected.slice(0, FORWARD_TARGET_LIMIT).map(({ roomId }) => roomId);
  const stillSignedIn = whileSignedIn(getState);
  dispatch(actions.forwardSendStarted());
  try {
    const response = await postOrFind({
      key: ['forward', source.serverId, note, ...roomIds].join('\n'),
      isWanted: stillSignedIn,
      known: () => roomIds.map((roomId) => newestKnown(getState(), roomId)),
      find: (known) => dispatch(findForwarded(source, roomIds, known, note)),
      async post() {
        const { sessionId } = getState().auth;
        const copies = { roomIds, note };
        return requireResponse(await chatService.forwardMessage(sessionId, source.roomId, source.serverId, copies));
      },
    });
    const count = response?.forwarded?.length ?? 0;
    const reasons = refusalsOf(response?.refused, selected);
    const words = trimmedText(response?.message) || forwardResultLabel(count, reasons);
    if (!stillSignedIn()) return count > 0;
    dispatch(endForward(source, count === 0 ? words : null));
    if (count === 0) return false;
    showToast(words, reasons.length > 0 ? 'warning' : 'success');
    return true;
  } catch (failure) {
    log.warn('[messageActions/forward]', failure);
    const words = failureWords(failure);
    if (stillSignedIn()) dispatch(endForward(source, words));
    return false;
  }
};
