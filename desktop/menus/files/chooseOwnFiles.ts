/*
 * Shows a file dialog that is drawn by a page of the app. The page gets its starting data through
 * the view and reaches the file system through three host functions, which pass their calls to one
 * `FileBrowser` made for this request.
 */
import { preferredLanguages } from '../../app/locale';
import { runDialog } from '../dialogs/runDialog';
import { FileBrowser } from './FileBrowser';
import { type FileRequest, plainExtension } from './FileRequest';
import { fileDialogBody, fileDialogStyle } from './fileDialogStyle';
import { fileDialogTexts, translateMarkup } from './fileDialogTexts';
import { type FileDialogView, startFileDialog } from './startFileDialog';

/** Shows the app's own file dialog, for desktops without a file dialog. */
export async function chooseOwnFiles(request: FileRequest): Promise<string[]> {
  const browser = new FileBrowser(request);
  const { parent, title, filters, ...others } = request;
  const locale = preferredLanguages()[0] ?? 'en';
  const words = fileDialogTexts(locale);
  const view: FileDialogView = {
    ...others,
    filters: filters.map(({ name, extensions }) => ({ name, extensions: extensions.map(plainExtension) })),
    places: await browser.places(),
    words,
    locale,
  };
  const chosen = await runDialog<string[]>({
    parent,
    source: {
      title: words[title] ?? title,
      style: fileDialogStyle,
      body: translateMarkup(fileDialogBody, words),
      start: startFileDialog,
    },
    view,
    hostFunctions: {
      // Arrow functions, because the methods of `FileBrowser` need their `this`.
      read: (path: string) => browser.read(path),
      createFolder: (folder: string, name: string) => browser.createFolder(folder, name),
      choose: (folder: string, names: string[], filterIndex: number) => browser.choose(folder, names, filterIndex),
    },
    isResizable: true,
  });
  // Null means closed without a choice; the empty list also keeps `chooseFiles` from remembering a
  // folder.
  return chosen ?? [];
}
