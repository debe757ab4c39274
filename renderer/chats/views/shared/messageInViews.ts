import { createAction } from '@reduxjs/toolkit';

export interface EditedMessage {
  serverId: number;
  body: string;
}

/**
 * Dispatched after a message was edited. All views that list messages, for example the saved ones, then show the new
 * text.
 */
export const messageEditedInViews = createAction<EditedMessage>('chatViews/messageEdited');
export const messageGoneFromViews = createAction<number>('chatViews/messageGone');
