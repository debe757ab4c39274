import { Inbox } from 'lucide-react';
import { useCallback, useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { selectDomain } from '../../../auth/authSelectors';
import { openAddress } from '../../../conversation/links/useOpenUrl';
import { ListPlaceholder } from '../../../foundation/controls/ListPlaceholder';
import { confirmDialogActions } from '../../../foundation/dialogs/confirmDialogActions';
import { useStableRows } from '../../../foundation/inputGuard/useStableRows';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import { translator } from '../../../foundation/text/translator';
import { countLabel } from '../../wording/countLabel';
import { ChatViewPane } from '../shared/ChatViewPane';
import { RowAction } from '../shared/RowAction';
import { selectMyName } from '../shared/selectMyName';
import { useShownOrder } from '../shared/useShownOrder';
import { refreshUnreadGroups } from './refreshUnreadGroups';
import { UnreadsGroup } from './UnreadsGroup';
import { selectUnreadConversations, type UnreadConversation } from './unreadsViewSlice';

const placeOf = ({ chatId, lastAt }: UnreadConversation) => ({ id: chatId, at: lastAt });

const isStill = (shown: readonly UnreadConversation[], latest: readonly UnreadConversation[]) =>
  shown.every(({ chatId }, place) => latest[place]?.chatId === chatId);

/** Lists all conversations with unread messages, and the newest of these messages. */
export function UnreadsViewContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const latest = useShownOrder(useSelector(selectUnreadConversations), placeOf);
  // A new conversation moves the others. Otherwise, a click on "Mark read" at this moment would mark the new one.
  const conversations = useStableRows({ latest, isStill });
  const myName = useSelector(selectMyName);
  const domain = useSelector(selectDomain);
  const openLink = useCallback((address: string) => void dispatch(openAddress(address)), [dispatch]);
  // This text changes when messages must be loaded: after a change of an unread count, or when the messages of a
  // conversation were removed from the store.
  const signature = useSelector((state: RootState) =>
    selectUnreadConversations(state)
      .map(({ chatId, unreadCount }) => `${chatId}:${unreadCount}:${chatId in state.unreadsView.groups}`)
      .join(),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: `signature` changes when something must be loaded
  useEffect(() => void dispatch(refreshUnreadGroups()), [dispatch, signature]);
  const count = conversations.length;
  return (
    <ChatViewPane
      icon={Inbox}
      heading={translator.__('chat_unreads')}
      count={count > 0 ? countLabel(count, 'chat_unreads_count_one', 'chat_unreads_count') : null}
      controls={
        count > 0 && (
          <RowAction isMain onClick={() => dispatch(confirmDialogActions.openMarkAllAsReadDialog())}>
            {translator.__('mark_all_as_read')}
          </RowAction>
        )
      }
    >
      {count === 0 && <ListPlaceholder state="empty" icon={Inbox} text={translator.__('chat_unreads_empty')} />}
      <div data-moving-rows>
        {conversations.map((conversation) => (
          <UnreadsGroup
            key={conversation.chatId}
            conversation={conversation}
            myName={myName}
            domain={domain}
            onOpenLink={openLink}
          />
        ))}
      </div>
    </ChatViewPane>
  );
}
