import type { QuitQuestion } from '../mainWindow/askBeforeQuit';
import { hasRunningDriveUploads } from './driveBinding';

/** Asked before a quit that would end uploads. */
export const driveQuitQuestion: QuitQuestion = {
  isNeeded: hasRunningDriveUploads,
  title: 'drive_quit_title',
  detail: 'drive_quit_detail',
  stay: 'drive_keep_uploading',
};
