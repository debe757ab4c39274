/*
 * Opens the dialog for creating, renaming or deleting a group, and saves what the user enters in
 * it. `saveRoomGroupDialogAsync` checks the text, marks the dialog as saving and runs `create`,
 * `rename` or `remove` inside `runGroupChange`. Each of these sends its request first and changes
 * the store after the reply, if the user is still signed in. A rejected request ends in the shared
 * `catch`, which shows the error in the dialog.
 */
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { failureWords } from '../../server/chatAdapters/failures';
import { eachOf } from '../../server/chatAdapters/valueRules';
import { chatService } from '../../server/chatService/chatService';
import { postOrFind } from '../../server/lostResponses/postOrFind';
import { repeatUntilKnown } from '../../server/lostResponses/sendUntilKnown';
import { requireResponse } from '../../server/requireResponse';
import { runGroupChange } from './groupChanges';
import { roomGroupsActions as actions, type RoomGroupDialogState, selectRoomGroups } from './roomGroupsSlice';
import {
  assignRoomGroupAsync,
  loadRoomGroups,
  logFailure,
  placeInGroup,
  reloadGroupsAfterFailure,
  toRoomGroup,
} from './roomGroupThunks';

/** If `moveChatId` is given, this chat moves into the new group. */
export const openCreateRoomGroupDialog = (moveChatId: string | null = null) =>
  actions.roomGroupDialogOpened({ mode: 'create', moveChatId });
export const openRenameRoomGroupDialog = (groupId: number) =>
  actions.roomGroupDialogOpened({ mode: 'rename', groupId });
export const openDeleteRoomGroupDialog = (groupId: number) =>
  actions.roomGroupDialogOpened({ mode: 'delete', groupId });
export const closeRoomGroupDialog = actions.roomGroupDialogClosed;

type DialogOf<Mode> = Extract<RoomGroupDialogState, { mode: Mode }>;
/** `isGroupUnknown` is true when the response didn't contain the new group, so that all groups must be loaded again. */
type Save = AppThunk<Promise<{ isGroupUnknown: boolean }>>;

const create =
  ({ moveChatId }: DialogOf<'create'>, name: string, stillSignedIn: () => boolean): Save =>
  async (dispatch, getState) => {
    // Read again for each request, because a repeated request can run after the session ID in the
    // store has changed.
    const token = () => getState().auth.sessionId;
    const response = await postOrFind({
      key: `room group ${name}`,
      isWanted: stillSignedIn,
      post: () => chatService.createRoomGroup(token(), name),
      known: () => selectRoomGroups(getState()).map(({ id }) => id),
      async find(known) {
        const { room_groups: groups } = requireResponse(await chatService.listRoomGroups(token()));
        // Names needn't be unique, so a group with the same name counts as the new one only if its
        // ID wasn't known. With known ID 2 and a list that contains 9 "New", group 9 is found.
        const found = eachOf(groups, toRoomGroup).find((each) => each.name === name && !known.includes(each.id));
        return found ? { room_group: found } : null;
      },
    });
    const group = toRoomGroup(response?.room_group);
    if (!stillSignedIn()) return { isGroupUnknown: false };
    if (group) dispatch(actions.roomGroupAdded(group));
    dispatch(closeRoomGroupDialog());
    // The group is already in the store here. `assignRoomGroupAsync` handles its own failures, so
    // a refused move doesn't make the creation fail.
    if (group && moveChatId) await dispatch(assignRoomGroupAsync(moveChatId, group.id));
    return { isGroupUnknown: !group };
  };

const rename =
  (id: number, name: string, stillSignedIn: () => boolean): Save =>
  async (dispatch, getState) => {
    const response = await repeatUntilKnown({
      tag: '[roomGroups] rename',
      send: () => chatService.updateRoomGroup(getState().auth.sessionId, id, { name }),
    });
    if (stillSignedIn()) {
      // `toRoomGroup` turns a missing name into an empty string, so `||` is needed to fall back to
      // the typed name. A reply of `{}` also leads to the typed name.
      dispatch(actions.roomGroupChanged({ id, name: toRoomGroup(response?.room_group)?.name || name }));
      dispatch(closeRoomGroupDialog());
    }
    return { isGroupUnknown: false };
  };

const remove =
  (groupId: number, stillSignedIn: () => boolean): Save =>
  async (dispatch, getState) => {
    await repeatUntilKnown({
      tag: '[roomGroups] delete',
      isDeletion: true,
      send: () => chatService.deleteRoomGroup(getState().auth.sessionId, groupId),
    });
    if (stillSignedIn()) {
      dispatch(actions.roomGroupRemoved(groupId));
      dispatch(closeRoomGroupDialog());
      // The chats still carry the ID of the removed group. They are taken out of it in the store
      // alone, without a request for each chat.
      const members = getState()
        .chats.byId.rows()
        .filter(({ roomGroupId }) => roomGroupId === groupId);
      for (const { id } of members) dispatch(placeInGroup(id, null));
    }
    return { isGroupUnknown: false };
  };

/**
 * Creates, renames or deletes the group of the open dialog. After a failure, the dialog stays open with the typed text.
 */
export const saveRoomGroupDialogAsync =
  (text: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { dialog } = getState().roomGroups;
    const name = text.trim();
    // Ignores a second save while the first is running. A deletion needs no name.
    if (!dialog || dialog.saving || (dialog.mode !== 'delete' && !name)) return;
    const stillSignedIn = whileSignedIn(getState);
    dispatch(actions.roomGroupDialogSaving());
    const save = () => {
      if (dialog.mode === 'create') return create(dialog, name, stillSignedIn);
      return dialog.mode === 'rename'
        ? rename(dialog.groupId, name, stillSignedIn)
        : remove(dialog.groupId, stillSignedIn);
    };
    try {
      const { isGroupUnknown } = await runGroupChange(() => dispatch(save()));
      // Must start after `runGroupChange` has ended. Otherwise, `watchGroupChanges` would see a
      // change under way, and the loaded list would be ignored.
      if (isGroupUnknown) await dispatch(loadRoomGroups());
    } catch (failure) {
      logFailure(dialog.mode, failure);
      if (!stillSignedIn()) return;
      dispatch(actions.roomGroupDialogFailed(failureWords(failure)));
      dispatch(reloadGroupsAfterFailure(failure));
    }
  };
