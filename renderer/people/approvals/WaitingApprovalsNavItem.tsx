/*
 * Draws a toggle button for chats whose service account is of the kind 'approvals', and nothing
 * for others. A click only dispatches the chat's ID, and the pressed state is read back from the
 * store.
 */
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { Chat } from '../../server/chatAdapters/records';
import { HeaderPill } from '../rows/HeaderPill';
import { waitingFilterToggled } from './approvalCardsSlice';
import { isWaitingOnlyOn, selectServiceAccountKind, waitingCardMessageIds } from './waitingApprovals';

/** Button in the header of an approvals chat. It hides all messages except pending requests, or shows them again. */
export function WaitingApprovalsNavItem({ chat }: { chat: Chat }) {
  const dispatch = useDispatch<AppDispatch>();
  const kind = useSelector((state: RootState) => selectServiceAccountKind(state, chat.id));
  const isOfApprovals = kind === 'approvals';
  // Selects a number, so a changed message causes a new render only if the count differs. Other
  // chats skip the search through their messages.
  const count = useSelector(({ messages }: RootState) =>
    isOfApprovals ? waitingCardMessageIds(chat, messages.byId).length : 0,
  );
  const isOn = useSelector((state: RootState) => isWaitingOnlyOn(state, chat.id));
  // This return has to stay below the hooks, since React needs them called in the same order on
  // each render.
  if (!isOfApprovals) return null;
  return (
    <HeaderPill
      aria-pressed={isOn}
      title={translator.__(isOn ? 'chat_waiting_show_all' : 'chat_waiting_show_only')}
      isNone={count === 0}
      onClick={() => dispatch(waitingFilterToggled(chat.id))}
    >
      {translator.__('chat_waiting')}
    </HeaderPill>
  );
}
