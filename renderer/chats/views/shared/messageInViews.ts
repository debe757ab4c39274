import { createAction } from '@reduxjs/toolkit';

/** The message ID on the server, and the current text. */
export interface EditedMessage {
  serverId: number;
  body: string;
}

/** Sent to each view that lists messages when a message was edited or deleted. */
export const messageEditedInViews = createAction<EditedMessage>('chatViews/messageEdited');
export const messageGoneFromViews = createAction<number>('chatViews/messageGone');
