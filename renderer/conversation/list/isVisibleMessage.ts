import type { Message } from '../../server/chatAdapters/records';

/** Whether the list shows anything for the message. */
export const isVisibleMessage = (message: Message | undefined): message is Message =>
  message !== undefined && !message.isDeleted && !(message.isSystemMsg && !message.message);
