export type ChatMove = 'back' | 'forward' | 'previous' | 'next' | 'previousUnread' | 'nextUnread';

/** The chats that the user has opened, the earliest first. `at` is the index of the current chat. */
export interface VisitHistory {
  ids: readonly string[];
  at: number;
}

const MOST_VISITS = 50;

/** Adds an opened chat to the history. As in a browser, this removes the chats to which the user could go forward. */
export function visitHistory(history: VisitHistory, chatId: string): VisitHistory {
  if (history.ids[history.at] === chatId) return history;
  const ids = [...history.ids.slice(0, history.at + 1), chatId].slice(-MOST_VISITS);
  return { ids, at: ids.length - 1 };
}

interface MovePlace {
  selectedId: string;
  history: VisitHistory;
  /** Returns the chats that the list shows, from top to bottom. */
  drawnIds: () => readonly string[];
  /** All chats of the list, including those in collapsed sections. */
  listIds: readonly string[];
  isUnread: (chatId: string) => boolean;
}

interface MoveTarget {
  chatId: string | undefined;
  history: VisitHistory;
}

function visited({ history, listIds }: MovePlace, step: number): MoveTarget {
  const listed = new Set(listIds);
  let at = history.at + step;
  while (history.ids[at] !== undefined && !listed.has(history.ids[at] as string)) at += step;
  const chatId = history.ids[at];
  return { chatId, history: chatId === undefined ? history : { ...history, at } };
}

function neighbour({ drawnIds, selectedId }: MovePlace, step: number): string | undefined {
  const ids = drawnIds();
  const at = ids.indexOf(selectedId);
  return at < 0 ? ids.at(step > 0 ? 0 : -1) : ids[at + step];
}

/**
 * Returns the next unread chat above or below the selected one. At the end of the list, the search continues at the
 * other end.
 */
function nextUnread({ listIds, selectedId, isUnread }: MovePlace, step: number): string | undefined {
  const selectedAt = listIds.indexOf(selectedId);
  const start = selectedAt < 0 && step > 0 ? -1 : Math.max(selectedAt, 0);
  for (let count = 1; count <= listIds.length; count += 1) {
    const id = listIds.at((start + step * count) % listIds.length);
    if (id && id !== selectedId && isUnread(id)) return id;
  }
  return undefined;
}

/** Returns the chat that a command such as "next chat" selects. `chatId` is undefined when there is no such chat. */
export function moveTarget(move: ChatMove, place: MovePlace): MoveTarget {
  const step = ['forward', 'next', 'nextUnread'].includes(move) ? 1 : -1;
  if (move === 'back' || move === 'forward') return visited(place, step);
  const find = move === 'previous' || move === 'next' ? neighbour : nextUnread;
  return { chatId: find(place, step), history: place.history };
}
