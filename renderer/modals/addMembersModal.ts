/*
 * Holds the state of a dialog in which people are searched, picked and added to a room. Each
 * handler returns just the fields it changes and createDialogReducer merges them into the state,
 * so a new search replaces the results but leaves the picked people alone.
 */
import { createDialogReducer } from './createDialogReducer';
import {
  type PickedEntries,
  type PickerEntry,
  type PresenceAndPhoto,
  withEntry,
  withoutEntry,
  withPresenceAndPhoto,
} from './pickerEntries';

type Id = string | number;
type SearchingStatus = 'idle' | 'start' | 'found' | 'not_found' | 'failed';

interface AddMembersState {
  /** The room to which people are added. */
  teamIdAddMembersModal: Id | null;
  isOpenAddmembersModal: boolean;
  searchResults: PickerEntry[];
  selectedUsers: PickedEntries;
  /** True while a search is running. Null before the first search. */
  inProgress: boolean | null;
  /**
   * Set by its own action, independently of inProgress, so a caller has to keep the two in step.
   */
  searchingStatus: SearchingStatus;
  error: string | null;
}

/**
 * Each reset reuses this one Map, so a selection must be replaced by a new Map and not changed in
 * place.
 */
const initialState: AddMembersState = {
  teamIdAddMembersModal: null,
  isOpenAddmembersModal: false,
  searchResults: [],
  selectedUsers: new Map(),
  inProgress: null,
  searchingStatus: 'idle',
  error: null,
};

const { reducer, types } = createDialogReducer(initialState, {
  // Opening resets the state just as closing does, so the room has to be set after the toggle or
  // it is lost.
  TOGGLE_ADD_MEMBERS_MODAL: ({ toggle }: { toggle: boolean }) => ({ ...initialState, isOpenAddmembersModal: toggle }),
  SET_TEAM_ID_ADD_MEMBERS_MODAL: ({ id }: { id: Id }) => ({ teamIdAddMembersModal: id }),
  SEARCH_USERS: ({ users }: { users: PickerEntry[] }) => ({ searchResults: users }),
  ADD_SELECTED_USER: ({ user }: { user: PickerEntry }, state) => ({
    selectedUsers: withEntry(state.selectedUsers, user),
  }),
  REMOVE_SELECTED_USER: ({ id }: { id: Id }, state) => ({ selectedUsers: withoutEntry(state.selectedUsers, id) }),
  // Opens the dialog again with the room and the selection carried by the action, so they survive
  // even if a toggle has already emptied the state. The search starts afresh.
  ADD_MEMBERS_FAILED: (failed: { roomId: Id; selectedUsers: PickedEntries; error: string }) => ({
    ...initialState,
    isOpenAddmembersModal: true,
    teamIdAddMembersModal: failed.roomId,
    selectedUsers: failed.selectedUsers,
    error: failed.error,
  }),
  ADD_MEMBERS_IS_PROGRESS: ({ inProgress }: { inProgress: boolean }) => ({ inProgress }),
  SEARCHING_STATUS: ({ status }: { status: SearchingStatus }) => ({ searchingStatus: status }),
  // Updates the search results only. People already picked keep the entry they were added with.
  ADD_MEMBERS_MODAL_UPDATE_PRESENCE_AND_PHOTO: (person: PresenceAndPhoto, state) => ({
    searchResults: withPresenceAndPhoto(state.searchResults, person),
  }),
});

export const addMembersModal = reducer;
export const addMembersModalActionTypes = types;

export const setTeamIdAddMembersModal = (id: Id) => ({ type: types.SET_TEAM_ID_ADD_MEMBERS_MODAL, id });
/**
 * Without an argument, empties the results.
 */
export const searchUsers = (users: PickerEntry[] = []) => ({ type: types.SEARCH_USERS, users });
export const setSearchingStatus = (status: SearchingStatus) => ({ type: types.SEARCHING_STATUS, status });
export const addSelectedUser = (user: PickerEntry) => ({ type: types.ADD_SELECTED_USER, user });
export const removeSelectedUser = (id: Id) => ({ type: types.REMOVE_SELECTED_USER, id });
