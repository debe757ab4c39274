const STORED = 'chatCloseTimeStamp';

function readAll(): Record<string, number> {
  try {
    return JSON.parse(localStorage.getItem(STORED) ?? '{}') ?? {};
  } catch {
    return {};
  }
}

const writeAll = (times: Record<string, number>) => localStorage.setItem(STORED, JSON.stringify(times));

/**
 * The times at which the user has closed chats. A closed chat returns to the list of open chats when a newer message
 * arrives.
 */
export const chatCloseTimes = {
  set(chatId: string, time: number = Date.now()): void {
    writeAll({ ...readAll(), [chatId]: time });
  },
  get: (chatId: string): number | undefined => readAll()[chatId],
  getAll: readAll,
  del(chatId: string): void {
    const { [chatId]: closed, ...others } = readAll();
    if (closed) writeAll(others);
  },
  deleteAll: (): void => localStorage.removeItem(STORED),
};
