const STORED = 'chatCloseTimeStamp';

function readAll(): Record<string, number> {
  try {
    return JSON.parse(localStorage.getItem(STORED) ?? '{}') ?? {};
  } catch {
    return {};
  }
}

const writeAll = (times: Record<string, number>) => localStorage.setItem(STORED, JSON.stringify(times));

/** When the person closed a chat: it stays out of the list of open chats until something newer arrives in it. */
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
