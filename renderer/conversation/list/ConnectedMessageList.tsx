import { memo } from 'react';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { MessageList } from './MessageList';

const ListOfChat = withErrorHandler(MessageList);

/** The key gives each chat its own list, so that no state such as a selection is carried over to the next chat. */
export const ConnectedMessageList = memo(({ chatId }: { chatId: string }) => (
  <ListOfChat key={chatId} chatId={chatId} />
));
