import { AtSign } from 'lucide-react';
import { useCallback } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import { translator } from '../../../foundation/text/translator';
import type { MentionRow as Mention } from '../../../server/chatAdapters/records';
import { filterMentionsByRoom, loadMentionsView } from '../loadChatViews';
import { openMentionRow } from '../openFromView';
import { ChatViewPane } from '../shared/ChatViewPane';
import { selectMyName } from '../shared/selectMyName';
import { ViewList } from '../shared/ViewList';
import { ConversationFilter } from './ConversationFilter';
import { MentionRow } from './MentionRow';

export function MentionsViewContainer() {
  const dispatch = useDispatch<AppDispatch>();
  const mentions = useSelector(({ chatViews }: RootState) => chatViews.mentions);
  const myName = useSelector(selectMyName);
  const open = useCallback((row: Mention) => void dispatch(openMentionRow(row)), [dispatch]);
  const heading = translator.__('chat_mentions');
  return (
    <ChatViewPane
      icon={AtSign}
      heading={heading}
      controls={
        <ConversationFilter
          rows={mentions.rows}
          roomId={mentions.roomId}
          onFilter={(roomId) => void dispatch(filterMentionsByRoom(roomId))}
        />
      }
    >
      <ViewList
        list={mentions}
        label={heading}
        hasMore={mentions.hasMore}
        failedText="chat_mentions_load_failed"
        emptyText={translator.__('chat_mentions_empty')}
        icon={AtSign}
        onRetry={() => dispatch(loadMentionsView())}
        onLoadMore={() => dispatch(loadMentionsView({ more: true }))}
      >
        {mentions.rows.map((row) => (
          <MentionRow key={row.id} row={row} myName={myName} onOpen={open} />
        ))}
      </ViewList>
    </ChatViewPane>
  );
}
