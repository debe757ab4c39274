/*
 * Offers the actions for one file in a dropdown: download or cancel, save to Drive, and show in
 * the download folder. The state and the functions of the download come from `useViewerDownload`,
 * and the other two items appear only if the caller or the build supports them.
 */
import { Download, FolderOpen, HardDriveDownload, X } from 'lucide-react';
import { ActionsDropdown, ActionsDropdownItem } from '../foundation/controls/ActionsDropdown';
import { Icon } from '../foundation/controls/Icon';
import { isDesktopBuild } from '../foundation/identity/appIdentity';
import { platform } from '../foundation/platform/platform';
import { translator } from '../foundation/text/translator';
import { getLocalPref } from '../preferences/localPref';
import type { DownloadDescription } from './downloadAttachment';
import { useViewerDownload } from './useViewerDownload';

interface FileHoverActionsProps {
  file: DownloadDescription;
  /** Leave this out when the user can't save the file to Drive. */
  onSaveToDrive?: () => void;
}

/** The "more actions" menu of a file in a list. */
export function FileHoverActions({ file, onSaveToDrive }: FileHoverActionsProps) {
  const download = useViewerDownload(file);
  // Without a download there is no menu at all, even if `onSaveToDrive` is set. The hook has to
  // run before this return, because React needs the same hooks in each render.
  if (!download) return null;
  // At 0 percent the first item still says "download", and a click calls `start` again. From 1
  // percent on, it cancels.
  const isRunning = download.percent > 0;
  // The folder is read at the time of the click, so a changed preference applies without a new
  // render.
  const showInFolder = () =>
    platform.ipc.send('openDownloadFolder', {
      directory: getLocalPref().downloadFolder,
      msgId: file.id,
      fileId: file.fileId,
    });
  return (
    <ActionsDropdown tooltip label={translator.__('more_action')}>
      <ActionsDropdownItem
        icon={<Icon icon={isRunning ? X : Download} />}
        label={translator.__(isRunning ? 'media_stop_download' : 'download_word')}
        onClick={isRunning ? download.stop : download.start}
      />
      {onSaveToDrive && (
        <ActionsDropdownItem
          icon={<Icon icon={HardDriveDownload} />}
          label={translator.__('drive_save_to_drive')}
          onClick={onSaveToDrive}
        />
      )}
      {isDesktopBuild && (
        <ActionsDropdownItem
          icon={<Icon icon={FolderOpen} />}
          label={translator.__('open_file_location')}
          onClick={showInFolder}
        />
      )}
    </ActionsDropdown>
  );
}
