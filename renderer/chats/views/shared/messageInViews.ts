import { createAction } from '@reduxjs/toolkit';

/** What the server calls a message, and its text as it is now. */
export interface EditedMessage {
  serverId: number;
  body: string;
}

/** A message has changed or is gone: each view that lists messages joins these two, and shows what the room shows. */
export const messageEditedInViews = createAction<EditedMessage>('chatViews/messageEdited');
export const messageGoneFromViews = createAction<number>('chatViews/messageGone');
