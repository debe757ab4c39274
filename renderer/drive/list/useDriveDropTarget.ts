import { type DragEvent, useState } from 'react';
import { carriesFiles } from '../../foundation/utils/carriesFiles';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import type { DriveItem } from '../state/driveState';

/** Where dragged files would go: a folder of the list, or null for the one that is shown. */
interface DropTarget {
  folder: DriveItem | null;
}

/** Files that are dragged over the list. What a row takes doesn't reach the list around it. */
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
    // Asked for many times a second.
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
