import { type DragEvent, useState } from 'react';
import { carriesFiles } from '../../foundation/utils/carriesFiles';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import type { DriveItem } from '../state/driveState';

/** Where the dragged files would be dropped. `folder` is null for the current folder. */
interface DropTarget {
  folder: DriveItem | null;
}

export function useDriveDropTarget({ canDropInto, drop }: DrivePanelModel) {
  const [target, setTarget] = useState<DropTarget | null>(null);
  const take = (event: DragEvent): void => {
    event.preventDefault();
    event.stopPropagation();
  };

  function hover(event: DragEvent, folder: DriveItem | null = null): void {
    if (!carriesFiles(event)) return;
    take(event);
    event.dataTransfer.dropEffect = canDropInto(folder) ? 'copy' : 'none';
    // This event is triggered many times a second. Keeping the same object avoids rendering the list each time.
    setTarget((known) => (known && known.folder === folder ? known : { folder }));
  }
  function release(event: DragEvent, folder: DriveItem | null = null): void {
    if (!carriesFiles(event)) return;
    take(event);
    setTarget(null);
    if (canDropInto(folder)) void drop([...event.dataTransfer.files], folder);
  }

  return {
    target,
    accepts: target !== null && canDropInto(target.folder),
    hover,
    release,
    section: {
      onDragOver: (event: DragEvent) => hover(event),
      onDrop: (event: DragEvent) => release(event),
      onDragLeave({ currentTarget, relatedTarget }: DragEvent): void {
        if (!currentTarget.contains(relatedTarget as Node | null)) setTarget(null);
      },
    },
  };
}
