/** The height of each row of the chat list: with it a row's place is known without the row. */
export const CHAT_ROW_HEIGHT = 52;

/** The element that the chat list scrolls in. */
export const CHAT_LIST = 'data-chat-list';

/** Those of a section's rows that are far away are not in the page, so each section remembers all of them. */
const idsOfSection = new WeakMap<Element, readonly string[]>();
const SECTION = 'data-chat-rows';

export function rememberListedChats(section: HTMLElement, ids: readonly string[]): void {
  section.setAttribute(SECTION, '');
  idsOfSection.set(section, ids);
}

/** The chats of a section's rows. */
export const chatsOfSection = (section: Element): readonly string[] => idsOfSection.get(section) ?? [];

/** What the list has from its top to its end: chats by their ids, and other elements where they are asked for. */
export function listedRows(list: HTMLElement, others?: string): Array<string | HTMLElement> {
  const wanted = [`[${SECTION}]`, '[data-chat-id]', ...(others ? [others] : [])].join(',');
  return [...list.querySelectorAll<HTMLElement>(wanted)].flatMap((element): readonly (string | HTMLElement)[] => {
    if (element.hasAttribute(SECTION)) return chatsOfSection(element);
    if (element.closest(`[${SECTION}]`)) return [];
    return [element.dataset.chatId ?? element];
  });
}

/** The chats that have a row in the list, from its top to its end. */
export const listedChatIds = (list: HTMLElement): string[] =>
  listedRows(list).filter((row): row is string => typeof row === 'string');

const rowOf = (list: HTMLElement, chatId: string) =>
  [...list.querySelectorAll<HTMLElement>('[data-chat-id]')].find(({ dataset }) => dataset.chatId === chatId);

/** Scrolls no further than it takes to see the chat's row. */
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

/** Gives the focus to a chat's row, which may have to come into the page first. */
export function focusChat(list: HTMLElement, chatId: string, frames = MOST_FRAMES): void {
  if (frames === MOST_FRAMES) revealChat(list, chatId);
  const row = rowOf(list, chatId)?.querySelector<HTMLElement>('button');
  if (row) row.focus({ preventScroll: true });
  else if (frames > 0) requestAnimationFrame(() => focusChat(list, chatId, frames - 1));
}

/** For a row that is about to go: by keyboard one goes on from the row that takes its place. */
export function focusNextChat(row: Element, chatId: string): void {
  const list = row.closest<HTMLElement>(`[${CHAT_LIST}]`);
  if (!list) return;
  const ids = listedChatIds(list);
  const at = ids.indexOf(chatId);
  const next = ids[at + 1] ?? ids[at - 1];
  if (next) focusChat(list, next);
}
