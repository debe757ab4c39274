import { translator } from '../../foundation/text/translator';
import { maxUploadBytes } from '../../foundation/utils/fileSizes';
import { showToast } from '../../foundation/utils/showToast';
import { tooManyFilesText } from './uploadLimitTexts';

export interface Notice {
  title: string;
  message: string;
  /** True when `message` contains HTML. */
  html?: boolean;
}

type ShowNotice = (notice: Notice) => void;

export function checkAttachmentCount(current: number, added: number, limit: number, dialogue: ShowNotice): boolean {
  if (current + added <= limit) return true;
  dialogue({ title: translator.__('error_word'), message: tooManyFilesText(limit) });
  return false;
}

/** Names of files that operating systems and programs create for themselves. Nobody wants to send them. */
const leftovers = new Set([
  'desktop.ini',
  'thumbs.db',
  '.ds_store',
  'icon\r',
  '.filepart',
  '.part',
  '.unison',
  'csync_timedif.ctmp',
  '.csync_journal.db',
  '.csync_journal.db.ctmp',
  '.owncloudsync.log',
  '.sw',
  '.csync-progressdatabase',
  '.DS_Store',
  '._',
  '.kate-swp',
  '_conflict-',
  '.~',
  '.TemporaryItems',
  '.Trashes',
  '.DocumentRevisions-V100',
  '.fseventd',
  '.apdisk',
  '.htaccess',
  '.~lock.',
  '.tmp',
  '.gnucash.tmp-',
]);

const HELP_ARTICLE: string = import.meta.env.VITE_FILE_TYPES_HELP || 'https://help.product.example/files';

const isRefusedName = (name: string) => leftovers.has(name) || /^[.~|]|[\\\r#%^*{}:"|<>/?]/.test(name);

/** True when a folder was dropped or pasted. It looks like a file but can't be read, so the user is told. */
export function refuseFolders({ items }: Pick<DataTransfer, 'items'>): boolean {
  const hasFolder = [...(items ?? [])].some((item) => item.webkitGetAsEntry?.()?.isDirectory);
  if (hasFolder) showToast('chat_folders_not_sent', 'info', { autoClose: 5000 });
  return hasFolder;
}

/** False when one of the files can't be uploaded. An error message then explains why. */
export function validateDroppedFiles(files: Iterable<File>, dialogue?: ShowNotice): boolean {
  for (const file of files) {
    if (isRefusedName(file.name)) {
      const reason = translator.__('unsupported_file_types_please_refer_to_this_for_further_info');
      const link = `<a href="${HELP_ARTICLE}" target="_blank" rel="noreferrer">${HELP_ARTICLE}</a>`;
      dialogue?.({ title: 'Error', message: `${reason}\n      ${link}`, html: true });
      return false;
    }
    if (file.size > maxUploadBytes) {
      showToast('you_can_upload_file_upto_2gb_please_try_with_the_smaller_file_in_size', 'error', {
        className: 'kv-toaster file-upload-toaster',
      });
      return false;
    }
  }
  return true;
}
