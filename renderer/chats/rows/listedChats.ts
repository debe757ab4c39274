/** Pixels. All rows have the same height, so the position of a row is known before it is rendered. */
export const CHAT_ROW_HEIGHT = 52;

/** Attribute of the element that scrolls the chat list. */
export const CHAT_LIST = 'data-chat-list';

/**
 * The IDs of all chats in each section. They can't be read from the DOM, which contains only the rows near the visible
 * area.
 */
const idsOfSection = new WeakMap<Element, readonly string[]>();
const SECTION = 'data-chat-rows';

export function rememberListedChats(section: HTMLElement, ids: readonly string[]): void {
  section.setAttribute(SECTION, '');
  idsOfSection.set(section, ids);
}

export const chatsOfSection = (section: Element): readonly string[] => idsOfSection.get(section) ?? [];

/**
 * Returns all rows of the chat list from top to bottom: an ID for each chat, and an element for each match of the
 * selector `others`, such as a search result.
 */
export function listedRows(list: HTMLElement, others?: string): Array<string | HTMLElement> {
  const wanted = [`[${SECTION}]`, '[data-chat-id]', ...(others ? [others] : [])].join(',');
  return [...list.querySelectorAll<HTMLElement>(wanted)].flatMap((element): readonly (string | HTMLElement)[] => {
    if (element.hasAttribute(SECTION)) return chatsOfSection(element);
    if (element.closest(`[${SECTION}]`)) return [];
    return [element.dataset.chatId ?? element];
  });
}

export const listedChatIds = (list: HTMLElement): string[] =>
  listedRows(list).filter((row): row is string => typeof row === 'string');

const rowOf = (list: HTMLElement, chatId: string) =>
  [...list.querySelectorAll<HTMLElement>('[data-chat-id]')].find(({ dataset }) => dataset.chatId === chatId);

/** Scrolls just far enough to show the chat's row. */
export function revealChat(list: HTMLElement, chatId: string): void {
  const section = [...list.querySelectorAll(`[${SECTION}]`)].find((each) => chatsOfSection(each).includes(chatId));
  if (!section) {
    rowOf(list, chatId)?.scrollIntoView({ block: 'nearest' });
    return;
  }
  const area = list.getBoundingClientRect();
  const top =
    section.getBoundingClientRect().top - area.top + chatsOfSection(section).indexOf(chatId) * CHAT_ROW_HEIGHT;
  const hidden = Number.parseFloat(getComputedStyle(list).scrollPaddingTop) || 0;
  const below = top + CHAT_ROW_HEIGHT - list.clientHeight;
  if (top < hidden) list.scrollTop += top - hidden;
  else if (below > 0) list.scrollTop += below;
}

const MOST_FRAMES = 5;

/** Focuses a chat's row. If the row has not been rendered yet, this tries again in the next frames. */
export function focusChat(list: HTMLElement, chatId: string, frames = MOST_FRAMES): void {
  if (frames === MOST_FRAMES) revealChat(list, chatId);
  const row = rowOf(list, chatId)?.querySelector<HTMLElement>('button');
  if (row) row.focus({ preventScroll: true });
  else if (frames > 0) requestAnimationFrame(() => focusChat(list, chatId, frames - 1));
}

/** Called before a focused row is removed. Focuses the next row instead. */
export function focusNextChat(row: Element, chatId: string): void {
  const list = row.closest<HTMLElement>(`[${CHAT_LIST}]`);
  if (!list) return;
  const ids = listedChatIds(list);
  const at = ids.indexOf(chatId);
  const next = ids[at + 1] ?? ids[at - 1];
  if (next) focusChat(list, next);
}
