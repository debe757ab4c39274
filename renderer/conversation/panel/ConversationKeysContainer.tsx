import { useDispatch } from 'react-redux';
import { lateBound } from '../../foundation/lateBound';
import type { AppDispatch } from '../../foundation/store/store';
import { ConversationKeys } from './ConversationKeys';
import { editLastMessage } from './editLastMessage';

export function ConversationKeysContainer() {
  const dispatch = useDispatch<AppDispatch>();
  return (
    <ConversationKeys
      onEditLastMessage={() => dispatch(editLastMessage())}
      onMarkRead={() => dispatch(lateBound.getChatsActions().markSelectedChatReadNow())}
    />
  );
}
