import {
  BrowserWindow,
  type ContextMenuParams,
  clipboard,
  Menu,
  type MenuItemConstructorOptions,
  type WebContents,
} from 'electron';
import { guarded } from '../guarded';
import { hostTranslator } from '../hostTranslator';
import { clipboardHasFiles, clipboardHasText } from '../startup/hostFeatures';

type Item = MenuItemConstructorOptions;

const separator: Item = { type: 'separator' };
const attached = new WeakSet<WebContents>();

function spellingItems(page: WebContents, { misspelledWord, dictionarySuggestions }: ContextMenuParams): Item[] {
  const suggestions = dictionarySuggestions.map((word) => ({
    label: word,
    click: () => page.replaceMisspelling(word),
  }));
  return [
    ...suggestions,
    ...(suggestions.length > 0 ? [separator] : []),
    ...(misspelledWord
      ? [
          {
            label: hostTranslator.__('text_menu_add_word'),
            click: () => void page.session.addWordToSpellCheckerDictionary(misspelledWord),
          },
          separator,
        ]
      : []),
  ];
}

/** Returns the label with spaces at its end, because some systems draw the shortcut directly behind it. */
const label = (key: string, room: number) => hostTranslator.__(key) + ' '.repeat(room);

async function textMenuTemplate(page: WebContents, params: ContextMenuParams): Promise<Item[]> {
  const { isEditable, selectionText, formControlType } = params;
  const hasSelection = selectionText.trim() !== '';
  // Files can be pasted only into rich text fields, not into form controls.
  const canPaste = (await clipboardHasText()) || (formControlType === 'none' && (await clipboardHasFiles()));
  return [
    ...spellingItems(page, params),
    ...(isEditable && hasSelection
      ? [{ label: label('text_menu_cut', 9), accelerator: 'CmdOrCtrl+X', role: 'cut' } satisfies Item]
      : []),
    {
      label: label('copy_word', 8),
      accelerator: 'CmdOrCtrl+C',
      enabled: hasSelection,
      click: () => clipboard.writeText(selectionText),
    },
    ...(isEditable && canPaste
      ? [{ label: label('text_menu_paste', 6), accelerator: 'CmdOrCtrl+V', role: 'paste' } satisfies Item]
      : []),
  ];
}

/** Adds a context menu with spelling, copy and paste to the page. A second call for the same page does nothing. */
export function attachTextContextMenu(page: WebContents | null | undefined): void {
  if (!page || page.isDestroyed() || attached.has(page)) return;
  attached.add(page);
  page.on(
    'context-menu',
    guarded('[text context menu]', async (_event, params: ContextMenuParams) => {
      const template = await textMenuTemplate(page, params);
      const window = page.isDestroyed() ? null : BrowserWindow.fromWebContents(page);
      if (window) Menu.buildFromTemplate(template).popup({ window });
    }),
  );
}
