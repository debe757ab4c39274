import { memo } from 'react';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { MessageList } from './MessageList';

const ListOfChat = withErrorHandler(MessageList);

/** Each chat has a list of its own: what the person did in one of them ends with it. */
export const ConnectedMessageList = memo(({ chatId }: { chatId: string }) => (
  <ListOfChat key={chatId} chatId={chatId} />
));
