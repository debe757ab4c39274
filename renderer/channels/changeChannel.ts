/*
 * Changes existing channels: archiving, visibility, leaving, deleting, restoring, and converting a
 * group to a channel. Confirmed changes and conversions start from a dialog held in the `channels`
 * slice, which is marked as submitting before the request goes out. When a response is lost, the
 * room is looked up to learn whether the change took place. Results reach the store only while the
 * same user is signed in, and a dialog is closed or given an error only if it is still the one
 * that started the request.
 */
import { noticeActions } from '../foundation/dialogs/noticeActions';
import { log } from '../foundation/log/log';
import { nextRequestNumber } from '../foundation/session/ChangeLog';
import { runOwnRemoval } from '../foundation/session/runOwnRemoval';
import { whileSignedIn } from '../foundation/session/sessionLife';
import type { AppThunk } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { deleteTeamFromAllPlaces } from '../people/teams/leaveTeams';
import { describeFailure, failureWords, toServerRefusal } from '../server/chatAdapters/failures';
import { isChannelChat } from '../server/chatAdapters/roomKinds';
import { toChat } from '../server/chatAdapters/toChat';
import { flag } from '../server/chatAdapters/valueRules';
import { chatService } from '../server/chatService/chatService';
import { postOrFind } from '../server/lostResponses/postOrFind';
import { sendOrFind } from '../server/lostResponses/sendOrFind';
import { requireResponse } from '../server/requireResponse';
import type { ChannelChange } from './channelConfirmKinds';
import { type ChannelConfirm, channelsActions, type GroupConversion } from './channelsSlice';
import { findChannelChange } from './findChannelChange';
import { changeRoom, updateKnownRoom } from './updateKnownRoom';

export type { ChannelChange } from './channelConfirmKinds';

type Id = string | number;

interface GroupToConvert {
  roomId: Id | null;
  userIds?: readonly Id[];
  reason?: string | null;
}

interface ChannelToChange {
  id: string;
  teamId: number | null;
  name?: string | null;
}

const showError = (message: string) => noticeActions.dialogue({ title: translator.__('error_word'), message });

export const openChannelConfirm = (kind: ChannelChange, { id, teamId, name }: ChannelToChange) =>
  channelsActions.confirmOpened({ kind, chatId: id, roomId: Number(teamId), name: name ?? '' });

export const closeChannelConfirm = () => channelsActions.confirmClosed();

/**
 * Sends the request and resolves to a thunk that applies the result. Nothing is written to the
 * store before the caller dispatches that thunk, so the caller can first check that the user is
 * still signed in.
 */
type Change = (token: string | null, confirm: ChannelConfirm) => Promise<AppThunk>;

/**
 * Leaving and deleting use the same request and differ only in the option: room 5 is left with
 * `(token, 5)` and deleted for everyone with `(token, 5, { forAll: true })`. Both then remove the
 * chat locally.
 */
const remove =
  (forAll: boolean): Change =>
  async (token, { chatId, roomId }) => {
    await (forAll ? chatService.deleteRoom(token, roomId, { forAll }) : chatService.deleteRoom(token, roomId));
    return deleteTeamFromAllPlaces(chatId, roomId);
  };

const setVisibility =
  (isPublic: boolean): Change =>
  (token, { roomId }) =>
    changeRoom(() => chatService.setChannelVisibility(token, roomId, isPublic));

/**
 * The `Record` type demands an entry for each kind, so a new `ChannelChange` does not compile
 * until its request is defined here.
 */
const changes: Record<ChannelChange, Change> = {
  archive: (token, { roomId }) => changeRoom(() => chatService.archiveChannel(token, roomId)),
  make_private: setVisibility(false),
  make_public: setVisibility(true),
  leave: remove(false),
  delete: remove(true),
};

/**
 * Sends the confirmed change. If the response was lost, checks whether the server has made the change, so that no false
 * error is shown.
 */
const makeChange = (token: string | null, confirm: ChannelConfirm): Promise<AppThunk> => {
  const make = () => changes[confirm.kind](token, confirm);
  const find = () => findChannelChange(token, confirm);
  return runOwnRemoval(`room ${confirm.roomId}`, () => sendOrFind(make, find));
};

/** Changes, deletes or leaves the channel after the user has confirmed it. */
export const confirmChannelActionAsync = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { confirm } = getState().channels;
  // A second click while the request is running ends here, so the change is sent once.
  if (!confirm || confirm.submitting) return;
  const stillSignedIn = whileSignedIn(getState);
  dispatch(channelsActions.confirmStarted());
  // Read again after `confirmStarted`, because that action replaces the object in the store. The
  // earlier `confirm` would no longer be identical to it, and the dialog would never count as the
  // same one.
  const asked = getState().channels.confirm;
  /**
   * True while the dialog of this change is open. If a dialog for another channel is open instead, it must stay open.
   */
  const isStillAsked = () => getState().channels.confirm === asked;
  try {
    const taken = await makeChange(getState().auth.sessionId, confirm);
    if (!stillSignedIn()) return;
    dispatch(taken);
    if (isStillAsked()) dispatch(channelsActions.confirmClosed());
  } catch (failure) {
    if (!stillSignedIn()) return;
    log.warn(`[channels/${confirm.kind}]`, describeFailure(failure));
    // If the dialog was closed or replaced in the meantime, the failure is only logged.
    if (isStillAsked()) dispatch(channelsActions.confirmFailed(failureWords(failure)));
  }
};

/** Restores an archived channel, so that messages can be sent again. */
export const restoreChannelAsync =
  (roomId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const token = getState().auth.sessionId;
    const stillSignedIn = whileSignedIn(getState);
    // Returns null while the room is still archived, which means that the change did not happen
    // and the error stands. Otherwise it wraps the room like a response.
    const find = async () => {
      const room = requireResponse(await chatService.getRoom(token, roomId));
      return flag(room.archived) ? null : { room };
    };
    try {
      // The lookup runs inside `changeRoom`, so a room found after a lost response is applied in
      // the same way as one from the response itself.
      const taken = await changeRoom(() => sendOrFind(() => chatService.restoreChannel(token, roomId), find));
      if (stillSignedIn()) dispatch(taken);
    } catch (failure) {
      if (!stillSignedIn()) return;
      log.error('[channels/restore]', describeFailure(failure));
      // Restoring starts without a dialog in the slice that could hold the error, so it is shown
      // as a notice.
      dispatch(showError(failureWords(failure)));
    }
  };

/**
 * Callers may pass ids as strings. `['8', 9]` is stored as `[8, 9]`, and missing user ids become
 * an empty list.
 */
export const openConvertToChannel = ({ roomId, userIds, reason }: GroupToConvert) =>
  channelsActions.convertOpened({
    roomId: Number(roomId),
    userIds: (userIds ?? []).map(Number),
    reason: reason ?? null,
  });

export const closeConvertToChannel = () => channelsActions.convertClosed();

/**
 * Converts a group to a channel. If the response was lost, checks whether the group is a channel now, because a second
 * request would be rejected.
 */
const convertOnce =
  (
    { roomId, userIds }: GroupConversion,
    name: string,
  ): AppThunk<ReturnType<typeof chatService.convertGroupToChannel>> =>
  (_dispatch, getState) => {
    // A function, so that each request reads the session id at the moment it is sent and not the
    // one from the start.
    const token = () => getState().auth.sessionId;
    return postOrFind({
      key: `convert ${roomId}`,
      isWanted: whileSignedIn(getState),
      post: async () => requireResponse(await chatService.convertGroupToChannel(token(), roomId, { name, userIds })),
      known: () => null,
      async find() {
        const room = requireResponse(await chatService.getRoom(token(), roomId));
        // A room that is still a group gives null, so it is not mistaken for a finished
        // conversion.
        return isChannelChat(toChat(room)) ? { room } : null;
      },
    });
  };

export const convertGroupToChannelAsync =
  (name: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { convert } = getState().channels;
    if (!convert || convert.submitting) return;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(channelsActions.convertStarted());
    // As with the confirmation, the object is read after the start action, so that a dialog opened
    // later for another group is not closed or given this error.
    const opened = getState().channels.convert;
    const isStillOpen = () => getState().channels.convert === opened;
    try {
      // Taken before the request is sent and passed on with the room, so it stands for the time of
      // asking and not for the time of the answer.
      const asked = nextRequestNumber();
      const result = await dispatch(convertOnce(convert, name.trim()));
      if (!stillSignedIn()) return;
      dispatch(updateKnownRoom(result?.room, asked));
      if (isStillOpen()) dispatch(channelsActions.convertClosed());
      // The new channel exists, but some people could not be added. The user sees the server's reason.
      const { message } = toServerRefusal({ error: result?.members_error });
      if (message) dispatch(showError(message));
    } catch (failure) {
      if (!stillSignedIn()) return;
      log.warn('[channels/convert]', describeFailure(failure));
      if (isStillOpen()) dispatch(channelsActions.convertFailed(failureWords(failure)));
    }
  };
