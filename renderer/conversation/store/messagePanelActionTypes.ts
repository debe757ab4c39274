/*
 * Defines the actions that change the stored messages and ties each action type to the fields it
 * must carry. The constants supply the type strings, `Payloads` maps those strings to fields, and
 * `MessageActionOf` joins both for the action creators and the reducer.
 */
import type { Message } from '../../server/chatAdapters/records';

/**
 * `as const` keeps the exact strings as types. Without it, they would be plain `string` and
 * wouldn't match the keys of `Payloads`.
 */
export const messagePanelActionTypes = {
  MESSAGE_PANEL_ADD_MESSAGE: 'ADD_MESSAGE',
  MESSAGE_PANEL_ADD_MESSAGES: 'MESSAGE_PANEL_ADD_MESSAGES',
  MESSAGE_PANEL_DELETE_MESSAGE: 'MESSAGE_PANEL_DELETE_MESSAGE',
  MESSAGE_PANEL_MESSAGE_GONE: 'MESSAGE_PANEL_MESSAGE_GONE',
  /** Only removes the messages from memory. They still exist on the server. */
  MESSAGE_PANEL_DELETE_MESSAGES: 'MESSAGE_PANEL_DELETE_MESSAGES',
  MESSAGE_PANEL_REPLACE_MESSAGE_ID: 'MESSAGE_PANEL_REPLACE_MESSAGE_ID',
  UPDATE_MESSAGE: 'UPDATE_MESSAGE',
} as const;

export type MessageChange = Partial<Message> & Pick<Message, 'id'>;

export interface ReplacedMessageId {
  oldMessageId: string;
  newMessageId: string;
  /**
   * If this is missing, empty or 0, the message keeps its time.
   */
  newCreatedAt?: string | number | null;
}

/** The fields of each action, keyed by the action's type. */
interface Payloads {
  ADD_MESSAGE: { message: Message };
  MESSAGE_PANEL_ADD_MESSAGES: { messages: Readonly<Record<string, Message>> };
  MESSAGE_PANEL_DELETE_MESSAGE: { messageId: string };
  MESSAGE_PANEL_MESSAGE_GONE: { roomId: number; serverId: number };
  MESSAGE_PANEL_DELETE_MESSAGES: { messageIds: readonly string[] };
  MESSAGE_PANEL_REPLACE_MESSAGE_ID: ReplacedMessageId;
  UPDATE_MESSAGE: { message: MessageChange };
}

export type MessageActionType = keyof Payloads;
export type MessageActionOf<Type extends MessageActionType> = { type: Type } & Payloads[Type];
