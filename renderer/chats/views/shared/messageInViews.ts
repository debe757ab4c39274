import { createAction } from '@reduxjs/toolkit';

/** The message ID on the server, and the current text. */
export interface EditedMessage {
  serverId: number;
  body: string;
}

/** A message was edited or deleted. Each view that lists messages handles these two actions. */
export const messageEditedInViews = createAction<EditedMessage>('chatViews/messageEdited');
export const messageGoneFromViews = createAction<number>('chatViews/messageGone');
