/*
 * Shows the native context menu of a message, combining the page's own items with items for
 * copying. The request schema leaves the page's items unchecked, and `entriesOf` then checks each
 * one separately. A click on a page item sends its action back to the page, which has to carry it
 * out, while copying happens here through the clipboard.
 */
import { clipboard, Menu, type MenuItemConstructorOptions } from 'electron';
import { z } from 'zod';
import { hostTranslator } from '../hostTranslator';
import { mapLocalFileUrl } from '../links/navigationGuard';
import { appRoot, devOrigins, mainPageUrl } from '../startup/hostPaths';
import { getMainWindow, sendToRenderer } from '../startup/hostState';

type Entry = MenuItemConstructorOptions;

/**
 * An invalid `preset` is just left out, but an entry without an action or a label is rejected.
 */
const choice = z.object({
  action: z.string(),
  labelKey: z.string().min(1),
  preset: z.string().optional().catch(undefined),
});
/**
 * The submenu stays unchecked here, so that one bad entry in it doesn't reject the whole item.
 */
const pageItem = choice.extend({
  type: z.literal('item'),
  disabled: z.literal(true).optional().catch(undefined),
  submenu: z.array(z.unknown()).optional().catch(undefined),
});
const pageEntry = z.union([pageItem, z.object({ type: z.literal('separator') })]);

/** Accepts requests with invalid menu items. Only these items are left out of the menu. */
export const messageMenuRequest = z.object({
  messageId: z.string(),
  items: z.array(z.unknown()).catch([]),
  selectedText: z.string().catch(''),
  hasTextSelected: z.boolean().catch(false),
  clickedLinkUrl: z.string().nullable().catch(null),
  /**
   * Where the menu opens in the page, if the user opened it with the keyboard. By default, it opens at the mouse
   * pointer.
   */
  at: z.object({ x: z.int(), y: z.int() }).optional().catch(undefined),
});
type MessageMenuRequest = z.infer<typeof messageMenuRequest>;

/**
 * Separators are recognized by comparison with this very object, so the code below must not create
 * others.
 */
const separator: Entry = { type: 'separator' };

const fitting = <Schema extends z.ZodType>(schema: Schema, values: readonly unknown[]): z.output<Schema>[] =>
  values.flatMap((value) => {
    const checked = schema.safeParse(value);
    return checked.success ? [checked.data] : [];
  });

function toEntry(messageId: string, { action, labelKey, preset }: z.infer<typeof choice>): Entry {
  // An absent or empty preset leaves no key in the message.
  const chosen = { action, messageId, ...(preset && { preset }) };
  return { label: hostTranslator.__(labelKey), click: () => sendToRenderer('message-context-menu-action', chosen) };
}

function entriesOf({ messageId, items }: MessageMenuRequest): Entry[] {
  const entries: Entry[] = [];
  for (const item of fitting(pageEntry, items)) {
    if (item.type === 'separator') {
      // Runs after the invalid items are gone, so the separators on both sides of a dropped item
      // also become one. A separator at the end is removed on return.
      if (entries.length > 0 && entries.at(-1) !== separator) entries.push(separator);
    } else if (item.submenu) {
      const submenu = fitting(choice, item.submenu).map((each) => toEntry(messageId, each));
      // An item whose submenu has no valid entry would lead nowhere, so it is left out.
      if (submenu.length > 0) entries.push({ label: hostTranslator.__(item.labelKey), submenu });
    } else {
      // The preset is taken out because it is sent only for submenu entries.
      const { preset: _onlyInSubmenus, ...chosen } = item;
      entries.push({ ...toEntry(messageId, chosen), enabled: !item.disabled });
    }
  }
  return entries.at(-1) === separator ? entries.slice(0, -1) : entries;
}

/**
 * In our local page, a link such as "/users/5" leads to a file:// address. Returns the address on the company's server
 * instead.
 */
const addressMeantBy = (link: string) =>
  mapLocalFileUrl(link, { appRoot, devOrigins: devOrigins() }, mainPageUrl()) ?? link;

export function messageMenuTemplate(request: MessageMenuRequest): Entry[] {
  const { selectedText, hasTextSelected, clickedLinkUrl } = request;
  const entries = entriesOf(request);
  const copies: Entry[] = [];
  // The copy item also appears when the page offers no items, so the menu is never empty.
  if (hasTextSelected || entries.length === 0) {
    copies.push({
      label: hostTranslator.__('copy_word'),
      accelerator: 'CmdOrCtrl+C',
      enabled: hasTextSelected,
      // An empty text is skipped, because writing it would wipe the clipboard.
      click: () => selectedText && clipboard.writeText(selectedText),
    });
  }
  if (clickedLinkUrl) {
    copies.push({
      label: hostTranslator.__('chat_copy_link_address'),
      // The address is worked out at the click, with the paths and origins that apply at that
      // moment.
      click: () => clipboard.writeText(addressMeantBy(clickedLinkUrl)),
    });
  }
  return copies.length > 0 && entries.length > 0 ? [...copies, separator, ...entries] : [...copies, ...entries];
}

export function showMessageContextMenu(request: MessageMenuRequest): void {
  const window = getMainWindow();
  // Without `at`, the spread adds no position. If there is no main window, no menu opens.
  if (window) Menu.buildFromTemplate(messageMenuTemplate(request)).popup({ window, ...request.at });
}
