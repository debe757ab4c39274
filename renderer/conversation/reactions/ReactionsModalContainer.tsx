/*
 * Connects the reactions dialog to the store. It finds the reactions of the chosen message, adds
 * labels and icons from the configuration and passes the result to ReactionsModal with callbacks
 * that dispatch. Because the reactions are read live, the list follows changes while the dialog is
 * open, and an effect closes it once none are left.
 */
import { useCallback, useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectCurrentUserId } from '../../auth/authSelectors';
import { useReturnFocus } from '../../foundation/controls/useReturnFocus';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { reactionsModalActions } from '../../modals/reactionsModal';
import { initUserProfileModal } from '../../modals/userProfileModal';
import type { Reaction } from '../../server/chatAdapters/records';
import { lookUpReactorsAsync } from './lookUpReactorsAsync';
import { ReactionsModal } from './ReactionsModal';
import type { GivenReaction } from './reactorRows';

/**
 * Returns the reactions of the message for which the dialog was opened. This message is in the conversation or in the
 * open thread.
 */
function selectShownReactions({ modals, messages, threads }: RootState): readonly Reaction[] | undefined {
  const { messageId, threadRootId } = modals.reactionsModal;
  // Null means that the dialog was opened from the conversation. For a thread, the message is
  // looked up among the root and the replies of the open panel instead.
  if (threadRootId === null) return messages.byId.get(messageId)?.reactions;
  const { panel } = threads;
  // Both IDs are compared as strings, so 15 and "15" match. If the panel now shows another thread
  // or none, the result is undefined, which leaves the dialog without reactions and closes it.
  if (String(panel?.rootServerId) !== String(threadRootId)) return undefined;
  return [panel?.root, ...(panel?.replies ?? [])].find((message) => message?.id === messageId)?.reactions;
}

export function ReactionsModalContainer() {
  useReturnFocus();
  const dispatch = useDispatch<AppDispatch>();
  const { isOpenReactionsModal, activeTab } = useSelector(({ modals }: RootState) => modals.reactionsModal);
  const reactions = useSelector(selectShownReactions);
  const { reactionsConfig, reactionIcons } = useSelector(({ auth }: RootState) => auth.conf);
  const people = useSelector(({ peopleData }: RootState) => peopleData.peopleById);
  const currentUserId = useSelector(selectCurrentUserId);
  // The function has to stay the same between renders, because the effect in ReactionsModal
  // depends on it and would otherwise ask again after each render.
  const lookUpReactors = useCallback((ids: number[]) => dispatch(lookUpReactorsAsync(ids)), [dispatch]);
  const close = () => dispatch(reactionsModalActions.closed());

  const given = (reactions ?? []).flatMap(({ key, user_ids }): GivenReaction[] => {
    // A reaction that isn't configured is still listed: its key serves as the label, and the icon
    // is null unless reactionIcons has one. An entry in reactionIcons takes precedence over the
    // configured URL.
    const configured = reactionsConfig?.find((each) => each.key === key);
    const iconUrl = reactionIcons?.[key] ?? configured?.icon_url ?? null;
    return user_ids.length > 0 ? [{ key, label: configured?.label || key, iconUrl, userIds: user_ids }] : [];
  });
  // Closes the dialog when the last reaction was removed or the message was deleted.
  const isPointless = isOpenReactionsModal && given.length === 0;
  // Dispatching has to wait for an effect, since a store change during rendering would update
  // other components in the middle of it.
  useEffect(() => {
    if (isPointless) dispatch(reactionsModalActions.closed());
  }, [dispatch, isPointless]);
  return (
    <ReactionsModal
      isOpen={isOpenReactionsModal}
      reactions={given}
      activeTab={activeTab}
      findPerson={(id) => people.get(id)}
      currentUserId={currentUserId}
      close={close}
      setActiveTab={(tab) => dispatch(reactionsModalActions.activeTabSet(tab))}
      lookUpReactors={lookUpReactors}
      openReactorProfile={(id) => {
        // The dialog closes first, so the profile doesn't open on top of it.
        close();
        dispatch(initUserProfileModal(id));
      }}
    />
  );
}
