/*
 * Lists the menu items for a capture on this device: annotate, trim, show in folder and copy path.
 * It keeps no state and renders no surrounding dropdown, so the caller must place it inside one
 * and can add its own items below. The items that open an editor pass on the whole capture, while
 * the folder and path items need only its saved path.
 */
import { Copy, FolderOpen, PencilLine, Scissors } from 'lucide-react';
import type { ReactNode } from 'react';
import { ActionsDropdownItem } from '../../../foundation/controls/ActionsDropdown';
import { DropdownDivider } from '../../../foundation/controls/DropdownDivider';
import { Icon } from '../../../foundation/controls/Icon';
import { translator } from '../../../foundation/text/translator';
import { showInFolderKey } from '../../captureSavedToast';
import type { LocalCapture } from '../localCaptures';
import type { GridActions } from './GridActions';

export function LocalCaptureMenu({ capture, actions }: { capture: LocalCapture; actions: GridActions }): ReactNode {
  const { kind, savedPath } = capture;
  // Decides which editor Annotate opens, and whether Trim appears at all. Annotate on a video
  // passes no mode, while Trim passes 'trim'.
  const isVideo = kind === 'video';
  return (
    <>
      <ActionsDropdownItem
        icon={<Icon icon={PencilLine} />}
        label={translator.__('clips_action_annotate')}
        onClick={() => (isVideo ? actions.openLocalVideo(capture) : actions.openLocalImage(capture))}
      />
      {isVideo && (
        <ActionsDropdownItem
          icon={<Icon icon={Scissors} />}
          label={translator.__('clips_action_trim')}
          onClick={() => actions.openLocalVideo(capture, 'trim')}
        />
      )}
      <DropdownDivider />
      <ActionsDropdownItem
        icon={<Icon icon={FolderOpen} />}
        label={translator.__(showInFolderKey())}
        onClick={() => actions.revealCapture(savedPath)}
      />
      <ActionsDropdownItem
        icon={<Icon icon={Copy} />}
        label={translator.__('clips_action_copy_path')}
        onClick={() => actions.copyCapturePath(savedPath)}
      />
    </>
  );
}
