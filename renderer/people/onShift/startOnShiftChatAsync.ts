import { selectCurrentUserId } from '../../auth/authSelectors';
import type { AppThunk } from '../../foundation/store/store';
import { createConversationAsync } from '../startChat/createConversationAsync';
import { closeOnShiftFinder } from './onShiftFinder';
import { type OnShiftSource, onShiftActions } from './onShiftSlice';

/** Opens the chat with somebody on shift, or the group of several. One start at a time. */
export const startOnShiftChatAsync =
  (userIds: readonly number[], source: OnShiftSource): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const ownId = Number(selectCurrentUserId(getState()));
    const others = [...new Set(userIds)].filter((id) => id !== ownId);
    if (others.length === 0 || getState().onShift.start.busy) return;
    dispatch(onShiftActions.startBegan(source));
    let error: string | null = null;
    const request = {
      add_member_ids: others.map(String),
      group_ids: [],
      member_email_ids: [],
      create_new_conv_always: false,
    };
    const finish = () => source === 'finder' && dispatch(closeOnShiftFinder());
    await dispatch(
      createConversationAsync(request, finish, (message) => {
        error = message;
      }),
    );
    dispatch(onShiftActions.startEnded(error));
  };
