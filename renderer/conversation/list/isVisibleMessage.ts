import type { Message } from '../../server/chatAdapters/records';

/** False for deleted messages and empty notices, which the list doesn't show. */
export const isVisibleMessage = (message: Message | undefined): message is Message =>
  message !== undefined && !message.isDeleted && !(message.isSystemMsg && !message.message);
