import { getFileIconClass } from '../../foundation/utils/fileTypes';

/** The name of a file's icon, for `DriveIcon`, where nothing but the file's name is known. */
export const fileNameIcon = (fileName: string | null): string =>
  getFileIconClass(fileName?.split('.').at(-1)).replace('fa-', '');
