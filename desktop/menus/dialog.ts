import type {
  BaseWindow,
  MessageBoxOptions,
  MessageBoxReturnValue,
  MessageBoxSyncOptions,
  OpenDialogOptions,
  OpenDialogReturnValue,
  SaveDialogOptions,
  SaveDialogReturnValue,
} from 'electron';
import { showMessageBox } from './dialogs/showMessageBox';
import { showMessageBoxSync } from './dialogs/showMessageBoxSync';
import { chooseFiles } from './files/chooseFiles';
import { openRequest, saveRequest } from './files/FileRequest';

/** The arguments of a dialog function. The parent window can be left out. */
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

  // The host and its windows are blocked until the user has responded, so another program shows this dialog. If that
  // program is missing, the dialog counts as cancelled.
  showMessageBoxSync: (...given: Given<MessageBoxSyncOptions>): number => showMessageBoxSync(read(given)[1]),
};
