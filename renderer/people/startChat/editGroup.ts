/*
 * Loads and saves the settings, photo and name of an existing room. Each action creates
 * `stillSignedIn` before its request and checks it before dispatching the outcome, so that a late
 * response doesn't change the store of another session. The photo and name actions return an error
 * message for the caller to show, whereas loading and saving the settings report errors
 * themselves. They share the state of the start chat modal: the selected settings, the ID of the
 * room being edited and the processing flag.
 */
import { isSameChannelName } from '../../channels/makeChannelOnce';
import { changeRoom } from '../../channels/updateKnownRoom';
import { updateChatByTeamId } from '../../chats/lifecycle/chatUpdates';
import { reloadHistoryAfterChange } from '../../conversation/history/reloadHistory';
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { startChatModalActionTypes as types } from '../../modals/startChatModal';
import { describeFailure, failureWords } from '../../server/chatAdapters/failures';
import type { PermissionCode, PermissionCodes } from '../../server/chatAdapters/records';
import { filledTextOrNull, flag, isPayload } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { handleCommonErr } from '../../server/handleCommonErr';
import { sendOrFind } from '../../server/lostResponses/sendOrFind';
import { requireResponse } from '../../server/requireResponse';
import { showFailure } from '../showFailure';
import { getTeamDataAsync } from '../teams/loadTeams';
import { groupSettingsOf } from './groupChatSettingsTable';

type Id = string | number;

/** Loads the settings of a room into the dialog. Settings that the user has changed meanwhile are kept. */
export const getSettingsAsync =
  (roomId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    // Taken before the request, to find out afterwards which settings the user has changed in the
    // meantime.
    const { selectedSettings: before } = getState().modals.startChatModal;
    try {
      const response = await chatService.getRoomPermissions(getState().auth.sessionId, roomId);
      const { selectedSettings: now, teamIdEditGroupChatModal: shownRoomId } = getState().modals.startChatModal;
      // The dialog may have been closed or opened for another room by now. The comparison is
      // strict, so "5" and 5 count as different rooms and callers must pass the ID in the form
      // that the store holds.
      if (!response?.settings || !stillSignedIn() || shownRoomId !== roomId) return;
      const told = Object.entries(groupSettingsOf(response.settings));
      // If `im_permission` was "B" before the request and the user has chosen "S" since, the two
      // values differ and the server's value is left out.
      const untouched = told.filter(([code]) => now[code as PermissionCode] === before[code as PermissionCode]);
      dispatch({ type: types.SET_SETTINGS, settings: Object.fromEntries(untouched) });
    } catch (failure) {
      if (stillSignedIn()) dispatch(handleCommonErr(failure, '[StartModels Action getSettingsAsync]'));
    }
  };

/** Uploads a new photo for a room. Returns an error message, or null when the photo was saved. */
export const editGroupPicAsync =
  (file: File, roomId: Id): AppThunk<Promise<string | null>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    dispatch({ type: types.SET_IS_PROCESSING_SUBMIT, bool: true });
    try {
      await chatService.updateRoomPhoto(getState().auth.sessionId, roomId, file);
      return null;
    } catch (failure) {
      log.warn('[StartModels Action editGroupPicAsync]', describeFailure(failure));
      return failureWords(failure);
    } finally {
      if (stillSignedIn()) dispatch({ type: types.SET_IS_PROCESSING_SUBMIT, bool: false });
    }
  };

/** Renames a channel. Returns an error message, or null when the name was saved. */
export const renameChannelAsync =
  (roomId: Id, name: string): AppThunk<Promise<string | null>> =>
  async (dispatch, getState) => {
    const token = getState().auth.sessionId;
    // Read before the request, because the store may hold the new name later. If the room isn't in
    // the store, this is undefined and the comparison below passes for any name from the server.
    const before = getState().teamData.teamById.get(roomId)?.name;
    const stillSignedIn = whileSignedIn(getState);
    dispatch({ type: types.SET_IS_PROCESSING_SUBMIT, bool: true });
    try {
      const taken = await changeRoom(() =>
        sendOrFind(
          () => chatService.updateRoomDetails(token, roomId, { name }),
          async () => {
            // Finds out whether the rename was saved although its response was lost. When "Sales"
            // becomes "SALES", a room still named "Sales" equals `before` and gives null, while
            // "SALES" differs from it and counts as saved.
            const room = requireResponse(await chatService.getRoom(token, roomId));
            // `isSameChannelName` ignores capital letters. If only these were changed, the old name would pass too.
            return room.name !== before && isSameChannelName(room.name, name) ? { room } : null;
          },
        ),
      );
      if (stillSignedIn()) dispatch(taken);
      return null;
    } catch (failure) {
      log.warn('[StartModals/rename]', describeFailure(failure));
      return failureWords(failure);
    } finally {
      if (stillSignedIn()) dispatch({ type: types.SET_IS_PROCESSING_SUBMIT, bool: false });
    }
  };

/** Reloads the user's permissions in a room, because the new settings may have changed them. */
const applyRoomPermissionsToChat =
  (roomId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    try {
      const response = await chatService.getRoomPermissions(getState().auth.sessionId, roomId);
      // Without capabilities there is nothing to apply, and the chat keeps its current
      // permissions.
      if (!isPayload(response?.capabilities) || !stillSignedIn()) return;
      const { capabilities, settings } = response;
      dispatch(
        updateChatByTeamId(roomId, {
          canAddMembers: flag(capabilities.can_add_members),
          canSeeMembers: flag(capabilities.can_see_members),
          canSendIM: flag(capabilities.can_send_im),
          canSendImportantMsg: flag(capabilities.can_send_important_msg),
          imPermission: isPayload(settings) ? filledTextOrNull(settings.im_permission) : null,
        }),
      );
    } catch (failure) {
      // Only logged, because the settings themselves have already been saved at this point.
      log.error('[StartModals/actions] applyRoomPermissionsToChat', describeFailure(failure));
    }
  };

/**
 * Saves the changed settings of a room and then reloads what depends on them. The dialog closes
 * before the request, so an error is shown separately and not in the dialog.
 */
export const editGroupAsync =
  (changed: PermissionCodes, roomId: Id): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { auth, modals } = getState();
    const token = auth.sessionId;
    const stillSignedIn = whileSignedIn(getState);
    // The user may have opened the dialog for another room while the photo was being uploaded. It must then stay open.
    const isOpen = modals.startChatModal.teamIdEditGroupChatModal === roomId;
    if (isOpen) dispatch({ type: types.TOGGLE_CREATE_GROUP_CHAT_MODAL, toggle: false });
    try {
      const settings = groupSettingsOf(changed);
      // Without any group setting there is no request, but the reloads below still run, for
      // example after only the photo was changed.
      if (Object.keys(settings).length > 0) {
        await sendOrFind<unknown>(
          () => chatService.updateRoom(token, roomId, settings),
          async () => {
            // After a lost response, the save counts as done only if the server now has the wanted
            // value for each setting that was sent. One different value gives null.
            const now = requireResponse(await chatService.getRoomPermissions(token, roomId)).settings;
            return isPayload(now) && Object.entries(settings).every(([code, value]) => now[code] === value)
              ? now
              : null;
          },
        );
      }
      if (!stillSignedIn()) return;
      // Not awaited, because it handles its own errors and the other reloads don't need its
      // result.
      void dispatch(applyRoomPermissionsToChat(roomId));
      dispatch(reloadHistoryAfterChange(roomId));
      await dispatch(getTeamDataAsync(roomId));
    } catch (failure) {
      if (stillSignedIn()) dispatch(showFailure(failure, '[StartModels Action editGroupAsync]'));
    }
  };
