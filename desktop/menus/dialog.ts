import type {
  BaseWindow,
  MessageBoxOptions,
  MessageBoxReturnValue,
  MessageBoxSyncOptions,
  OpenDialogOptions,
  OpenDialogReturnValue,
  OpenDialogSyncOptions,
  SaveDialogOptions,
  SaveDialogReturnValue,
  SaveDialogSyncOptions,
} from 'electron';
import { app } from '../app/app';
import { showMessageBox } from './dialogs/showMessageBox';
import { showMessageBoxSync } from './dialogs/showMessageBoxSync';
import { chooseFiles } from './files/chooseFiles';
import { chooseProgramFilesNow } from './files/chooseProgramFiles';
import { openRequest, saveRequest } from './files/FileRequest';

/** Every dialog takes its parent window first, or leaves it out. */
type Given<Options> = [window: BaseWindow | null | undefined, options: Options] | [options: Options];

function read<Options extends object>(given: Given<Options>): [BaseWindow | null, Options] {
  const [window, options] = given.length === 2 ? given : [null, given[0]];
  return [window ?? null, options ?? ({} as Options)];
}

export const dialog = {
  showMessageBox: (...given: Given<MessageBoxOptions>): Promise<MessageBoxReturnValue> =>
    showMessageBox(...read(given)),

  async showOpenDialog(...given: Given<OpenDialogOptions>): Promise<OpenDialogReturnValue> {
    const filePaths = await chooseFiles(openRequest(...read(given)));
    return { canceled: filePaths.length === 0, filePaths };
  },

  async showSaveDialog(...given: Given<SaveDialogOptions>): Promise<SaveDialogReturnValue> {
    const [filePath = ''] = await chooseFiles(saveRequest(...read(given)));
    return { canceled: filePath === '', filePath };
  },

  // The host stands still until these have an answer. They ask through the desktop's dialog program; without one they
  // answer as cancelled.
  showMessageBoxSync: (...given: Given<MessageBoxSyncOptions>): number => showMessageBoxSync(read(given)[1]),
  showOpenDialogSync(...given: Given<OpenDialogSyncOptions>): string[] | undefined {
    const filePaths = chooseProgramFilesNow(openRequest(...read(given)));
    return filePaths.length > 0 ? filePaths : undefined;
  },
  showSaveDialogSync: (...given: Given<SaveDialogSyncOptions>): string =>
    chooseProgramFilesNow(saveRequest(...read(given)))[0] ?? '',

  /** Before the application is ready there are no windows yet: the terminal has to do. */
  showErrorBox(title: string, content: string): void {
    console.error(`${title}\n${content}`);
    if (app.isReady())
      void showMessageBox(null, { type: 'error', title, message: title, detail: content }).catch(() => {});
  },
};
