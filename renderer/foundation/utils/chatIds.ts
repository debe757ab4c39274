export const toChatId = (id: string | number, isGroup: boolean): string => `${isGroup ? 'G' : 'P'}${id}`;
export const toMessageId = (chatId: string | number, messageId: string | number): string => `${chatId}_${messageId}`;
