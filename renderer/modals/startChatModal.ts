/*
 * Keeps the shared state of the dialogs for starting a chat and for editing a group, with the
 * action creators for the selection, permissions and picture. Either toggle starts again from the
 * initial state, so a dialog must be opened first and filled afterwards. The offered entries and
 * the selected ones are held separately, and choosing an entry does not remove it from the offered
 * list.
 */
import type { PermissionCode, PermissionCodes } from '../server/chatAdapters/records';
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

/** The icon of a group without a photo. */
export interface GroupIcon {
  class: string;
  color?: string;
  background_color?: string;
}

/** State of two dialogs: the one for a new chat, and the one for editing a group. */
interface StartChatState {
  showStartChatModal: boolean;
  showCreateGroupChatModal: boolean;
  /** The recent conversations, or the results while the user is searching. */
  recentConversations: PickerEntry[];
  /**
   * The keys come from `entryKey`: a person with ID 7 has the key 7, a group with ID 7 has
   * "group-7".
   */
  selectedConversations: PickedEntries;
  selectedSettings: PermissionCodes;
  teamProfilePicUrl: string;
  iconProps: GroupIcon | null;
  isTeamPicUploadStart: boolean;
  teamName: string;
  teamIdEditGroupChatModal: Id | null;
  createChatModalType: 'create' | 'edit';
  isLoading: boolean;
  isProcessingSubmit: boolean;
}

const initialState: StartChatState = {
  showStartChatModal: false,
  showCreateGroupChatModal: false,
  recentConversations: [],
  selectedConversations: new Map(),
  selectedSettings: { can_view_member: 'B', im_permission: 'B', important_msg_sender: 'B', other_member_invite: 'Y' },
  teamProfilePicUrl: '',
  iconProps: null,
  isTeamPicUploadStart: false,
  teamName: '',
  teamIdEditGroupChatModal: null,
  createChatModalType: 'create',
  isLoading: false,
  isProcessingSubmit: false,
};

/**
 * The type of an action whose field is named as in the state: `Fields<'teamName'>` is `{ teamName:
 * string }`.
 */
type Fields<Name extends keyof StartChatState> = Pick<StartChatState, Name>;

const { reducer, types } = createDialogReducer(initialState, {
  // Resets on opening as well as on closing. An `im_permission` of "G" set beforehand is "B"
  // again, and the selection is empty.
  TOGGLE_START_CHAT_MODAL: ({ toggle }: { toggle: boolean }) => ({ ...initialState, showStartChatModal: toggle }),
  // The initial state also has `showStartChatModal` false, and the handler above does the same for
  // this dialog, so the two are not open together.
  TOGGLE_CREATE_GROUP_CHAT_MODAL: ({ toggle }: { toggle: boolean }) => ({
    ...initialState,
    showCreateGroupChatModal: toggle,
  }),
  GET_RECENT_CONVERSATIONS: ({ recentConversations }: Fields<'recentConversations'>) => ({ recentConversations }),
  // Search results replace the recent conversations in the same list. To show those again, they
  // must be set again with GET_RECENT_CONVERSATIONS.
  SEARCH_USER: ({ users }: { users: PickerEntry[] }) => ({ recentConversations: users }),
  // Selecting an entry again replaces its data but keeps its place in the order, as a Map does for
  // an existing key.
  SET_SELECTED_CONVERSATIONS: ({ selectedConversation }: { selectedConversation: PickerEntry }, state) => ({
    selectedConversations: withEntry(state.selectedConversations, selectedConversation),
  }),
  // `id` must be the key of the entry, which for a group is "group-7" and not 7. The comparison is
  // strict, so the string "7" does not remove a person with the number 7.
  REMOVE_SELECTED_CONVERSATION: ({ id }: { id: Id }, state) => ({
    selectedConversations: withoutEntry(state.selectedConversations, id),
  }),
  SELECTED_SETTINGS_CHANGE: ({ key, value }: { key: PermissionCode; value: string }, { selectedSettings }) => ({
    selectedSettings: { ...selectedSettings, [key]: value },
  }),
  // Merged over the current permissions, so a code that is absent from `settings` keeps its value.
  SET_SETTINGS: ({ settings }: { settings: PermissionCodes }, { selectedSettings }) => ({
    selectedSettings: { ...selectedSettings, ...settings },
  }),
  // Clears the selection only. The name, picture, permissions and open flags stay.
  RESET_START_CHAT_MODAL: () => ({ selectedConversations: new Map() }),
  CHANGE_TEAM_PROFILE_PIC: ({ url }: { url: string }) => ({ teamProfilePicUrl: url }),
  SET_TEAM_NAME: ({ teamName }: Fields<'teamName'>) => ({ teamName }),
  SET_TEAMID_EDIT_GROUP_CHAT_MODAL: ({ teamIdEditGroupChatModal }: Fields<'teamIdEditGroupChatModal'>) => ({
    teamIdEditGroupChatModal,
  }),
  SET_CREATE_CHAT_MODAL_TYPE: ({ createChatModalType }: Fields<'createChatModalType'>) => ({ createChatModalType }),
  SET_IS_TEAM_PIC_UPLOAD_START: ({ isTeamPicUploadStart }: Fields<'isTeamPicUploadStart'>) => ({
    isTeamPicUploadStart,
  }),
  SET_LOADER: ({ isLoading }: Fields<'isLoading'>) => ({ isLoading }),
  SET_ICON_PROPS: ({ iconProps }: Fields<'iconProps'>) => ({ iconProps }),
  SET_IS_PROCESSING_SUBMIT: ({ bool }: { bool: boolean }) => ({ isProcessingSubmit: bool }),
  // Updates the offered list only. Entries that are already selected keep the presence and photo
  // they had when they were chosen.
  UPDATE_PRESENCE_AND_PHOTO: (person: PresenceAndPhoto, state) => ({
    recentConversations: withPresenceAndPhoto(state.recentConversations, person),
  }),
});

export const startChatModal = reducer;
/**
 * Exported for actions that have no creator here, such as SEARCH_USER or the two toggles.
 */
export const startChatModalActionTypes = types;

export const setSelectedConversation = (selectedConversation: PickerEntry) => ({
  type: types.SET_SELECTED_CONVERSATIONS,
  selectedConversation,
});
/** Removes all selected people. */
export const resetStartChatModal = () => ({ type: types.RESET_START_CHAT_MODAL });
export const removeSelectedConversation = (id: Id) => ({ type: types.REMOVE_SELECTED_CONVERSATION, id });
export const selectedSettingsChange = (key: PermissionCode, value: string) => ({
  type: types.SELECTED_SETTINGS_CHANGE,
  key,
  value,
});
export const changeTeamProfilePic = (url: string) => ({ type: types.CHANGE_TEAM_PROFILE_PIC, url });
export const setIconProps = (iconProps: GroupIcon | null) => ({ type: types.SET_ICON_PROPS, iconProps });
