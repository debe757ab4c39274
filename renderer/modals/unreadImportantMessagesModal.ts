/*
 * Keeps the list of important messages that the user has not yet acknowledged in a room, with the
 * flags for loading, errors and acknowledging. Setting the room empties the list, a loaded list
 * replaces it, and an acknowledged message is then taken out by its ID.
 */
import { unreadImportantTypes as types } from '../conversation/reading/unreadImportantTypes';
import { createDialogReducer } from './createDialogReducer';

type Id = string | number;

export interface UnreadImportantMessage {
  /** The message's ID on the server. */
  id: Id;
  body: string;
  userId: Id | null;
  createdAt: Id | null;
}

interface UnreadImportantMessagesState {
  isOpenUnreadImportantMessagesModal: boolean;
  roomId: Id | null;
  loading: boolean;
  error: boolean;
  acking: boolean;
  messages: UnreadImportantMessage[];
}

const initialState: UnreadImportantMessagesState = {
  isOpenUnreadImportantMessagesModal: false,
  roomId: null,
  loading: false,
  error: false,
  acking: false,
  messages: [],
};

export const unreadImportantMessagesModal = createDialogReducer(initialState, {
  // Opening changes just the flag, so a room set earlier is kept. Closing discards the room and
  // its messages.
  [types.TOGGLE]: ({ toggle }: { toggle: boolean }) =>
    toggle ? { isOpenUnreadImportantMessagesModal: true } : initialState,
  // The messages of the previous room must not appear under the new one.
  [types.SET_ROOM]: ({ roomId }: { roomId?: Id | null }) => ({ roomId: roomId ?? null, messages: [], error: false }),
  [types.SET_LOADING]: ({ loading }: { loading: boolean }) => ({ loading: Boolean(loading) }),
  [types.SET_MESSAGES]: ({ messages }: { messages?: UnreadImportantMessage[] }) => ({
    messages: messages ?? [],
    loading: false,
    error: false,
  }),
  // IDs may be numbers or strings, so both are compared as strings: 12 removes the message "12".
  // An unknown ID removes nothing.
  [types.REMOVE_MESSAGE]: ({ messageId }: { messageId: Id }, { messages }) => ({
    messages: messages.filter(({ id }) => String(id) !== String(messageId)),
  }),
  [types.SET_ERROR]: ({ error }: { error: boolean }) => ({ error: Boolean(error), loading: false }),
  [types.SET_ACKING]: ({ acking }: { acking: boolean }) => ({ acking: Boolean(acking) }),
}).reducer;
