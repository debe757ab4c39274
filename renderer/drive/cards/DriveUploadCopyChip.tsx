import { type MouseEvent, useState } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { translateFormat } from '../../foundation/text/translateFormat';
import type { UploadCopy } from '../duplicates/duplicatesState';
import { driveText } from '../text/driveText';
import styles from './DriveUploadCopyChip.module.css';
import { focusAfterRowRemoval } from './focusAfterRowRemoval';

interface DriveUploadCopyChipProps {
  copy: UploadCopy;
  canRemove: boolean;
  online: boolean;
  onKeepBoth: (itemId: string) => Promise<void> | void;
  onRemove: (itemId: string) => Promise<void> | void;
}

/**
 * Shown beside a newly uploaded file if the drive already contained the same file. Names the folder of the older file.
 */
export function DriveUploadCopyChip({ copy, canRemove, online, onKeepBoth, onRemove }: DriveUploadCopyChipProps) {
  const { itemId, match } = copy;
  const folder = match.path.split('/').findLast(Boolean);
  // Removing a copy needs several requests. Users who see no change click again, and remove the next copy, which has
  // moved up.
  const [isBusy, setBusy] = useState(false);
  const choose = (act: DriveUploadCopyChipProps['onRemove']) => async (event: MouseEvent<HTMLElement>) => {
    setBusy(true);
    await focusAfterRowRemoval(event.currentTarget, act(itemId));
    setBusy(false);
  };
  return (
    <span className={styles.chip} role="status" data-upload-copy={itemId}>
      <span className={styles.place} title={`${folder ? match.path : driveText('my_drive')} · ${match.name}`}>
        {translateFormat('drive_dup_already_in', { folder: folder ?? driveText('my_drive') })}
      </span>
      <button type="button" className={controls.link} disabled={isBusy} onClick={choose(onKeepBoth)}>
        {driveText('dup_keep_both')}
      </button>
      {canRemove && (
        <button type="button" className={controls.link} disabled={isBusy || !online} onClick={choose(onRemove)}>
          {driveText('dup_remove_copy')}
        </button>
      )}
    </span>
  );
}
