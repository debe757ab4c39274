import { getFileIconClass } from '../../foundation/utils/fileTypes';

/** Returns an icon name for `DriveIcon` when only the file's name is known. */
export const fileNameIcon = (fileName: string | null): string =>
  getFileIconClass(fileName?.split('.').at(-1)).replace('fa-', '');
