import { useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import { SHARED_COLLECTION } from '../browsing/listPickerFolder';
import type { Drive, DriveItem } from '../state/driveState';
import { DriveFolderPickerList } from './DriveFolderPickerList';
import {
  type ChoiceRules,
  type FolderChoice,
  folderChoice,
  openInPicker,
  type PickerPlace,
  type TargetFolder,
  targetFolder,
} from './folderChoice';
import { useFolderListing } from './useFolderListing';

export interface DriveFolderPickerProps {
  /** The drives, in the order in which they are listed. */
  drives: Drive[];
  initialDriveId: string | null;
  /** True when the user must choose a file instead of a folder. */
  fileMode?: boolean;
  excludedId?: string;
  /** If set, only items in this drive can be chosen. */
  sameDriveId?: string;
  onChange: (choice: FolderChoice) => void;
  onFolder?: (folder: TargetFolder | null) => void;
  /** Called when the user double-clicks a file. The first click has already selected it. */
  onConfirm?: () => void;
}

const isOffered = (item: DriveItem, { fileMode, excludedId, sameDriveId }: ChoiceRules) =>
  (fileMode || item.kind === 'folder') && item.id !== excludedId && (!sameDriveId || item.drive_id === sameDriveId);

/** Lets the user choose a folder or a file in any drive. This doesn't change which folder the drive itself shows. */
export function DriveFolderPicker({ initialDriveId, onChange, onFolder, onConfirm, ...rules }: DriveFolderPickerProps) {
  const [chosen, setPlace] = useState<PickerPlace>({ driveId: initialDriveId ?? '', folders: [], selected: null });
  const place = { ...chosen, driveId: chosen.driveId || rules.drives[0]?.id || '' };
  const current = place.folders.at(-1);
  // A folder from the list of shared items must be loaded from the drive to which it belongs.
  const listing = useFolderListing(current?.drive_id ?? place.driveId, current?.id ?? null);

  // A shared file may be in a drive that the user can't open. The picker then starts in their own drive or in the list
  // of shared items.
  const isKnown = place.driveId === SHARED_COLLECTION || rules.drives.some(({ id }) => id === place.driveId);
  const isClosed = !isKnown && current === undefined && listing.error !== null;
  const startElsewhere = useEffectEvent(() => {
    const own = rules.drives.find(({ kind }) => kind === 'personal');
    setPlace({ driveId: own?.id ?? SHARED_COLLECTION, folders: [], selected: null });
  });
  useLayoutEffect(() => {
    if (isClosed) startElsewhere();
  }, [isClosed]);

  const choice = folderChoice(place, rules, !listing.isLoading && listing.error === null);
  const target = targetFolder(place);
  const tellChoice = useEffectEvent(() => onChange(choice));
  const tellFolder = useEffectEvent(() => onFolder?.(target));
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs only when the choice has changed
  useEffect(tellChoice, [place.driveId, choice.driveId, choice.parentId, choice.item, choice.allowed]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs only when the folder has changed
  useEffect(tellFolder, [target?.id, target?.name, target?.path]);

  const isEmpty = listing.items.every((item) => !isOffered(item, { ...rules, fileMode: true }));
  return (
    <DriveFolderPickerList
      drives={rules.drives}
      place={place}
      listing={listing}
      items={listing.items.filter((item) => isOffered(item, rules))}
      isEmpty={isEmpty}
      onDrive={(driveId) => setPlace({ driveId, folders: [], selected: null })}
      onSelect={(selected) => setPlace({ ...place, selected })}
      onConfirm={onConfirm}
      onOpen={(folder) => setPlace(folder ? openInPicker(place, folder) : { ...place, folders: [], selected: null })}
    />
  );
}
