import { BrowserWindow, dialog } from 'electron';
import { hostLog } from '../../hostLog';
import { hostTranslator } from '../../hostTranslator';

/** Where the person wants a video, in one of the formats that are offered; null when they want none after all. */
export async function askVideoPlace(defaultFilename: string): Promise<string | null> {
  const parent = BrowserWindow.getFocusedWindow() ?? BrowserWindow.getAllWindows()[0];
  hostLog.info('[IPC:saveVideoWithDialog] parent window:', parent?.id ?? 'none');
  const options = {
    title: hostTranslator.__('save_video_as'),
    defaultPath: defaultFilename,
    filters: [{ name: hostTranslator.__('save_video_kind'), extensions: ['mp4'] }],
  };
  const { canceled, filePath } = await (parent
    ? dialog.showSaveDialog(parent, options)
    : dialog.showSaveDialog(options));
  return canceled || !filePath ? null : filePath;
}
