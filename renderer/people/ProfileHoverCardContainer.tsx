/*
 * Connects the profile card to the store. The selected user and their conversation come from
 * `modals.userProfileModal`, and `getConvAsync` is dispatched for anyone but the current user.
 * From the conversation and the user's permissions, the container decides whether the card gets a
 * message field, a chat button or neither. A typed message goes through `sendTo`, which takes the
 * chat from the same modal state.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectChatAppAccessible } from '../bootstrap/bootstrapSelectors';
import { isNoteToSelfEnabled } from '../chats/store/noteToSelf';
import { sendMessageAsync } from '../composer/send/sendMessageAsync';
import { useReturnFocus } from '../foundation/controls/useReturnFocus';
import { lateBound } from '../foundation/lateBound';
import type { AppDispatch, AppThunk, RootState } from '../foundation/store/store';
import { translator } from '../foundation/text/translator';
import { userOverviewUrl } from '../foundation/utils/tenantLinks';
import { openTenantLink } from '../links/openTenantLink';
import { getConvAsync, toggleUserProfileModal } from '../modals/userProfileModal';
import { selectRealtimeUnavailable } from '../realtime/state/tarnisRealtimeSelectors';
import { ProfileHoverCard } from './ProfileHoverCard';
import { selectIsRestricted } from './selectIsRestricted';

const sendTo =
  (message: string): AppThunk<Promise<boolean>> =>
  (dispatch, getState) => {
    // Reads the state at the time of sending, so the component needn't pass the chat's IDs along.
    const { auth, modals } = getState();
    const { id: chatId, teamId, isGroupChat } = modals.userProfileModal.convData;
    const from = { fromUserId: Number(auth.currentUserId), fromUserName: auth.currentUserName };
    return dispatch(sendMessageAsync({ ...from, chatId, teamId, isGroupChat, message }));
  };

/** Shown after a click on a person, for example on the avatar beside a message. */
export function ProfileHoverCardContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const { userId, convData, isDeactivatedUser } = useSelector(({ modals }: RootState) => modals.userProfileModal);
  // Null gives 0 and undefined gives NaN. Both are falsy, so the effect dispatches nothing and the
  // component renders nothing.
  const id = Number(userId);
  const person = useSelector((state: RootState) => state.peopleData.peopleById.get(id));
  const isSelf = useSelector((state: RootState) => Number(state.auth.currentUserId) === id);
  const isRestricted = useSelector(selectIsRestricted);
  // A missing setting allows chats. Any value other than true forbids them.
  const mayChat = useSelector(({ auth }: RootState) => (auth.conf.AllowPrivateChats ?? true) === true);
  const hasChatApp = useSelector(selectChatAppAccessible);
  const hasNoteToSelf = useSelector(isNoteToSelfEnabled);
  const sessionId = useSelector((state: RootState) => state.auth.sessionId);
  const isConnected = useSelector((state: RootState) => state.navigation.isOnline && !selectRealtimeUnavailable(state));
  useReturnFocus();
  useEffect(() => {
    if (id && !isSelf) dispatch(getConvAsync(id));
  }, [dispatch, id, isSelf]);
  // Must stay below all hooks, because React needs the same hooks in the same order on each
  // render.
  if (!id) return null;

  const close = () => dispatch(toggleUserProfileModal(false));
  const openChat = () => {
    close();
    void dispatch(lateBound.getChatsActions().openChat(id, false));
  };
  const hasChat = Boolean(convData.id && convData.teamId);
  const mayReach = hasChatApp && !isSelf && !isRestricted && mayChat;
  // The button and the message field exclude each other, because `onSend` needs `hasChat`. For a
  // reachable colleague without a chat, `mayReach` is true and `hasChat` false, so the button
  // appears. Once `convData` has both IDs, the field replaces it. A restricted user gets neither
  // for other people.
  const offersChat = isSelf ? hasChatApp && hasNoteToSelf : mayReach && !hasChat;
  // These are fallbacks: fields of the stored person, if there is one, override them in the spread
  // below.
  const { name, photo, hasDefaultImage } = convData;
  // The `key` makes React start a new card for another person, so that a half-typed message isn't
  // carried over to them.
  return (
    <ProfileHoverCard
      key={id}
      person={{ name, photo, hasDefaultImage, ...person, id }}
      isConnected={isConnected}
      isDeactivated={isDeactivatedUser}
      chat={
        offersChat
          ? { label: translator.__(isSelf ? 'chat_message_yourself' : 'message_word'), open: openChat }
          : undefined
      }
      onSend={mayReach && hasChat ? (text) => dispatch(sendTo(text)) : undefined}
      onOpenProfile={() => openTenantLink(userOverviewUrl(id), sessionId ?? '')}
      onClose={close}
    />
  );
}
