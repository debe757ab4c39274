import { Button } from '@mantine/core';
import { useState } from 'react';
import { translateFormat } from '../../../foundation/text/translateFormat';
import { focusAfterRowRemoval } from '../../cards/focusAfterRowRemoval';
import { DriveDialogFrame } from '../../dialogs/DriveDialogFrame';
import { DriveFolderPicker } from '../../picker/DriveFolderPicker';
import type { FolderChoice, TargetFolder } from '../../picker/folderChoice';
import type { Drive } from '../../state/driveState';
import { driveText } from '../../text/driveText';
import type { TidyTarget } from '../tidyState';

interface DriveTidyFolderChooserProps {
  file: { id: string; name: string };
  /** Contains only the user's own drive, because tidying up can't move files to another drive. */
  drives: Drive[];
  driveId: string;
  onSend: (fileId: string, target: TidyTarget) => void;
  onClose: () => void;
}

/** Lets the user choose any folder of their own drive for a file, not only the proposed ones. */
export function DriveTidyFolderChooser({ file, drives, driveId, onSend, onClose }: DriveTidyFolderChooserProps) {
  const [choice, setChoice] = useState<FolderChoice | null>(null);
  const [folder, setFolder] = useState<TargetFolder | null>(null);
  const send = () => {
    if (!folder) return;
    const toggle = document.querySelector<HTMLElement>(`[data-tidy-send="${CSS.escape(file.id)}"]`);
    // The row disappears, because the file moves to another folder. So the next row gets the keyboard focus.
    if (toggle) void focusAfterRowRemoval(toggle);
    onSend(file.id, { kind: 'folder', ...folder });
    onClose();
  };
  return (
    <DriveDialogFrame
      icon="folder-arrow-up"
      title={translateFormat('drive_tidy_picker_title', { name: file.name })}
      onClose={onClose}
      footer={
        <>
          <Button variant="default" onClick={onClose}>
            {driveText('cancel')}
          </Button>
          <Button disabled={!choice?.allowed || !folder} onClick={send}>
            {driveText('move_here')}
          </Button>
        </>
      }
    >
      <DriveFolderPicker
        drives={drives}
        initialDriveId={driveId}
        sameDriveId={driveId}
        onChange={setChoice}
        onFolder={setFolder}
      />
    </DriveDialogFrame>
  );
}
