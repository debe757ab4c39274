import type { AppThunk } from '../foundation/store/store';
import { toChatId } from '../foundation/utils/chatIds';
import { isDefaultPhoto } from '../foundation/utils/isDefaultPhoto';
import type { Chat, Person } from '../server/chatAdapters/records';
import { createDialogReducer } from './createDialogReducer';

type Id = string | number;

/** The person on a profile card. `id` and `teamId` are only set if there is a direct chat with them. */
interface CardPerson {
  userId: Id;
  name: string;
  photo: string | null;
  hasDefaultImage: boolean;
  onlineState?: Person['onlineState'];
  lookaheadValue: string;
  /** The ID of the direct chat. */
  id?: string;
  teamId?: number | null;
  isGroupChat?: false;
}

interface UserProfileState {
  isUserProfileModalOpen: boolean;
  userId: Id | null;
  convData: Partial<CardPerson>;
  /** True when nothing is known about the user, for example because they no longer exist. */
  isDeactivatedUser: boolean;
  inProgress: boolean;
}

const initialState: UserProfileState = {
  isUserProfileModalOpen: false,
  userId: null,
  convData: {},
  isDeactivatedUser: false,
  inProgress: false,
};

const { reducer, types } = createDialogReducer(initialState, {
  TOGGLE_USER_PROFILE_MODAL: ({ toggle }: { toggle: boolean }) => ({ ...initialState, isUserProfileModalOpen: toggle }),
  SET_USER_PROFILE_MODAL_USERID: ({ id }: { id: Id }) => ({ userId: id }),
  SET_CONV_DATA: ({ data }: { data: Partial<CardPerson> }) => ({ convData: data }),
  SET_IS_DEACTIVATED_USER: ({ isDeactivatedUser }: { isDeactivatedUser: boolean }) => ({ isDeactivatedUser }),
  SET_IN_PROGRESS: ({ inProgress }: { inProgress: boolean }) => ({ inProgress }),
});

export const userProfileModal = reducer;

export const toggleUserProfileModal =
  (toggle?: boolean): AppThunk =>
  (dispatch, getState) => {
    const isOpen = getState().modals.userProfileModal.isUserProfileModalOpen;
    dispatch({ type: types.TOGGLE_USER_PROFILE_MODAL, toggle: toggle ?? !isOpen });
  };

/** Opens the profile card of a user. Sets the user ID only afterwards, because opening the card deletes the ID. */
export const initUserProfileModal =
  (userId: Id): AppThunk =>
  (dispatch) => {
    dispatch(toggleUserProfileModal(true));
    dispatch({ type: types.SET_USER_PROFILE_MODAL_USERID, id: userId });
  };

function toCardPerson(userId: Id, chat: Chat | undefined, person: Person | undefined): CardPerson | null {
  const presence = { onlineState: person?.onlineState, lookaheadValue: person?.lookaheadValue ?? '' };
  if (chat) {
    // If the chat has no name or photo yet, the card shows the name or photo of the person.
    const name = chat.name || person?.name || '';
    const photo = chat.photo || person?.photo || '';
    const { id, teamId } = chat;
    return { id, userId, teamId, isGroupChat: false, name, photo, hasDefaultImage: isDefaultPhoto(photo), ...presence };
  }
  if (!person?.name) return null;
  const { name, photo, hasDefaultImage } = person;
  return { userId, name, photo, hasDefaultImage, ...presence };
}

/** Fills the profile card with the known details of a person. */
export const getConvAsync =
  (userId: Id): AppThunk =>
  (dispatch, getState) => {
    dispatch({ type: types.SET_IN_PROGRESS, inProgress: true });
    const { chats, peopleData } = getState();
    const shown = toCardPerson(userId, chats.byId.get(toChatId(userId, false)), peopleData.peopleById.get(userId));
    if (!shown) dispatch({ type: types.SET_IS_DEACTIVATED_USER, isDeactivatedUser: true });
    dispatch({ type: types.SET_CONV_DATA, data: shown ?? {} });
    dispatch({ type: types.SET_IN_PROGRESS, inProgress: false });
  };
