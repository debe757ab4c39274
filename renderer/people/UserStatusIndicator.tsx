/*
 * Shows the emoji of a person's custom status. The user's own status is only read from the store,
 * while for anyone else the component also dispatches `wantStatuses`, again after each change of
 * the selected chat.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../foundation/store/store';
import { activeCustomStatus, selectOwnStatus, selectUserStatus } from './status/statusSelectors';
import { wantStatuses } from './status/userStatuses';
import { UserStatusEmoji } from './UserStatusEmoji';

export function UserStatusIndicator({ userId }: { userId: number }) {
  const dispatch = useDispatch<AppDispatch>();
  const isSelf = useSelector(({ auth }: RootState) => Number(auth.currentUserId) === Number(userId));
  const status = useSelector((state: RootState) => (isSelf ? selectOwnStatus(state) : selectUserStatus(state, userId)));
  const selectedChatId = useSelector((state: RootState) => state.navigation.selectedChatId);

  // biome-ignore lint/correctness/useExhaustiveDependencies: statuses may be outdated when the user opens another chat
  useEffect(() => {
    if (!isSelf) dispatch(wantStatuses([userId]));
  }, [dispatch, isSelf, userId, selectedChatId]);

  // Without an active status, `emoji` is undefined and `UserStatusEmoji` renders nothing.
  const shown = activeCustomStatus(status);
  return <UserStatusEmoji emoji={shown?.emoji} text={shown?.text} />;
}
