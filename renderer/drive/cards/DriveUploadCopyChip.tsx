import type { MouseEvent } from 'react';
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
  const choose = (act: DriveUploadCopyChipProps['onRemove']) => (event: MouseEvent<HTMLElement>) =>
    void focusAfterRowRemoval(event.currentTarget, act(itemId));
  return (
    <span className={styles.chip} role="status" data-upload-copy={itemId}>
      <span className={styles.place} title={`${folder ? match.path : driveText('my_drive')} · ${match.name}`}>
        {translateFormat('drive_dup_already_in', { folder: folder ?? driveText('my_drive') })}
      </span>
      <button type="button" className={controls.link} onClick={choose(onKeepBoth)}>
        {driveText('dup_keep_both')}
      </button>
      {canRemove && (
        <button type="button" className={controls.link} disabled={!online} onClick={choose(onRemove)}>
          {driveText('dup_remove_copy')}
        </button>
      )}
    </span>
  );
}
