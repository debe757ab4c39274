import { readFile } from 'node:fs/promises';
import type { Protocol } from 'devtools-protocol';
import type { BaseWindow, OpenDialogOptions } from 'electron';
import { preferredLanguages } from '../../app/locale';
import { dialog } from '../../menus/dialog';
import { findPortalChooser } from '../../menus/files/choosePortalFiles';
import { fileDialogTexts } from '../../menus/files/fileDialogTexts';
import type { DevToolsSession } from '../chromium/DevToolsConnection';

/**
 * Returns the file extensions for the `accept` attribute of a file input. For a type that the system doesn't know,
 * returns the extensions of all similar types, for example of all images.
 */
async function endingsOf(accept: string): Promise<string[]> {
  const list = await readFile('/usr/share/mime/globs2', 'utf8').catch(() => '');
  const known = [...list.matchAll(/:(.+):\*(\.[^:\n]+)$/gm)];
  return (accept.match(/[^\s,]+/g) ?? []).flatMap((wanted) => {
    if (wanted.startsWith('.')) return wanted;
    const exact = known.filter(([, type]) => type === wanted);
    const ofKind = known.filter(([, type]) => type?.startsWith(wanted.replace(/[^/]+$/, '')));
    return (exact.length > 0 ? exact : ofKind).map(([, , ending = '']) => ending);
  });
}

async function openDialog(page: DevToolsSession, window: BaseWindow, asked: Protocol.Page.FileChooserOpenedEvent) {
  const { object } = await page.send('DOM.resolveNode', { backendNodeId: asked.backendNodeId });
  const { objectId } = object;
  const inField = (functionDeclaration: string) =>
    page.send('Runtime.callFunctionOn', { objectId, functionDeclaration });
  const { result } = await inField('function () { return this.accept; }');
  const endings = await endingsOf(result.value);
  const words = fileDialogTexts(preferredLanguages()[0] ?? 'en');
  const filter = (name: string, extensions: string[]) => ({ name: words[name] ?? name, extensions });
  const options: OpenDialogOptions = {
    title: words['Open File'],
    properties: asked.mode === 'selectMultiple' ? ['multiSelections'] : [],
    filters: endings.length > 0 ? [filter('Supported files', endings), filter('All files', ['*'])] : [],
  };
  const { filePaths: files } = await dialog.showOpenDialog(window, options);
  if (files.length > 0) await page.send('DOM.setFileInputFiles', { objectId, files });
  else await inField('function () { this.dispatchEvent(new Event("cancel", { bubbles: true })); }');
}

/**
 * When the user clicks a file input, opens the host's file dialog. In Chromium's own dialog, Enter and a double click
 * would mean "Cancel". If the desktop has a file dialog, does nothing, because Chromium then uses the desktop's.
 */
export async function handleFileInputs(page: DevToolsSession, window: BaseWindow): Promise<void> {
  if (await findPortalChooser()) return;
  page.tell('Page.setInterceptFileChooserDialog', { enabled: true });
  let isOpen = false;
  page.on('Page.fileChooserOpened', async (asked) => {
    // After a double click on a file input, Chromium requests two dialogs. Only one may open.
    if (isOpen) return;
    isOpen = true;
    // Some dialogs don't block the window. Without this line, the user could open another chat while choosing a file,
    // and the file would be sent there.
    window.setEnabled(false);
    await openDialog(page, window, asked).catch(() => {});
    window.setEnabled(true);
    isOpen = false;
  });
}
