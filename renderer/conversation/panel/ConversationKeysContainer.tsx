/*
 * Turns the keyboard commands of the conversation into store actions. The chat actions are fetched
 * through `lateBound` only when the user marks the chat as read, not while this component renders.
 */
import { useDispatch } from 'react-redux';
import { lateBound } from '../../foundation/lateBound';
import type { AppDispatch } from '../../foundation/store/store';
import { editLastMessage } from '../row/editing/editLastMessage';
import { ConversationKeys } from './ConversationKeys';

export function ConversationKeysContainer() {
  const dispatch = useDispatch<AppDispatch>();
  return (
    <ConversationKeys
      onEditLastMessage={() => dispatch(editLastMessage())}
      onMarkRead={() => dispatch(lateBound.getChatsActions().markSelectedChatReadNow())}
    />
  );
}
