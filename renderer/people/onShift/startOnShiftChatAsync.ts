import { selectCurrentUserId } from '../../auth/authSelectors';
import { awaitView } from '../../foundation/inputGuard/intendedTextField';
import { whileNotWriting } from '../../foundation/inputGuard/writing';
import { lateBound } from '../../foundation/lateBound';
import type { AppThunk } from '../../foundation/store/store';
import { createConversationAsync } from '../startChat/createConversationAsync';
import { closeOnShiftFinder } from './onShiftFinder';
import { type OnShiftSource, onShiftActions } from './onShiftSlice';

/**
 * Opens a direct chat with one person, or starts a group with several. Does nothing while another group is being
 * started.
 */
export const startOnShiftChatAsync =
  (userIds: readonly number[], source: OnShiftSource): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const ownId = Number(selectCurrentUserId(getState()));
    const others = [...new Set(userIds)].filter((id) => id !== ownId);
    if (others.length === 0 || getState().onShift.start.busy) return;
    const finish = () => source === 'finder' && dispatch(closeOnShiftFinder());
    const [only] = others;
    if (only && others.length === 1) {
      finish();
      dispatch(lateBound.getChatsActions().openChat(only, false));
      return;
    }
    const isIdle = whileNotWriting();
    dispatch(onShiftActions.startBegan(source));
    const { start, panel } = getState().onShift;
    const isCurrent = () => getState().onShift.start === start;
    /**
     * False when the user has done something else while the group was being created, for example typed a message. The
     * new group is then not opened.
     */
    const isAwaited = () => {
      const { onShift, modals } = getState();
      const { showStartChatModal, showCreateGroupChatModal } = modals.startChatModal;
      const isShown = source === 'panel' ? onShift.panel === panel : onShift.finder.open;
      return isCurrent() && isShown && isIdle() && !showStartChatModal && !showCreateGroupChatModal;
    };
    let error: string | null = null;
    const request = {
      add_member_ids: others.map(String),
      group_ids: [],
      member_email_ids: [],
    };
    const fail = (message: string) => {
      error = message;
    };
    await awaitView(dispatch(createConversationAsync(request, finish, fail, isAwaited)));
    if (isCurrent()) dispatch(onShiftActions.startEnded(error));
  };
